#include "mtb/ui/console/form_ravod_btt.h"

#include "capture/texts.h"
#include "mtb/leaving.h"
#include "mtb/texts.h"
#include "mtb/ui/capture/capture_menu.h"
#include "mtb/ui/console/console_menus.h"
#include "mtb/ui/console/doubt_questions.h"
#include "mtb/ui/link/point_state.h"
#include "mtb/ui/link/remote_panel.h"
#include "mtb/ui/panels/bib_panel.h"
#include "mtb/ui/panels/clock_bar.h"
#include "mtb/ui/panels/lap_panel.h"
#include "mtb/ui/panels/pass_panel.h"
#include "mtb/ui/panels/standings_panel.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/enter_key.h"
#include "printing/texts.h"
#include "timetrial/texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QComboBox>
#include <QGridLayout>
#include <QKeyEvent>
#include <QMenu>
#include <QMenuBar>
#include <QSlider>
#include <QTabBar>
#include <QTimer>

#include <set>

namespace mtb {

using namespace std::chrono_literals;
using platform::Command;
using platform::on;
using Copies = Classification::Copies;

namespace {

QPixmap pictureOf(const common::Race& race)
{
    using C = common::RaceCategory;
    static const QMap<C, QString> pictures = {{C::atletisme, "atletisme.jpg"}, {C::triatlo, "triatlon.jpg"},
        {C::duatlo, "duatlon.jpg"}, {C::cicloCross, "ciclo cros.jpg"}, {C::mountainBike, "btt.jpg"}};
    const QString name = pictures.value(race.kind().category, "carretera.jpg");
    const QPixmap picture(platform::realPath(platform::joined(race.installation().folders().imatges, name)));
    return picture.isNull() ? picture : picture.scaledToHeight(44, Qt::SmoothTransformation);
}

/// Of each wave: "10:00:00, 10:01:00". Where riders start one by one, only the first.
QString startHours(const Field& field, const common::ClockStart& start)
{
    std::set<common::RaceTime> offsets;
    for (const Rider& rider : field.riders())
        offsets.insert(offsetOf(rider));
    constexpr size_t mostWaves = 5;
    if (offsets.size() < 2 || offsets.size() > mostWaves)
        return start.hour;
    QStringList hours;
    for (const common::RaceTime offset : offsets)
        hours.append((start.zeroHour() + offset).text());
    return hours.join(", ");
}

}

FormRavodBTT::FormRavodBTT(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener,
    const platform::Clock& clock)
    : JobWindow("FormRavodBTT", std::move(race), std::move(closed), opener)
    , opening_(sharedRace()->folder())
    , desk_(*this, sharedRace(), clock)
    , capture_(desk_, clock)
    , link_(desk_)
    , refused_(clock)
{
    commands().setMenus(consoleMenus(desk_, capture_, link_));
    layOut();
    addAutomaticRefresh();
    followCorrections();
    addButtons();
    setBandPicture(pictureOf(*desk_.event));
    showTitle();
    resize(1366, 730);

    on(&desk_.race, &LapRace::settingsChanged, this, [this] { showTitle(); });
    on(&desk_.race, &LapRace::ridersChanged, this, [this] {
        if (!desk_.race.field().riders().empty())
            takeBack(text::lapRaceHasNoRiders);
    });
    on(&capture_, &ChipCapture::changed, this, [this] { bibs_->setTaking(!capture_.isAtStart()); });
    on(&desk_, &Desk::bibsWanted, this, [this] { focusOnBibs(); });
    on(&desk_, &Desk::leaving, this, [this](common::Job job) { goOnWith({job}); });
    const auto showResults = [this] {
        desk_.refresh(Copies::ofTheLap);
        opening_.end();
    };
    if (attempt(showResults))
        say(openingRemark());
}

FormRavodBTT::~FormRavodBTT()
{
    stopTimers();
}

void FormRavodBTT::tellFirst(const QString& message)
{
    attempt([&] { desk_.tell(message); });
    if (const QString remark = openingRemark(); !remark.isEmpty() && !complains())
        say(remark);
}

QString FormRavodBTT::openingRemark() const
{
    if (!desk_.typed.isEmpty())
        return text::bibsAreNotStored.with(desk_.typed.bibs(), desk_.race.complaint());
    if (!desk_.race.complaint().isEmpty())
        return desk_.race.complaint();
    return capture_.wasLeft() ? text::captureEnded.with(desk_.race.timed().number()) : remarkOnRiders(desk_.race);
}

void FormRavodBTT::layOut()
{
    addToBand(clock_ = new ClockBar(desk_));
    auto* lap = new LapPanel(desk_);
    auto* sheets = new QHBoxLayout;
    sheets->setSpacing(16);
    sheets->addWidget(lap, 1);
    sheets->addWidget(captureSheet(*this, capture_));

    auto* halves = new QGridLayout;
    halves->setHorizontalSpacing(16);
    halves->setVerticalSpacing(6);
    halves->addWidget(bibs_ = new BibPanel(desk_), 0, 0);
    halves->addWidget(passes_ = new PassPanel(desk_), 1, 0);
    halves->addLayout(sheets, 0, 1);
    halves->addWidget(standings_ = new StandingsPanel(desk_), 1, 1);
    layOutLink(*lap);
    halves->setColumnStretch(0, 6);
    halves->setColumnStretch(1, 7);
    halves->setRowStretch(1, 1);
    body()->addLayout(halves, 1);

    for (QWidget* control : findChildren<QWidget*>())
        if (qobject_cast<platform::Grid*>(control) || qobject_cast<QComboBox*>(control)
            || qobject_cast<QTabBar*>(control) || dynamic_cast<BibBox*>(control) || control == clock_->startButton())
            control->installEventFilter(this);
    menuBar()->installEventFilter(this); // a touch of the Alt key leads there
    every(50ms, [this, lap] {
        clock_->tick();
        lap->tick();
    });
}

/// The second computer has a tab of its own, the points of the course a place beside the lap.
void FormRavodBTT::layOutLink(LapPanel& lap)
{
    lap.addPointState(new PointState(link_));
    standings_->addPage(text::ordinadorRemot, new RemotePanel(link_));
    const auto follow = [this] { standings_->setPageOffered(link_.isLinked()); };
    on(&link_, &LinkDesk::linksChanged, this, follow);
    follow();
    on(&link_, &LinkDesk::wanted, this, [this] { standings_->openPage(); });
}

void FormRavodBTT::addAutomaticRefresh()
{
    constexpr auto step = 10s;
    QTimer* timer = platform::named(every(step, [this] { desk_.classify(); }), "Timer5");
    timer->stop();
    const auto toggle = [timer] { timer->isActive() ? timer->stop() : timer->start(); };
    auto* slider = platform::named(new QSlider(Qt::Horizontal), "Slider1");
    auto* seconds = new platform::Label;
    const auto follow = [=] {
        timer->setInterval(step * slider->value());
        seconds->setText(QString("%1 s").arg((step * slider->value()).count()));
    };
    slider->setRange(1, 6);
    slider->setPageStep(1);
    slider->setFixedWidth(80);
    slider->setFocusPolicy(Qt::TabFocus);
    on(slider, &QSlider::valueChanged, this, follow);
    follow();

    for (const Command& option : passOptions(desk_))
        addToFooter(commands().checkBox(option));
    addToFooter(commands().checkBox(Command("Check13", text::activarRefrescAutomatic, toggle)
                                        .withTip(text::faClassificacioAutomaticamentDepenent)
                                        .ticked([timer] { return timer->isActive(); })),
        Qt::AlignRight);
    addToFooter(slider, Qt::AlignRight);
    addToFooter(seconds, Qt::AlignRight);
}

/// Another computer may put the passes of this one right: never under a command that is about one of them.
void FormRavodBTT::followCorrections()
{
    every(1s, [this] {
        const bool isAtWork = passes_->grid()->isEditing() || QApplication::activeModalWidget();
        if (!isAtWork && desk_.race.readPassesAgain())
            desk_.soon(Desk::Due::classification);
    });
}

void FormRavodBTT::addButtons()
{
    const QMenu* reports = menuBar()->findChild<QMenu*>("menuImprimir");
    addButton(Command("Command3", text::sortir, [this] { close(); }).withTip(text::sortirDelModulActual));
    addButton(Command("Command13(0)", text::imprimir,
        [this] {
            const auto* button = findChild<QWidget*>("Command13(0)");
            commands().popUp("menuImprimir", button->mapToGlobal(button->rect().bottomLeft()));
        })
                  .withTip(text::resultatsPerImpressora)
                  .when([reports] { return reports->menuAction()->isEnabled(); }));
    addButton(Command("Command5(1)", text::updateWithEsc, [this] { update(); })
                  .withTip(text::actualitzarClassificacionsVoltaActual),
        Role::main);
}

void FormRavodBTT::showTitle()
{
    const LapRace& timing = desk_.race;
    QStringList details = {text::entradaDades2606.trimmed()};
    if (timing.timed().isSplit())
        details.append(text::lapRaceInBrackets.with(timing.timed().number()));
    if (const auto& start = timing.clock().started())
        details.append(text::horaIniciCursa.trimmed() + u' ' + startHours(timing.field(), *start));
    setTitle(race().record().titolCursa, details.join("  ·  "));
}

/// Where no bib can be typed, the keys go to what must be done first.
void FormRavodBTT::focusOnBibs()
{
    if (!bibs_->takeFocus() && (desk_.race.showsEarlierLap() || !clock_->takeFocus()))
        passes_->grid()->setFocus();
}

/// Space leads back to the bib box, and a digit typed elsewhere is the beginning of a bib.
bool FormRavodBTT::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() != QEvent::KeyPress || passes_->grid()->isEditing())
        return false;
    const auto* key = static_cast<QKeyEvent*>(event);
    const bool endsRefusedBib = platform::isEnter(*key) && refused_.isTyped(); // later it may be the start of the race
    refused_.end();
    if (endsRefusedBib)
        return true; // it would open whatever is selected in the list, or start the clock
    if (key->key() == Qt::Key_Space && watched != clock_->startButton())
        focusOnBibs();
    else if (!common::isFigure(*key) || dynamic_cast<BibBox*>(watched))
        return false;
    else if (!bibs_->typeOn(key->text()))
        refused_.goOn();
    return true;
}

void FormRavodBTT::refresh(common::Changes)
{
    if (isVisible() && desk_.race.isOutdated())
        desk_.soon(Desk::Due::list);
}

void FormRavodBTT::leave()
{
    attempt([this] { update(); });
}

void FormRavodBTT::update()
{
    Q_EMIT link_.comparisonOver();
    desk_.refresh(Copies::ofTheLap);
    link_.sendLapInWork();
}

bool FormRavodBTT::mayClose()
{
    bool isDecided = false;
    attempt([&] {
        isDecided = desk_.settleRefusedBibs();
        desk_.storeTypedBibs();
        isDecided = isDecided && agreesToDoubts(desk_) && agreesToDoubtsElsewhere(desk_);
    });
    if (!isDecided)
        return false;
    if (!desk_.typed.isEmpty()
        && !leavesAnyway(text::leaveWithBibsNotStored,
            text::leaveWithBibsNotStored + "\n\n" + desk_.typed.lines().join(u'\n').replace(u',', "   "),
            platform::confirmsLoss))
        return false;

    QStringList told;
    try {
        const common::NobodysWork leaving(race().folder());
        const ConsoleLeft left = desaTancament(desk_.race, desk_.classification);
        leaving.end();
        told = left.complaints + QStringList(left.corrections);
    } catch (const platform::Failure& failure) {
        if (!leavesAnyway(text::leaveLapsWithoutResults, text::leaveLapsWithoutResults.with(failure.message())))
            return false;
        desk_.untilLeft.keep();
    }
    stopTimers();
    told.removeAll({});
    if (!told.isEmpty())
        platform::tell(this, told.join("\n\n"));
    return true;
}

bool FormRavodBTT::leavesAnyway(
    const platform::Text& question, const QString& shown, decltype(platform::confirms)* asks)
{
    const QStringList waiting = desk_.typed.lines();
    const bool agreed = desk_.confirmsWhileTyping(question, {}, shown, asks);
    if (agreed && desk_.typed.lines() == waiting)
        return true;
    attempt([this] { desk_.storeTypedBibs(); });
    return false;
}

/// Nothing may classify again once the work of leaving is done.
void FormRavodBTT::stopTimers()
{
    for (QTimer* timer : findChildren<QTimer*>(Qt::FindDirectChildrenOnly))
        timer->stop();
}

}
