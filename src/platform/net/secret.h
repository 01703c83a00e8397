#pragma once
#include <QString>

/// Passwords in settings files: encrypted with a key that lies in the user's own configuration
/// folder, so that a copied or shared program folder does not give them away.
namespace platform {

/// A mark and Base64; makes the key if there is none.
QString protectedSecret(const QString& plain);

/// A text without the mark is a plain password and comes back as it is. Empty for what was
/// protected with another key.
QString revealedSecret(const QString& stored);

}
