#include "setup/ui/ties/team_groups_window.h"

#include "common/texts.h"
#include "common/ui/leave_unstored.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/captions.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/controls.h"
#include "racedata/texts.h"
#include "setup/scales/scale_task.h"
#include "setup/texts.h"
#include "setup/ui/categories/pick_categories.h"
#include "setup/ui/panels/panel.h"
#include "setup/ui/scales/datos_puntos.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

#include <algorithm>

namespace setup {

using platform::named;
using platform::on;
using Kind = platform::NumberBox::Kind;
using Points = TeamGroups::Points;

namespace {

/// The help of the window, an example for points and one for time.
QString examples()
{
    QString lines;
    for (const platform::Text& line :
        {text::ejemplePerPunts, text::puntuaran3GrupsDeCategories, text::grupElitesSbu23Sub1, text::grupFemJunFemSub2,
            text::grupJuniorsPuntuen1Divideix3, text::deuenPuntuarMinimCorredorsPasarGeneral, text::ejemplePerTemps,
            text::mateixPeroSumanTempsCorredors, text::deuenPuntuarMinimCorredorsTotsEquipos})
        lines += line.trimmed().toHtmlEscaped() + "<br>";
    return lines;
}

}

TeamGroupsWindow::TeamGroupsWindow(std::shared_ptr<common::Race> race, const TeamGroups& groups, common::TeamRule rule,
    platform::Reply<TeamGroups> done, QWidget* opener)
    : Window("GrupsEquips", opener)
    , race_(std::move(race))
    , done_(std::move(done))
    , stored_(groups)
    , giving_(rule == common::TeamRule::groupsByTime ? Giving::time
              : race_->record().isChallenge()        ? Giving::seriesPoints
                                                     : Giving::racePoints)
    , mode_(teamGroupsMode(race_->record(), rule))
{
    setTitle(platform::caption(giving_ == Giving::time ? text::combinacioCategoriesClassificacioTemps
                                                       : text::combinacioCategoriesPorPuntos),
        race_->record().titolCursa);
    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    body()->addLayout(columns, 1);
    addRows(columns);
    auto* beside = new QVBoxLayout;
    beside->setSpacing(8);
    columns->addLayout(beside);
    addNumbers(beside);
    addPoints(beside);
    addSets(beside);
    beside->addStretch(1);
    addCommands();
    resize(1040, 640); // with room for the groups, which come as their number is typed
    display(stored_);
    takeBoxes();
    stored_ = groups_;
}

void TeamGroupsWindow::addRows(QBoxLayout* into)
{
    auto* grid = sheet(into, text::categories, 1);
    grid->setVerticalSpacing(4);
    grid->setColumnStretch(1, 1);
    grid->setColumnMinimumWidth(1, 280);
    grid->addWidget(hint("Image1", -1, examples()), 0, 2, Qt::AlignRight);
    if (giving_ != Giving::time)
        grid->addWidget(platform::as("quiet", new platform::Label(text::divideix)), 0, 3);
    grid->addWidget(platform::as("quiet", new platform::Label(text::numero2119)), 0, 4);
    for (int place = 0; place < TeamGroups::mostGroups; ++place) {
        Row row{new platform::Label(QString::number(place + 1) + text::grupDeCorredors.trimmed()),
            named(new QLabel, "Label7", place), named(new platform::Button(text::categories), "Command5", place),
            new platform::NumberBox(QString("Text2(%1)").arg(place), Kind::whole, 99, 1),
            new platform::NumberBox(QString("Text3(%1)").arg(place), Kind::whole, 99, 1),
            named(new platform::CheckBox(text::scratch), "Check2", place),
            named(new platform::CheckBox(text::categories), "Check3", place)};
        row.categories->setWordWrap(true);
        int column = 0;
        for (QWidget* const cell : std::initializer_list<QWidget*>{
                 row.number, row.categories, row.pick, row.divisor, row.riders, row.scratch, row.byCategory})
            grid->addWidget(cell, place + 1, column++);
        on(row.pick, &QPushButton::clicked, this, [this, place] { pickFor(size_t(place)); });
        // A group counts in one way at most.
        on(row.scratch, &QCheckBox::clicked, this,
            [row](bool ticked) { ticked ? row.byCategory->setChecked(false) : void(); });
        on(row.byCategory, &QCheckBox::clicked, this,
            [row](bool ticked) { ticked ? row.scratch->setChecked(false) : void(); });
        rows_.push_back(row);
    }
    grid->setRowStretch(TeamGroups::mostGroups + 1, 1);
}

void TeamGroupsWindow::addNumbers(QBoxLayout* into)
{
    auto* grid = sheet(into, text::classificacioPorEquips);
    held_
        = new platform::Options("Option6", 0, {text::unaClassificacioPerEquips, text::dosClassificacionsPerEquips}, 1);
    held_->changed = [this] { switchSecond(held_->chosen() == 1); };
    grid->addWidget(held_, 0, 0, 1, 3);
    grid->addWidget(platform::as("quiet", new platform::Label(text::firstClassification)), 1, 1);
    grid->addWidget(platform::as("quiet", new platform::Label(text::secondClassification)), 1, 2);
    const char* const names[2][3] = {{"Text1(0)", "Text6", "Text4"}, {"Text1(1)", "Text8", "Text9"}};
    const platform::Text captions[]
        = {text::numeroDeGrups, text::minimDeCorredorsInscritsPerPuntuar, text::numeroMinimDeCorredorsQuePuntuaran};
    for (int line = 0; line < 3; ++line) {
        auto* label = new platform::Label(captions[line]);
        label->setWordWrap(true);
        label->setMinimumWidth(190);
        grid->addWidget(label, line + 2, 0);
    }
    for (int each = 0; each < 2; ++each) {
        Numbers& numbers = numbers_[size_t(each)];
        numbers = {new platform::NumberBox(names[each][0], Kind::whole, TeamGroups::mostGroups),
            new platform::NumberBox(names[each][1], Kind::whole, 99),
            new platform::NumberBox(names[each][2], Kind::whole, 99)};
        grid->addWidget(numbers.groups, 2, each + 1);
        grid->addWidget(numbers.registered, 3, each + 1);
        grid->addWidget(numbers.scoring, 4, each + 1);
        on(numbers.groups, &QLineEdit::editingFinished, this, [this] { takeCounts(); });
    }
}

void TeamGroupsWindow::addPoints(QBoxLayout* into)
{
    // In a series the most points win, so places can't be added up instead.
    if (giving_ != Giving::racePoints)
        return;
    auto* grid = sheet(into, text::punts);
    points_ = new platform::Options("Option7", 0, {text::reparteixPuntsAsignatsCursa, text::puntometre}, 1);
    auto* scale = named(new platform::Button(text::entraPuntsARepartir), "Command7");
    grid->addWidget(points_, 0, 0);
    grid->addWidget(scale, 1, 0);
    on(scale, &QPushButton::clicked, this, [this] { open(new Datos_Puntos(teamScaleTask(race_), {}, this)); });
}

void TeamGroupsWindow::addSets(QBoxLayout* into)
{
    auto* grid = sheet(into, text::savedTeamGroups);
    sets_ = new platform::ChoiceBox("Combo1", savedTeamGroups(race_->installation()));
    auto* save = named(new platform::Button(text::desarPerUnAltraCursa), "Command6", 1);
    grid->addWidget(sets_, 0, 0);
    grid->addWidget(save, 1, 0);
    on(sets_, &QComboBox::activated, this, [this] {
        if (const auto saved = TeamGroups::read(savedTeamGroupsFile(race_->installation(), sets_->text()))) {
            display(*saved);
            groups_.nom = sets_->text();
        }
    });
    on(save, &QPushButton::clicked, this, [this] { saveSet(); });
}

void TeamGroupsWindow::addCommands()
{
    addButton("Command6(2)", text::restaurarAnterior, Role::aside, [this] { display(stored_); });
    addButton("Command6(0)", text::continuar, Role::main, [this] { accept(); });
}

std::vector<TeamGroups::Group*> TeamGroupsWindow::all()
{
    std::vector<TeamGroups::Group*> groups;
    for (TeamGroups::Group& group : groups_.primera.grups)
        groups.push_back(&group);
    if (groups_.segona)
        for (TeamGroups::Group& group : groups_.segona->grups)
            groups.push_back(&group);
    return groups;
}

void TeamGroupsWindow::display(const TeamGroups& groups)
{
    groups_ = groups;
    const bool two = groups_.segona.has_value();
    held_->choose(two);
    const TeamGroups::Classification none{{}, 0, 0};
    const TeamGroups::Classification* const shown[] = {&groups_.primera, two ? &*groups_.segona : &none};
    for (size_t each = 0; each < 2; ++each) {
        numbers_[each].groups->setNumber(double(shown[each]->grups.size()));
        numbers_[each].registered->setNumber(shown[each]->minimInscrits);
        numbers_[each].scoring->setNumber(shown[each]->puntuen);
        for (platform::NumberBox* const box :
            {numbers_[each].groups, numbers_[each].registered, numbers_[each].scoring})
            box->setEnabled(each == 0 || two);
    }
    if (points_)
        points_->choose(groups_.perPuntometre);
    sets_->setText(groups_.nom);
    const auto each = all();
    for (size_t place = 0; place < rows_.size(); ++place)
        displayRow(place, place < each.size() ? each[place] : nullptr);
}

void TeamGroupsWindow::displayRow(size_t place, const TeamGroups::Group* group)
{
    const Row& row = rows_[place];
    for (QWidget* const cell : std::initializer_list<QWidget*>{row.number, row.categories, row.pick, row.riders})
        cell->setVisible(group);
    row.divisor->setVisible(group && giving_ != Giving::time);
    row.scratch->setVisible(group && giving_ == Giving::seriesPoints);
    row.byCategory->setVisible(group && giving_ == Giving::seriesPoints);
    if (!group)
        return;
    row.categories->setText(group->categories.codes().join(", "));
    row.divisor->setNumber(group->divisor);
    row.riders->setNumber(group->corredors);
    row.scratch->setChecked(group->points == Points::scratch);
    row.byCategory->setChecked(group->points == Points::category);
}

void TeamGroupsWindow::collectRow(const Row& row, TeamGroups::Group& group) const
{
    group.divisor = std::max(1, row.divisor->whole());
    group.corredors = row.riders->whole();
    group.points = Points::none;
    if (giving_ == Giving::racePoints || (giving_ == Giving::seriesPoints && row.scratch->isChecked()))
        group.points = Points::scratch;
    else if (giving_ == Giving::seriesPoints && row.byCategory->isChecked())
        group.points = Points::category;
}

bool TeamGroupsWindow::collect()
{
    std::vector<platform::NumberBox*> boxes;
    for (const Numbers& numbers : numbers_)
        for (platform::NumberBox* const box : {numbers.groups, numbers.registered, numbers.scoring})
            boxes.push_back(box);
    const auto groups = all();
    for (size_t place = 0; place < groups.size(); ++place)
        for (platform::NumberBox* const box : {rows_[place].divisor, rows_[place].riders})
            boxes.push_back(box);
    if (platform::NumberBox* wrong = platform::firstWrong(boxes)) {
        say(wrong->problem(), wrong);
        wrong->setFocus();
        return false;
    }
    say({});
    takeBoxes();
    return true;
}

void TeamGroupsWindow::takeBoxes()
{
    const auto groups = all();
    for (size_t place = 0; place < groups.size(); ++place)
        collectRow(rows_[place], *groups[place]);
    groups_.primera.minimInscrits = numbers_[0].registered->whole();
    groups_.primera.puntuen = numbers_[0].scoring->whole();
    if (groups_.segona) {
        groups_.segona->minimInscrits = numbers_[1].registered->whole();
        groups_.segona->puntuen = numbers_[1].scoring->whole();
    }
    groups_.mode = mode_;
    groups_.perPuntometre = points_ && points_->chosen() == 1;
}

bool TeamGroupsWindow::takeCounts()
{
    if (!collect())
        return false;
    const size_t first = size_t(numbers_[0].groups->whole());
    const size_t second = groups_.segona ? size_t(numbers_[1].groups->whole()) : 0;
    if (first + second > size_t(TeamGroups::mostGroups)) {
        say(text::mostTeamGroups.with(TeamGroups::mostGroups), numbers_[0].groups);
        return false;
    }
    const auto drops = [](const std::vector<TeamGroups::Group>& groups, size_t count) {
        return std::any_of(groups.begin() + qsizetype(std::min(count, groups.size())), groups.end(),
            [](const TeamGroups::Group& group) { return !group.categories.isEmpty(); });
    };
    const bool loses = drops(groups_.primera.grups, first) || (groups_.segona && drops(groups_.segona->grups, second));
    if (!loses
        || platform::confirms(this, text::cuidadoContinuesPotsBorrarAlgunDades, text::modificacioGrupDeCategories)) {
        groups_.primera.grups.resize(first);
        if (groups_.segona)
            groups_.segona->grups.resize(second);
    }
    display(TeamGroups(groups_));
    return true;
}

void TeamGroupsWindow::switchSecond(bool held)
{
    if (!collect())
        return held_->choose(!held);
    if (held) {
        groups_.segona = second_;
    } else {
        second_ = *groups_.segona;
        groups_.segona.reset();
    }
    display(TeamGroups(groups_));
}

void TeamGroupsWindow::pickFor(size_t place)
{
    if (!collect())
        return;
    pickCategories(this, race_->database(), all()[place]->categories,
        {this, [this, place](const common::CategorySet& picked) {
             all()[place]->categories = picked;
             displayRow(place, all()[place]);
             (giving_ == Giving::time ? rows_[place].riders : rows_[place].divisor)->setFocus(Qt::TabFocusReason);
         }});
}

void TeamGroupsWindow::accept()
{
    if (!takeCounts())
        return;
    QStringList empty, pointless;
    for (int place = 1; const TeamGroups::Group* group : all()) {
        if (group->categories.isEmpty())
            empty.append(QString::number(place));
        else if (giving_ == Giving::seriesPoints && group->points == Points::none)
            pointless.append(QString::number(place));
        ++place;
    }
    done_(groups_);
    stored_ = groups_;
    QStringList remarks;
    if (!empty.isEmpty())
        remarks.append(text::groupsWithoutCategories.with(empty.join(", ")));
    if (!pointless.isEmpty())
        remarks.append(text::groupsWithoutPoints.with(pointless.join(", ")));
    if (!remarks.isEmpty())
        platform::tell(this, remarks.join(u'\n'));
    close();
}

bool TeamGroupsWindow::mayClose()
{
    takeBoxes();
    return groups_ == stored_ || common::leavesUnstored(this);
}

void TeamGroupsWindow::saveSet()
{
    if (!takeCounts())
        return;
    const auto name = platform::askForText(this, {text::nameForTeamGroups, groups_.nom, text::entradaNom});
    if (!name || name->trimmed().isEmpty())
        return;
    if (const QString fault = platform::faultOfFileName(name->trimmed()); !fault.isEmpty())
        throw platform::Failure(fault);
    groups_.nom = name->trimmed();
    groups_.write(savedTeamGroupsFile(race_->installation(), groups_.nom));
    stored_.nom = groups_.nom;
    sets_->setChoices(savedTeamGroups(race_->installation()));
    sets_->setText(groups_.nom);
}

}
