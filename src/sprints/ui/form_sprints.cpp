#include "sprints/ui/form_sprints.h"

#include "capture/texts.h"
#include "common/office/list_format.h"
#include "common/texts.h"
#include "common/ui/typed_ahead.h"
#include "platform/failure.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/enter_key.h"
#include "printing/ui/send_listing.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "screens/texts.h"
#include "setup/texts.h"
#include "setup/ui/ties/datos_desempates.h"
#include "sprints/texts.h"
#include "sprints/ui/group_panel.h"
#include "sprints/ui/rider_panel.h"
#include "sprints/ui/sprint_panel.h"
#include "stored/texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>

namespace sprints {

using platform::Command;
using platform::Emphasis;
using platform::on;
using racedata::Rider;

FormSprints::FormSprints(std::shared_ptr<common::Race> race, Contest contest, platform::Reply<> done, QWidget* opener,
    const platform::Clock& clock)
    : SideWindow("FormSprints", std::move(race), std::move(done), opener)
    , points_(sharedRace(), std::move(contest))
    , screens_(*this,
          [this] {
              const TrackRace* event = points_.trackRace();
              return screens::HandOff::of(this->race(),
                  event                          ? screens::ofTrackEvent(event->table, event->rules)
                      : points_.isRankedByTime() ? screens::asOnPaper(this->race())
                                                 : screens::asStored(),
                  points_.raceOfEvent());
          })
    , desk_{.window = *this,
          .race = points_,
          .select = [this](int dorsal) { select(dorsal); },
          .isInSprint = [this] { return sprint_->isBegun(); },
          .storeTypedSprint = [this] { sprint_->storeWhole(); },
          .goOnWithSprint = [this] { sprint_->goOn(); },
          .haveScored = [this](const Sprint& sprint) { rider_->haveScored(sprint); },
          .clock = clock}
    , rows_(columnes())
    , grid_(platform::as("large", new platform::Grid("DataGrid1")))
    , sprint_(new SprintPanel(desk_))
    , rider_(new RiderPanel(desk_))
    , group_(new GroupPanel(desk_))
    , listings_(new platform::ChoiceBox("Combo1"))
    , entered_(new platform::ChoiceBox("Combo2"))
{
    layOut();
    addButtons();
    displayTitle();
    on(grid_, &platform::Grid::currentRowChanged, this, [this](int row) { rider_->display(rows_.at(row)); });
    grid_->installEventFilter(this);
    on(qApp, &QApplication::focusChanged, this, [this](QWidget* before, const QWidget* now) {
        if (now == grid_)
            begun_ = sprint_->takesBibs(before) ? before : nullptr;
        sprint_->lockCount();
    });
    on(&this->race(), &common::Race::changed, this, [this] {
        points_.readAgain();
        display();
        screens_.resultEntered();
    });
    display();
    const QStringList outdated = points_.outdatedPoints();
    if (attempt([this] { points_.classify(); })) {
        if (points_.scoring().scale.points.empty())
            say(text::noSprintScale.with(text::sprintsPerPunts.trimmed()));
        else
            desk_.nameReplaced(outdated);
    }
    resize(1320, 700);
    sprint_->takeFocus();
}

/// Its controls lose the focus when the rest of it has gone.
FormSprints::~FormSprints()
{
    qApp->disconnect(this);
}

std::vector<platform::Column<Rider>> FormSprints::columnes() const
{
    const auto figure = [](const QString& title, int width, int Rider::*value, Emphasis emphasis = Emphasis::plain) {
        return platform::Column<Rider>{title.trimmed(), width, Qt::AlignRight,
            [value](const Rider& rider) { return QString::number(rider.*value); }, emphasis};
    };
    const auto name = [this](const Rider& rider) { return desk_.nameOf(rider); };
    std::vector<platform::Column<Rider>> columns = {
        {"E", 1, Qt::AlignLeft, &Rider::exequo},
        figure(text::cls, 3, &Rider::clasificacio, Emphasis::bold),
        figure(text::dorsal, 4, &Rider::dorsal),
        {text::cognomsNom, 0, Qt::AlignLeft, name},
        {text::categoria, 7, Qt::AlignLeft, &Rider::categoria, Emphasis::small},
        {text::publicitat, 14, Qt::AlignLeft, &Rider::publicitat, Emphasis::small},
    };
    if (points_.trackRace())
        columns.push_back(figure(text::lapsGainedShort, 2, &Rider::voltesG));
    columns.insert(columns.end(),
        {figure(points_.trackRace() ? text::lapsLostShort : text::vts, 2, &Rider::voltesP),
            figure(points_.scoresPoints() ? text::pts : text::seg, 4, &Rider::puntos, Emphasis::bold),
            figure("1", 2, &Rider::Pllocs), figure("2", 2, &Rider::Sllocs)});
    return columns;
}

void FormSprints::layOut()
{
    const int ink = common::readListFormat(race().installation().folders()).ink;
    rows_.setLook([look = platform::CellLook{QColor(ink & 0xFF, ink >> 8 & 0xFF, ink >> 16 & 0xFF)}](
                      const Rider&) { return look; });
    grid_->setRows(&rows_);
    auto* work = new QWidget;
    work->setFixedWidth(510);
    auto* left = new QVBoxLayout(work);
    left->setContentsMargins({});
    left->setSpacing(8);
    left->addWidget(sprint_);
    left->addWidget(takeMessageLine());
    left->addWidget(rider_);
    left->addWidget(group_, 1);

    auto* right = new QVBoxLayout;
    right->setSpacing(8);
    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    body()->addLayout(columns, 1);
    columns->addWidget(work);
    columns->addLayout(right, 1);
    right->addLayout(listChoosers());
    right->addWidget(grid_, 1);
}

QLayout* FormSprints::listChoosers()
{
    entered_->setPlaceholderText(text::consultaSprints.trimmed());
    entered_->setMaxVisibleItems(20);
    platform::as("lines", entered_);
    on(entered_, &QComboBox::activated, this, [this](int entry) {
        entered_->setCurrentIndex(-1); // the panel says which one is typed
        sprint_->choose(entry + 1);
    });
    listings_->setPlaceholderText(text::llistatClassificacions.trimmed());
    listings_->addItems({text::sprintsClassificacio.trimmed(), text::sprints.trimmed(), text::classificacio.trimmed()});
    listings_->setCurrentIndex(-1);
    on(listings_, &QComboBox::activated, this, [this](int entry) {
        listings_->setCurrentIndex(-1);
        attempt(
            [&] { printing::sendListing(this, printing::Output::edit, points_.listing(PointsRace::Listed(entry))); });
    });
    auto* row = new QHBoxLayout;
    row->addWidget(entered_, 1);
    row->addWidget(listings_, 1);
    return row;
}

void FormSprints::addButtons()
{
    // The screen follows every sprint; one that is open comes to the front.
    addButton(Command("Command9", text::activarPantalla,
                  [this] {
                      const TrackRace* event = points_.trackRace();
                      screens_.open(screens::ScreenLink::Where::here, event ? event->title : QString());
                  }),
        Role::aside);
    addButton(Command("Command1(1)", text::desempats, [this] {
        editTieBreak();
    }).when([this] {
          return desk_.isOpen() && !points_.hasFixedTieBreak();
      }).shownWhen([this] { return !points_.trackRace(); }));
    addButton(Command("Command1(0)", text::continuar, [this] { close(); }), Role::main);
}

void FormSprints::displayTitle()
{
    if (const TrackRace* event = points_.trackRace())
        setTitle(
            event->title, (points_.isMadison() ? text::provaAmericanaMadison : text::provaDePuntuacioPista).trimmed());
    else
        setTitle(race().record().titolCursa,
            (points_.scoresPoints() ? text::entradaEsprintsPuntuablesPerPunts : text::entradaEsprintsPuntuablesPerTemps)
                .trimmed());
}

void FormSprints::display()
{
    const Rider* current = rows_.at(grid_->currentRow());
    const int dorsal = current ? current->dorsal : 0;
    rows_.show(points_.ranked());
    select(dorsal);
    sprint_->display();
    for (QWidget* control : std::initializer_list<QWidget*>{grid_, rider_, listings_, entered_})
        control->setEnabled(desk_.isOpen());
    group_->setEnabled(desk_.isOpen() && !points_.scoring().lapsArePoints());

    const Sprints& sprints = points_.sprints();
    entered_->clear();
    for (const QString& bibs : sprints.texts())
        entered_->addItem(QString("%1 .- %2").arg(entered_->count() + 1, 3).arg(bibs));
    entered_->setCurrentIndex(-1);

    const auto count
        = [](const platform::Text& what, auto number) { return what.trimmed() + QString("   %1").arg(number); };
    setStatus({count(text::esprintsEntrats, sprints.esprintsEntrats),
        count(text::esprintsQueFalten, sprints.numEsprints() - sprints.esprintsEntrats),
        count(text::classificats1904, points_.ranked().size()), count(text::retirats, points_.withdrawn().size())});
    commands().refresh();
}

void FormSprints::select(int dorsal)
{
    const int row = points_.rowOf(dorsal);
    if (!points_.ranked().empty())
        grid_->goTo(std::max(row, 0));
    // When the chosen rider has left, a click too many on a lap button must not reach the leader.
    rider_->display(row < 0 && dorsal != 0 ? nullptr : rows_.at(std::max(row, 0)));
}

void FormSprints::editTieBreak()
{
    open(new setup::DatosDesempates(sharedRace(), {this, [this] { points_.classify(); }}, this));
}

bool FormSprints::eventFilter(QObject*, QEvent* event)
{
    if (event->type() != QEvent::KeyPress || !begun_ || !begun_->isEnabled())
        return false;
    const auto* key = static_cast<QKeyEvent*>(event);
    const bool isFigure = common::isFigure(*key);
    if (!isFigure && !platform::isEnter(*key))
        return false;
    QWidget* control = begun_;
    control->setFocus();
    if (auto* box = qobject_cast<platform::EntryBox*>(control))
        box->isModified() ? box->end(false) : box->selectAll();
    QCoreApplication::sendEvent(control, event);
    return true;
}

void FormSprints::keyPressEvent(QKeyEvent* event)
{
    // The panels say where Enter leads; after a refusal it leads nowhere.
    if (!platform::isEnter(*event) || qobject_cast<QPushButton*>(focusWidget()))
        SideWindow::keyPressEvent(event);
}

void FormSprints::leave()
{
    if (rider_->forget() || group_->forget())
        return;
    if (group_->isCollecting())
        attempt([this] { group_->cancel(); });
    else if (!sprint_->leadsBack() && !takesBackMessage())
        close();
}

/// Whatever it says. Whoever dismisses it goes on here, and his next bibs must not reach the window behind.
bool FormSprints::takesBackMessage()
{
    const bool hadMessage = !said().isEmpty();
    sprint_->forget();
    say({});
    return hadMessage;
}

bool FormSprints::mayClose()
{
    return sprint_->mayLeave() && group_->mayLeave();
}

}
