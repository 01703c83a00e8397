#pragma once
#include "capture/decoder/decoder_link.h"
#include "common/office/installation.h"
#include "platform/machine/clock.h"
#include "platform/machine/computer_hour.h"
#include "platform/tables/presence.h"
#include "platform/ui/windows/window.h"
#include "tools/decoder/passing_log.h"

class QListWidget;

namespace tools {

/// The working window of the decoder link: lists every passing and stores it for the lap race.
class FormAMB : public platform::Window {
public:
    FormAMB(const common::Folders& folders, const capture::DecoderAddress& decoder,
        const platform::Clock& clock = platform::computerClock(),
        platform::HourSetter setHour = platform::setComputerHour);

protected:
    bool mayClose() override;
    /// A slip of the hand must not end the capture.
    void leave() override { }

private:
    void layOutLink(const capture::DecoderAddress& decoder);
    void layOutOptions();
    void showLink(bool isConnected, const QString& words);
    void showWaiting();
    void take(const std::vector<capture::DecodedPassing>& passings);
    void synchroniseWith(common::RaceTime hour);
    void setSynchronising(bool on);
    void followChosenRace();
    void readBibs();
    void askForCorrection();

    QString programFolder_;
    const platform::Clock& clock_;
    platform::HourSetter setHour_;
    PassingLog log_;
    bool showsBibs_ = false;
    bool isSynchronising_ = false;
    QString raceFolder_;

    QListWidget* list_;
    QLabel* linkLamp_;
    QLabel* linkState_;
    QLabel* activityLamp_;
    QLabel* waiting_;
    QLabel* synchronisingHelp_;

    capture::ReadsStore store_;
    capture::DecoderLink link_;
    std::optional<platform::Presence> linked_; ///< tells the lap race that passings can come
    platform::Worker bibReader_;
};

}
