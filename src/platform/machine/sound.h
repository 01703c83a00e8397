#pragma once
#include <QByteArray>

/// Sounds are bare samples: 16 bits, low byte first, one channel, 11,025 a second. Windows play
/// them through `theDesktop().play()`, where a test can listen.
namespace platform {

/// A pure tone that sets in and dies away without a click; 0 hertz is a pause.
QByteArray tone(int hertz, int milliseconds);

/// Returns at once and cuts off the sound before.
void playSamples(const QByteArray& samples);

}
