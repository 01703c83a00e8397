#pragma once

class QLockFile;

namespace platform {

/// Takes over at once what a program that has ended held, though a kill may have left the file without its name; and
/// what this one could not remove from an unplugged drive. What somebody holds is never taken.
bool take(QLockFile& lock);

}
