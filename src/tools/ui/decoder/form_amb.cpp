#include "tools/ui/decoder/form_amb.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "common/ui/small_programs.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "tools/decoder/decoder_settings.h"
#include "tools/texts.h"
#include "tools/ui/line_list.h"

#include <QApplication>
#include <QGridLayout>
#include <QScrollBar>

namespace tools {

using namespace platform;
using namespace std::chrono_literals;

namespace {

constexpr double microsecondsOfSecond = 1e6;

QLabel* wrapped(const QString& name, const QString& words = {})
{
    auto* label = named(new Label(words), name);
    label->setWordWrap(true);
    return label;
}

}

FormAMB::FormAMB(
    const common::Folders& folders, const capture::DecoderAddress& decoder, const Clock& clock, HourSetter setHour)
    : Window("FormAMB")
    , programFolder_(folders.lectures)
    , clock_(clock)
    , setHour_(std::move(setHour))
    , list_(lineList("passings", 34))
    , linkLamp_(as("lamp", named(new QLabel, "linkLamp")))
    , linkState_(wrapped("linkState", text::decoderConnecting))
    , activityLamp_(as("lamp", named(new QLabel, "activityLamp")))
    , waiting_(as("message", wrapped("waiting")))
    , synchronisingHelp_(as("quiet", wrapped("synchronisingHelp", text::primerTransponderPassiSincronitzaraHora)))
    , store_(capture::readsDatabase(folders.lectures))
    , link_(decoder)
{
    layOutLink(decoder);
    list_->setSelectionMode(QAbstractItemView::ExtendedSelection);
    on(list_->verticalScrollBar(), &QScrollBar::rangeChanged, this,
        [bar = list_->verticalScrollBar()] { bar->setValue(bar->maximum()); });
    body()->addWidget(list_, 1);
    body()->addWidget(waiting_);
    waiting_->hide();
    layOutOptions();
    resize(560, 660);

    setTitle(text::capturaTransponders);
    attempt([this] { followChosenRace(); });
    guarded(this, [this] { log_.correction = carregaCorreccio(programFolder_); });

    on(&link_, &capture::DecoderLink::received, this, [this](const auto& passings) { take(passings); });
    on(&link_, &capture::DecoderLink::connected, this, [this] { showLink(true, text::decoderConnected); });
    on(&link_, &capture::DecoderLink::lost, this, [this, isSerial = !decoder.serialPort.isEmpty()](const QString& why) {
        showLink(false, text::decoderLost.with(why) + (isSerial ? u'\n' + text::portSerieTriatNoPotObrir : QString()));
    });
    on(&store_, &capture::ReadsStore::changed, this, [this] { showWaiting(); });
    // Transponders are still being handed out while the first riders pass.
    every(5s, [this] { readBibs(); });
}

void FormAMB::layOutLink(const capture::DecoderAddress& decoder)
{
    QGridLayout* link = sheet(
        body(), decoder.serialPort.isEmpty() ? text::conexioDeRed : text::decoderOnSerialPort.with(decoder.serialPort));
    link->addWidget(linkLamp_, 0, 0);
    link->addWidget(linkState_, 0, 1);
    link->addWidget(withTip(text::decoderCapturaDeTranspondersMylaps, activityLamp_), 0, 2);
    link->setColumnStretch(1, 1);
    setState(linkLamp_, "waiting", true);
}

void FormAMB::layOutOptions()
{
    const auto toggleBibs = [this] {
        showsBibs_ = !showsBibs_;
        log_.bibs.clear();
        readBibs();
    };
    auto* options = new QHBoxLayout;
    options->addWidget(commands().checkBox(Command("showBibs", text::captureBibs, toggleBibs)
                                               .ticked([this] { return showsBibs_; })
                                               .withTip(text::opcioPosaNoDorsalCapturesTransponders)));
    options->addWidget(commands().checkBox(Command("synchronise", text::synchroniseHour, [this] {
        setSynchronising(!isSynchronising_);
    }).ticked([this] {
          return isSynchronising_;
      }).withTip(text::sincronitzaHoraDecoderMylapsHora)));
    options->addStretch(1);
    QLabel* about = as("quiet", wrapped("about", text::programaCapturaTranspondersPassenPosa));
    options->addWidget(commands().toolButton(
        Command("showAbout", {}, [about] { about->setVisible(about->isHidden()); }).withPicture("help")));
    on(list_, &QListWidget::clicked, this, [about] { about->hide(); });
    body()->addLayout(options);
    for (QLabel* help : {synchronisingHelp_, about}) {
        body()->addWidget(help);
        help->hide();
    }

    addButton(Command("correction", text::correccioDeTemps, [this] { askForCorrection(); })
                  .withTip(text::opcioCorregeixDiscrepanciaSegonsPrograma),
        Role::aside);
    addButton(Command("calculator", text::timeCalculator, common::starter(common::SmallProgram::timeCalculator))
                  .withTip(text::zezavorur),
        Role::aside);
    addButton(Command("Command1", text::desconectar, [this] { close(); }));
}

void FormAMB::showLink(bool isConnected, const QString& words)
{
    linked_.reset();
    if (isConnected)
        linked_.emplace(folderOf(capture::readsDatabase(programFolder_)));
    setState(linkLamp_, "waiting", false);
    setState(linkLamp_, "on", isConnected);
    setState(linkLamp_, "wrong", !isConnected);
    setState(linkState_, "failed", !isConnected);
    linkState_->setText(words);
}

void FormAMB::showWaiting()
{
    waiting_->setVisible(!store_.failure().isEmpty());
    waiting_->setText(text::passingsWait.with(store_.waiting(), store_.failure()));
}

void FormAMB::take(const std::vector<capture::DecodedPassing>& passings)
{
    const QTime arrival = clock_.now().time();
    setState(activityLamp_, "on", !activityLamp_->property("on").toBool());
    if (passings.empty())
        return;
    for (const capture::DecodedPassing& each : passings) {
        const NumberedPassing passing = log_.tractaPas(each, arrival);
        if (isSynchronising_) {
            synchroniseWith(passing.read.tiempo);
        } else {
            store_.entraCorredorNou(passing.read);
            list_->addItem(passing.line());
        }
    }
    QApplication::beep();
    showWaiting();
}

/// Its failure is said in the line: a box would hold up the passings that came with this one.
void FormAMB::synchroniseWith(common::RaceTime hour)
{
    setSynchronising(false);
    attempt([&] {
        setHour_(QTime(0, 0).addSecs(int(hour.seconds())));
        report(text::hourIsSet.with(hour.text()));
    });
}

void FormAMB::setSynchronising(bool on)
{
    isSynchronising_ = on;
    synchronisingHelp_->setVisible(on);
    setState(list_, "waiting", on);
}

/// The link stays open from one race of the day to the next, and a transponder changes hands.
void FormAMB::followChosenRace()
{
    const ChosenRace race = ChosenRace::read(programFolder_);
    if (std::exchange(raceFolder_, race.folder) == race.folder)
        return;
    log_.bibs.clear();
    setTitle(text::capturaTransponders, race.name);
    takeBack(text::bibsNeedARace);
}

void FormAMB::readBibs()
{
    followChosenRace();
    if (!showsBibs_)
        return;
    if (raceFolder_.isEmpty())
        return say(text::bibsNeedARace);
    const auto bibs = std::make_shared<BibsOfTransponders>();
    bibReader_.run([bibs, folder = raceFolder_] { *bibs = obreBaseCursa(folder); },
        [this, bibs](const QString& failure) {
            if (showsBibs_ && failure.isEmpty())
                log_.bibs = *bibs;
            else if (showsBibs_ && log_.bibs.isEmpty())
                say(failure);
        });
}

void FormAMB::askForCorrection()
{
    const QString answer = askForText(this,
        {text::posarTempsDiscrepanciaProgramaOrbits, decimalText(log_.correction / microsecondsOfSecond, u','),
            text::correccioDeTemps})
                               .value_or(QString())
                               .trimmed();
    if (answer.isEmpty())
        return;
    const auto seconds = parseDecimal(answer);
    if (!seconds || std::abs(*seconds) > common::wholeDay.seconds())
        throw Failure(text::correctionIsNoNumber.with(answer));
    storeCorrection(programFolder_, *seconds * microsecondsOfSecond);
    log_.correction = *seconds * microsecondsOfSecond;
}

bool FormAMB::mayClose()
{
    const bool closes = store_.finish()
        || confirmsLoss(this, text::passingsWouldBeLost, {}, text::passingsWouldBeLost.with(store_.waiting()));
    if (closes)
        link_.disconnect(this);
    return closes;
}

}
