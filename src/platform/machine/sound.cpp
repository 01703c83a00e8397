#include "platform/machine/sound.h"

#include <QCoreApplication>
#include <QDataStream>
#include <QPointer>
#include <QProcess>

#include <cmath>
#include <numbers>

#ifdef Q_OS_WIN
#include <qt_windows.h>

#include <mmsystem.h>
#pragma comment(lib, "winmm")
#endif

namespace platform {

namespace {

constexpr int samplesPerSecond = 11025;

}

QByteArray tone(int hertz, int milliseconds)
{
    constexpr double loudness = 26000, ramp = samplesPerSecond / 200.0;
    const int count = samplesPerSecond * milliseconds / 1000;
    QByteArray samples;
    QDataStream out(&samples, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    for (int i = 0; i < count; ++i) {
        const double level = loudness * std::min({1.0, i / ramp, (count - i) / ramp});
        out << qint16(level * std::sin(2 * std::numbers::pi * hertz * i / samplesPerSecond));
    }
    return samples;
}

#ifdef Q_OS_WIN
void playSamples(const QByteArray& samples)
{
    static QByteArray wave; // is read while it sounds
    PlaySoundA(nullptr, nullptr, 0);
    wave.clear();
    QDataStream out(&wave, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    out.writeRawData("RIFF", 4);
    out << quint32(36 + samples.size());
    out.writeRawData("WAVEfmt ", 8);
    out << quint32(16) << quint16(1) << quint16(1) << quint32(samplesPerSecond) << quint32(2 * samplesPerSecond)
        << quint16(2) << quint16(16);
    out.writeRawData("data", 4);
    out << samples;
    PlaySoundA(wave.constData(), nullptr, SND_MEMORY | SND_ASYNC | SND_NODEFAULT);
}
#else
// Qt's own sound effects fall silent when they are played every second.
void playSamples(const QByteArray& samples)
{
    static QPointer<QProcess> sounding;
    if (sounding)
        sounding->kill();
    auto* player = new QProcess(QCoreApplication::instance());
    sounding = player;
    QObject::connect(player, &QProcess::finished, player, &QObject::deleteLater);
    QObject::connect(player, &QProcess::errorOccurred, player, &QObject::deleteLater);
    player->setStandardErrorFile(QProcess::nullDevice());
    player->start("pacat",
        {"--raw", "--format=s16le", "--rate=" + QString::number(samplesPerSecond), "--channels=1",
            "--latency-msec=30"});
    player->write(samples);
    player->closeWriteChannel();
}
#endif

}
