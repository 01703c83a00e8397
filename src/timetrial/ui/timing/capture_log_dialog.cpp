#include "timetrial/ui/timing/capture_log_dialog.h"

#include "capture/texts.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "printing/texts.h"
#include "printing/ui/send_listing.h"
#include "racedata/rider.h"
#include "timetrial/texts.h"
#include "timetrial/timing/chronometer_lines.h"

#include <QFontDatabase>
#include <QHBoxLayout>
#include <QHeaderView>

namespace timetrial {

using platform::Command;

CaptureLogDialog::CaptureLogDialog(Trial& trial, Reuse reuse, QWidget* opener)
    : TrialDialog("Frame10", text::tempsCapturatsPerCronometreAlge, trial, opener)
    , reuse_(std::move(reuse))
    , rows_({{{}, 0, Qt::AlignLeft, [](const Logged& logged) { return logged.listed(); }}})
{
    auto* channels = new QHBoxLayout(addWide(new QWidget));
    channels->setContentsMargins({});
    for (int channel = allChannels; channel <= 3; ++channel) {
        const QString name = channel == allChannels ? "allChannels" : platform::indexed("Command44", channel);
        const QString caption = channel == allChannels ? QString(text::tots) : u'C' + QString::number(channel);
        channels->addWidget(commands().button(Command(name, caption,
            [this, channel] { list(channel); }).ticked([this, channel] { return channel_ == channel; })));
    }
    channels->addStretch();

    grid_ = addWide(new platform::Grid("List4"));
    grid_->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    grid_->horizontalHeader()->hide();
    grid_->setRows(&rows_);
    platform::on(grid_, &platform::Grid::chosen, this,
        [this](int row) { attempt([this, line = rows_.at(row)->line] { this->reuse(line); }); });

    const auto erase = [this] {
        platform::removeFile(captureLog(this->trial()).path());
        list(allChannels);
    };
    addButton(Command("Command23(2)", text::eraseCaptureLog, erase), Role::danger);
    addButton(Command("Command23(0)", text::imprimir, [this] { print(); }), Role::aside);
    addLeave("Command22(0)", text::sortir);
    resize(560, 620);
    list(allChannels);
    grid_->setFocus();
}

std::vector<CaptureLogDialog::Logged> CaptureLogDialog::read(int channel) const
{
    std::vector<Logged> lines;
    for (int number = 1; const capture::AlgeLine& line : captureLog(trial()).read()) {
        if (channel == allChannels || line.channel() == channel)
            lines.push_back({number, line});
        ++number;
    }
    return lines;
}

void CaptureLogDialog::list(int channel)
{
    rows_.show(read(channel));
    channel_ = channel;
    grid_->goTo(rows_.rowCount() - 1);
}

void CaptureLogDialog::print()
{
    const auto subject = printing::ReportSubject::of(trial().race());
    const QString heading = text::captureLogHeading.in(subject.language);
    QStringList lines;
    for (const Logged& logged : read(allChannels))
        lines.append(logged.listed());
    if (!lines.isEmpty())
        lines = QStringList{"", heading, ""} + lines;
    printing::sendListing(this, printing::Output::print, {subject, heading, "Temps-ALGE.txt", lines});
}

void CaptureLogDialog::reuse(const capture::AlgeLine& line)
{
    const QString title
        = (line.channel() == 0 ? text::channelTakesStarts : text::channelTakesFinishes).with(line.channel());
    const auto answer = platform::askForText(this, {text::giveTimeToBib, QString::number(line.dorsal()), title});
    if (!answer)
        return;
    const auto dorsal = answer->trimmed().isEmpty() ? 0 : platform::parseWhole(*answer);
    if (!dorsal || *dorsal > racedata::highestBib)
        throw platform::Failure(text::bibIsNotEntered.with(*answer));
    reuse_(line, *dorsal);
    list(channel_);
}

}
