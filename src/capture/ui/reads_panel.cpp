#include "capture/ui/reads_panel.h"

#include "capture/kind_rules.h"
#include "capture/reads/clearing.h"
#include "capture/reads/stored_reads.h"
#include "capture/texts.h"
#include "capture/ui/form_impinj.h"
#include "common/ui/small_programs.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/controls/options.h"
#include "platform/ui/operator/documents.h"

#include <QGridLayout>
#include <QScopedValueRollback>
#include <QSlider>

namespace capture {

using platform::as;
using platform::Command;
using platform::EntryBox;
using platform::EntryKind;
using platform::Label;
using platform::named;
using platform::on;
using platform::Options;

namespace {

const QString dataCollector = "C:\\Archivos de programa\\AMB i.t\\Data Collector 3\\DataCollector.exe";

/// In seconds. Where the laps are long, packs arrive.
int usualSettling(const common::Race& race)
{
    return rules::ridersReturnSoon.holdsFor(race.kind()) ? 2 : 15;
}

template <class Control>
Control* addRow(QGridLayout* sheet, const QString& caption, Control* control)
{
    const int row = sheet->rowCount();
    sheet->addWidget(as("caption", new Label(caption)), row, 0);
    sheet->addWidget(control, row, 1);
    return control;
}

}

QString ReadsPanel::nameFor(System system)
{
    const TimingSystem& timing = timingSystem(system);
    return timing.isExport() ? "FormCronotec" : timing.hasTransponders() ? "FormAMB" : "FormRed";
}

ReadsPanel::ReadsPanel(ReadsWanted wanted, platform::Reply<Connection> connected, QWidget* opener)
    : Window(nameFor(wanted.system), opener)
    , wanted_(std::move(wanted))
    , system_(timingSystem(wanted_.system))
    , connected_(std::move(connected))
    , stored_(ExportSettings::read(wanted_.race->folder()))
    , count_(as("figure", named(new Label, "Label1")))
    , taken_(new EntryBox("Text3", EntryKind::digits, 7))
{
    setTitle(system_.hasTransponders() ? text::capturaTransponders : text::conexioXipS,
        QString("%1 .-  %2").arg(std::max(wanted_.raceInWork, 1)).arg(text::cursa.trimmed()));
    auto* reminder = named(new Label(system_.reminder), "Label10");
    reminder->setWordWrap(true);
    body()->addWidget(reminder);
    layOutLine();
    layOutCounts();
    if (!system_.settingsFolders.isEmpty())
        layOutSource();
    layOutMeaning();
    addButtons();
    setMinimumWidth(660);
    chooseLine(CourseLine::finish);
}

void ReadsPanel::layOutLine()
{
    QGridLayout* lines = sheet(body(), text::captura);
    const auto button = [&](const QString& name, const platform::Text& caption, CourseLine line) {
        return commands().radioButton(Command(name, caption, [this, line] {
            chooseLine(line);
        }).ticked([this, line] {
              return line_ == line;
          }).when([this] { return !wanted_.isTimeTrial; }));
    };
    lines->addWidget(button("Command3", text::capturaXipSAArribada, CourseLine::finish), 0, 0);
    lines->addWidget(button("Command2", text::capturaXipSALaSortida, CourseLine::start), 0, 1);
}

void ReadsPanel::layOutCounts()
{
    QGridLayout* counts = sheet(body(), text::xipSCapturats);
    counts->setColumnStretch(2, 1);
    addRow(counts, system_.counted, count_);
    addRow(counts, text::readsTaken, taken_);
    taken_->setFixedWidth(100);
    taken_->setAlignment(Qt::AlignRight);
    on(taken_, &QLineEdit::textEdited, this, [this] { checkTaken(); });
    auto* help = as("caption", new Label(text::readsTakenHelp));
    help->setWordWrap(true);
    counts->addWidget(help, counts->rowCount(), 0, 1, 3);
}

void ReadsPanel::layOutSource()
{
    const SystemSettings stored = SystemSettings::read(system_);
    QGridLayout* source = sheet(body(), text::conexioDeRed2596);
    source->setColumnStretch(1, 1);
    path_ = addRow(
        source, system_.isExport() ? QString(text::txtAddress) : QString(text::direccioMdb), new EntryBox("Text2"));
    path_->setText(stored.reads);
    path_->setPlaceholderText(system_.reads);
    source->addWidget(commands().button(Command("browse", text::chooseReadsFile,
                          [this] {
                              if (const auto file = platform::askForFile(
                                      this, {text::chooseReadsFile, platform::folderOf(path_->text())}))
                                  path_->setText(*file);
                              countReads();
                          })),
        source->rowCount() - 1, 2);
    address_ = new EntryBox("Text11");
    address_->setText(stored.address);
    on(path_, &QLineEdit::editingFinished, this, [this] { countReads(); });
    if (system_.hasTransponders()) {
        address_->setPlaceholderText(dataCollector);
        addRow(source, "Data Collector", address_);
        return;
    }
    repeatWait_ = new EntryBox("Text1", EntryKind::digits, 5);
    repeatWait_->setText(stored.repeatWait);
    repeatWait_->setFixedWidth(60);
    auto* reader = new QHBoxLayout;
    reader->addWidget(address_, 1);
    reader->addSpacing(12);
    reader->addWidget(as("caption", new Label(text::tempsEsperaRepetirLecturaSegons)));
    reader->addWidget(repeatWait_);
    const int row = source->rowCount();
    source->addWidget(as("caption", new Label(text::direccioIp)), row, 0);
    source->addLayout(reader, row, 1, 1, 2);
}

void ReadsPanel::layOutMeaning()
{
    if (system_.hasTransponders()) {
        QGridLayout* wait = sheet(body(), text::settlingOfTransponders);
        settling_ = named(new QSlider(Qt::Horizontal), "Slider1");
        settling_->setRange(1, 15);
        auto* seconds = new Label;
        const auto follow = [this, seconds] { seconds->setText(QString("%1 s").arg(settling_->value())); };
        on(settling_, &QSlider::valueChanged, this, follow);
        settling_->setValue(wanted_.settling ? int(wanted_.settling->count()) : usualSettling(*wanted_.race));
        follow();
        wait->addWidget(settling_, 0, 0);
        wait->addWidget(seconds, 0, 1);
        return;
    }
    if (!system_.hasCodings())
        return;
    QGridLayout* meaning = sheet(body(), text::meaningOfChips);
    coding_ = new Options(
        "Option1", 0, {text::codificacioAlInici0033, text::codificacioAlFinal0033, text::senseCodificacio}, 3);
    meaning->addWidget(coding_, 0, 0);
    coding_->choose(int(stored_.rules.coding));
    if (!system_.isExport())
        return;
    meaning->addWidget(timeKind_ = new Options("Option2", 0, {text::clockTimes, text::raceTimes}, 2), 1, 0);
    timeKind_->choose(stored_.rules.isRaceTime);
    if (wanted_.isTimeTrial) {
        meaning->addWidget(mode_ = new Options("Option3", 0, {text::captureBibs, text::captureTimes}, 2), 2, 0);
        mode_->choose(stored_.takesBibs ? 0 : 1);
    }
}

void ReadsPanel::addButtons()
{
    if (system_.hasTransponders())
        addButton(Command("Command7", system_.system == System::decoderLink ? "AMB.EXE" : "Data Collector",
                      [this] { startSystem(); }),
            Role::aside);
    if (const Command calculator = common::pocketCalculator("Command44", text::timeCalculator); calculator.isOn())
        addButton(calculator, Role::aside);
    if (!system_.isExport())
        addButton(Command("Command6", text::viewReads, [this] { openReads(); }), Role::aside);
    addButton(Command("Command4", text::clearReads, [this] { clear(); })
                  .withTip(system_.system == System::decoderLink ? QString(text::borraBaseDadesAccesLecturastransMdb)
                                                                 : QString()),
        Role::danger);
    addButton(Command("Command5", text::sortir, [this] { close(); }));
    addButton(Command("Command1", text::conectar, [this] { connectReads(); }), Role::main)->setFocus();
}

void ReadsPanel::chooseLine(CourseLine line)
{
    line_ = line;
    there_.reset();
    proposeTaken();
    countReads();
}

/// Before the first read is taken, those of earlier days count as if they were.
void ReadsPanel::proposeTaken()
{
    const int taken = there_ && there_->areOthers ? 0 : counted().taken;
    taken_->setText(QString::number(taken == 0 && there_ ? there_->ofEarlierDays : taken));
}

QString ReadsPanel::statePath() const
{
    return CaptureState::path(wanted_.race->folder(), line_, wanted_.raceInWork);
}

bool ReadsPanel::isCounted() const
{
    return CountedSources::read(wanted_.race->folder()).isCounted(reads(), line_, wanted_.raceInWork);
}

/// Each line has a count of its own, and of one source.
CaptureState ReadsPanel::counted() const
{
    return isCounted() ? CaptureState::read(statePath()) : CaptureState();
}

SystemSettings ReadsPanel::settings() const
{
    if (!path_)
        return {};
    return {repeatWait_ ? repeatWait_->text() : QString(), path_->text().trimmed(), address_->text().trimmed()};
}

QString ReadsPanel::reads() const
{
    return readsPath(system_, settings(), wanted_.race->installation().folders().lectures);
}

ReadingRules ReadsPanel::rules() const
{
    ReadingRules rules = stored_.rules;
    if (coding_)
        rules.coding = ChipCoding(coding_->chosen());
    if (timeKind_)
        rules.isRaceTime = timeKind_->chosen() == 1;
    return rules;
}

void ReadsPanel::countReads(const std::function<void()>& then)
{
    constexpr int night = 4 * 3600; // an evening's race may go on after midnight
    counter_.run(
        [system = &system_, path = reads(), today = wanted_.clock.now().addSecs(-night).date(), counted = counted(),
            others = countsOfOthers(wanted_.race->folder(), reads(), wanted_.raceInWork)] {
            return readsThere(*system, path, today, counted, others);
        },
        [this, then](const ReadsThere& there) {
            there_ = there;
            count_->setNum(there.count);
            if (!taken_->isModified())
                proposeTaken();
            if (checkTaken() && then)
                attempt(then);
        },
        [this](const QString& failure) {
            there_.reset();
            count_->setText("–");
            say(explained(failure));
        });
}

/// More than there are were those of another system, or of a race before, and as many new ones would be passed over.
bool ReadsPanel::checkTaken()
{
    if (!there_)
        return false;
    const int taken = taken_->text().toInt();
    const bool areThere = taken <= there_->count;
    say(areThere ? QString() : text::moreTakenThanThere.with(there_->count), taken_);
    if (taken > 0 && taken == there_->ofEarlierDays)
        report(text::readsOfEarlierDays.with(taken));
    else if (taken == 0 && there_->areOthers)
        report(text::readsBegunAnew);
    return areThere;
}

/// Reads that are there may be of yesterday, or of another race of today. Nothing when the operator goes back.
std::optional<int> ReadsPanel::takenBefore()
{
    const int taken = taken_->text().toInt();
    if (taken_->isModified() || taken >= there_->count || !mayBeOfOthers(taken))
        return taken;
    const QScopedValueRollback asking(isAsking_, true);
    const int count = there_->count;
    const platform::Answer answer = platform::ask(this,
        {text::readsAreThere, text::readsAreThere.with(count - taken), text::xipSCapturats,
            {platform::Answer::first, platform::Answer::second, platform::Answer::cancel}, {},
            {text::takeReadsThere, text::onlyNewReads}});
    return answer == platform::Answer::cancel ? std::nullopt
                                              : std::optional(answer == platform::Answer::first ? taken : count);
}

/// Of the reads behind that one.
bool ReadsPanel::mayBeOfOthers(int taken) const
{
    if (there_->ofOtherRaces > taken)
        return true;
    // The program may have been ended while it took the first ones, which it knows again.
    const bool hasBegun = isCounted() && !there_->areOthers
        && !wanted_.race->database().isEmpty(tableOfReads(line_, wanted_.raceInWork));
    return taken == 0 && !there_->haveDays && !hasBegun;
}

/// Nearly always the system's own program is not running, or writes elsewhere.
QString ReadsPanel::explained(const QString& failure) const
{
    return failure + ". " + system_.reminder.trimmed();
}

void ReadsPanel::startSystem()
{
    if (system_.system == System::decoderLink)
        common::start(common::SmallProgram::decoderLink);
    else
        platform::startProgram(
            platform::realPath(address_->text().trimmed().isEmpty() ? dataCollector : address_->text().trimmed()));
}

void ReadsPanel::clear()
{
    if (!platform::confirmsLoss(this, text::compteEstaOpcioBorraraTaulaAdquisicio, text::borratDeTaules))
        return;
    const int taken = clearReads(system_, reads(), wanted_.race->folder());
    taken_->setText(QString::number(taken));
    countReads();
}

void ReadsPanel::openReads()
{
    open(new FormImpinj({.title = system_.hasTransponders() ? "Transponders" : "Tag's",
                            .read = [system = &system_, path = reads()] { return readsOfSystem(*system, path); }},
        this));
}

/// The source is counted once more, as it may have gone or grown since.
void ReadsPanel::connectReads()
{
    countReads([this] { begin(); });
}

void ReadsPanel::begin()
{
    if (!isVisible() || isAsking_) // pressed twice, or closed meanwhile
        return;
    const std::optional<int> before = takenBefore();
    if (!before)
        return;
    const int taken = *before;
    const QString path = reads();
    const ReadingRules chosen = rules();
    const SystemSettings source = settings();
    const bool takesBibs = mode_ ? mode_->chosen() == 0 : stored_.takesBibs;
    const CaptureState state = counted();
    if (!system_.hasTransponders())
        ExportSettings{taken, chosen, takesBibs}.write(wanted_.race->folder());
    CaptureState{taken, system_.hasTransponders(),
        system_.system == System::rfid ? std::optional(chosen.coding) : std::nullopt,
        taken == state.taken && !there_->areOthers ? state.last : QString()}
        .write(statePath());
    CountedSources sources = CountedSources::read(wanted_.race->folder());
    sources.set(path, line_, wanted_.raceInWork);
    sources.write(wanted_.race->folder());
    const std::chrono::seconds settling(settling_ ? settling_->value() : 0);
    close();
    connected_(
        {wanted_.system, line_, std::max(wanted_.raceInWork, 1), path, statePath(), chosen, settling, takesBibs});
    if (path_)
        platform::guarded(parentWidget(), [&] { store(source); });
}

/// The folder may belong to another program, and nobody else may write there. The reads come all the same.
void ReadsPanel::store(const SystemSettings& source) const
{
    const SystemSettings stored = SystemSettings::read(system_);
    try {
        source.write(system_);
    } catch (const platform::Failure&) {
        if (source != stored)
            throw;
    }
}

}
