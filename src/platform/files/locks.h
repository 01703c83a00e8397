#pragma once

class QLockFile;

namespace platform {

/// Takes over at once what a program that has ended held, though a kill may have left the file without its name. That
/// of a living program is never taken.
bool take(QLockFile& lock);

}
