#include "riders/ui/teams/form_entrada_directors.h"

#include "capture/texts.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/ui/boxes/arrow_keys.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/controls/controls.h"
#include "racedata/clubs/team_table.h"
#include "racedata/entries/tidied.h"
#include "racedata/texts.h"
#include "riders/teams/team_listings.h"
#include "riders/texts.h"
#include "riders/ui/entry/entry_boxes.h"
#include "riders/ui/entry/pick_rider.h"
#include "riders/ui/entry/step_commands.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>

namespace riders {

using platform::EntryBox;
using platform::EntryKind;
using platform::named;
using platform::on;
using racedata::Team;

namespace {

struct Field {
    QString Team::*member;
    EntryKind kind;
    int width;
    platform::Text caption;
};

/// In the order of the boxes "Text1(0)" to "Text1(3)".
const std::array<Field, 4>& fields()
{
    static const std::array<Field, 4> all = {{
        {&Team::nomDirector, EntryKind::name, 20, text::nom},
        {&Team::cognomDirector, EntryKind::name, 25, text::cognom},
        {&Team::llicencia, EntryKind::text, 12, text::llicencia},
        {&Team::mobilDirector, EntryKind::whole, 15, text::telefonMobil},
    }};
    return all;
}

/// The licences of a team's staff.
const common::CategorySet& staff()
{
    static const common::CategorySet categories(
        {"DNACI", "DREG2", "DREG1", "MASAJ", "CUIDA", "MECAN", "MONIT", "DIRIG", "JEQUI"});
    return categories;
}

QLabel* captionFor(const platform::Text& caption)
{
    return platform::as("quiet", new platform::Label(caption.trimmed().remove(u':').trimmed()));
}

}

FormEntradaDirectors::FormEntradaDirectors(
    std::shared_ptr<common::Race> race, platform::Reply<> closed, QWidget* opener)
    : Window("FormEntradaDirectors", opener)
    , race_(std::move(race))
    , closed_(std::move(closed))
    , masters_(std::make_shared<racedata::Masters>(race_->installation()))
    , teams_(racedata::equipsInscrits(*race_))
    , clubs_(new platform::ChoiceBox("Combo1"))
    , sponsor_(named(new QLabel, "Label4", 2))
    , riders_(named(new QLabel, "Label4", 1))
{
    setTitle(text::entradaDirectorsEsportius, text::equipsInscrits.trimmed() + u' ' + QString::number(teams_.size()));
    masters_->prepareSurnames();
    layOut();
    display(0);
    resize(720, 440);
}

FormEntradaDirectors::~FormEntradaDirectors()
{
    closed_();
}

void FormEntradaDirectors::layOut()
{
    QStringList clubs;
    for (const Team& team : teams_)
        clubs.append(team.club);
    clubs_->setChoices(clubs);
    auto* team = sheet(body(), text::equip);
    team->addWidget(captionFor(text::eligeixEquip), 0, 0);
    team->addWidget(clubs_, 0, 1);
    team->addLayout(stepButtons(), 0, 2);
    team->addWidget(captionFor(text::publicitat), 1, 0);
    team->addWidget(sponsor_, 1, 1);
    team->addWidget(riders_, 1, 2);
    team->setColumnStretch(1, 1);

    auto* director = sheet(body(), text::dadesDirectorsEsportius);
    auto* arrows = new platform::ArrowKeys(this);
    for (int i = 0; i < int(fields().size()); ++i) {
        const Field& field = fields()[size_t(i)];
        auto* box = boxes_[size_t(i)] = named(new EntryBox({}, field.kind, field.width), "Text1", i);
        director->addWidget(captionFor(field.caption), i, 0);
        director->addWidget(box, i, 1);
        arrows->add(box);
        box->installEventFilter(this);
        on(box, &EntryBox::entered, this, [this] { store(); });
    }
    boxes_[3]->setLimits(0, 9999999999.);
    auto* bySurname = named(new platform::Button(text::directorBySurname), "Command2");
    auto* ofClub = named(new platform::Button(text::staffOfClub), "Command3");
    director->addWidget(ofClub, 0, 2);
    director->addWidget(bySurname, 1, 2);
    on(bySurname, &QPushButton::clicked, this, [this] {
        const QString surname = boxes_[1]->text().trimmed();
        lookUp({surname.isEmpty() ? RiderSearch::By::all : RiderSearch::By::cognom, surname, staff()});
    });
    on(ofClub, &QPushButton::clicked, this, [this] {
        lookUp({RiderSearch::By::beginningOfClub, clubs_->text(), staff()});
    });
    body()->addStretch(1);

    on(clubs_, &QComboBox::activated, this, [this](int chosen) {
        store();
        display(chosen);
    });
    auto* leave = addButton("Command1", text::sortida, Role::main, [this] { close(); });
    on(boxes_[3], &EntryBox::entered, this, [leave] { leave->setFocus(); });
    for (QWidget* control :
        std::initializer_list<QWidget*>{clubs_, boxes_[0], boxes_[1], boxes_[2], boxes_[3], bySurname, ofClub})
        control->setDisabled(teams_.empty());
    if (teams_.empty())
        say(text::noTeams);
}

QLayout* FormEntradaDirectors::stepButtons()
{
    const auto show = [this](int team) {
        store();
        display(team);
    };
    auto* row = new QHBoxLayout;
    for (const platform::Command& step :
        stepCommands([this] { return shown_; }, [this] { return int(teams_.size()); }, show))
        row->addWidget(commands().button(step));
    return row;
}

void FormEntradaDirectors::display(int team)
{
    if (team < 0 || team >= int(teams_.size()))
        return;
    shown_ = team;
    const Team& shown = teams_[size_t(team)];
    clubs_->setCurrentIndex(team);
    sponsor_->setText(shown.publicitat);
    riders_->setText(QString("%1 %2").arg(shown.numeroCorredors).arg(text::corredorsInscrits.trimmed()));
    for (size_t i = 0; i < boxes_.size(); ++i)
        boxes_[i]->setText((shown.*fields()[i].member).trimmed());
    boxes_[0]->setFocus();
}

bool FormEntradaDirectors::store()
{
    if (shown_ < 0)
        return true;
    Team& team = teams_[size_t(shown_)];
    Team typed = team;
    for (size_t i = 0; i < boxes_.size(); ++i)
        typed.*fields()[i].member = racedata::tidied(boxes_[i]->text());
    if (typed == team)
        return true;
    bool isThere = false;
    race_->store(common::Change::riders,
        [&](platform::Transaction& transaction) { isThere = racedata::canviaDirector(transaction, team, typed); });
    team = typed;
    if (!isThere)
        say(text::teamIsGone.with(team.club));
    return isThere;
}

void FormEntradaDirectors::lookUp(const RiderSearch& search)
{
    const auto take = [this](const std::optional<PickedRider>& picked) {
        if (!picked || picked->rider.DNI.trimmed().isEmpty())
            return;
        boxes_[0]->setText(picked->rider.nom.trimmed());
        boxes_[1]->setText(picked->rider.cognom1.trimmed());
        boxes_[2]->setText(picked->rider.DNI.trimmed());
        boxes_[3]->setFocus();
    };
    pickRider(this, RiderTable(masters_), search, {this, take});
}

bool FormEntradaDirectors::eventFilter(QObject* box, QEvent* event)
{
    switch (event->type()) {
    case QEvent::FocusIn:
        return takeFocusAtEnd(static_cast<EntryBox*>(box), static_cast<QFocusEvent*>(event));
    case QEvent::MouseButtonDblClick:
        pressEnter(static_cast<EntryBox*>(box));
        return true;
    case QEvent::KeyPress: {
        const int key = static_cast<QKeyEvent*>(event)->key();
        return (key == Qt::Key_Up || key == Qt::Key_Down) && !platform::guarded(this, [this] { store(); });
    }
    default:
        return false;
    }
}

bool FormEntradaDirectors::mayClose()
{
    if (teams_.empty())
        return true;
    if (!store()) // he would never read it
        return false;
    racedata::desaDirectors(race_->database(), race_->file(files::directors));
    // What the race lacks for its reports is told, and keeps nobody here. Another computer may have entered directors.
    platform::guarded(this, [this] { llistatsInscripcioEquips(*race_, racedata::equipsInscrits(*race_)); });
    return true;
}

}
