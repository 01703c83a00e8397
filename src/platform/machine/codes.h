#pragma once
#include <QImage>

/// Texts as pictures that a camera or a scanner reads, black on white with their quiet margin.
/// A text that the code cannot hold, an empty one too, is a Failure.
namespace platform {

/// At most `side` pixels, unless the dots would then be too small to be read.
QImage qrCode(const QString& content, int side);

/// Code 128, a pixel for the thinnest bar and one high: to be drawn enlarged, without smoothing.
QImage barCode(const QString& content);

}
