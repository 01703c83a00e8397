#pragma once
#include "platform/machine/sound.h"
#include "platform/ui/operator/documents.h"

namespace road {

/// Two low tones, for an official whose eyes are on the road.
inline void soundRefusal()
{
    static const QByteArray sound = platform::tone(330, 150) + platform::tone(0, 50) + platform::tone(220, 250);
    platform::theDesktop().play(sound);
}

}
