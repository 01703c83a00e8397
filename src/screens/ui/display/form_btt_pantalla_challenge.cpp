#include "screens/ui/display/form_btt_pantalla_challenge.h"

#include "capture/texts.h"
#include "challenge/texts.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/paths.h"
#include "platform/ui/choice_box.h"
#include "platform/ui/entry_box.h"
#include "printing/race/live_page.h"
#include "printing/texts.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "screens/display/arrivals.h"
#include "screens/display/provisional_report.h"
#include "screens/texts.h"
#include "screens/ui/display/arrival_panel.h"
#include "screens/ui/frame/screen_list.h"
#include "screens/ui/frame/screen_picture.h"
#include "screens/ui/frame/stage.h"

#include "printing/ui/send_listing.h"

#include <QApplication>
#include <QBoxLayout>
#include <QProgressBar>
#include <QSlider>

namespace screens {

using namespace platform;
using namespace std::chrono_literals;

namespace {

constexpr auto lookInterval = 300ms;
constexpr auto usualPageTime = 12s;
constexpr int longestPage = 20; ///< seconds

/// Colours of the race and of the general, and the other way round for the groups below them.
struct ColourScheme {
    const Colours& race;
    const Colours& general;
};
constexpr ColourScheme schemes[] = {
    {colours::maroon, colours::pale},
    {colours::pale, colours::maroon},
    {colours::navy, colours::pale},
};

void empty(QLayout* layout)
{
    while (QLayoutItem* item = layout->takeAt(0)) {
        if (QWidget* widget = item->widget())
            widget->hide();
        if (item->layout())
            empty(item->layout());
        delete item;
    }
}

template <class Part>
void add(QBoxLayout* layout, Part* part, int stretch = 0)
{
    layout->addWidget(part, stretch);
    part->show();
}

}

FormBTTPantallaChallenge::FormBTTPantallaChallenge(const common::Installation& installation, const QString& folder,
    const QString& event, QWidget* opener, const Clock& clock)
    : PublicScreen("FormBTTPantallaChallenge", opener, clock)
    , installation_(installation)
    , displayFolder_(folder)
    , event_(event)
    , lists_{new ScreenList("DataGrid1"), new ScreenList("DataGrid3"), new ScreenList("DataGrid2"),
          new ScreenList("DataGrid4")}
    , leaders_(new ScreenList("List1"))
    , arrived_(new ArrivalPanel("Frame1", text::dosUltimsCorredorsEnArribar, text::temps, text::clasif1402))
    , expected_(new ArrivalPanel("Frame2", text::propersCorredorsAArribar, {}, {}))
    , logo_(new ScreenPicture("Image1", 74))
    , photo_(new ScreenPicture("Image2"))
    , groupBox_(new ChoiceBox("Combo1"))
    , bibBox_(new EntryBox("Text1", EntryKind::digits, 4))
    , pageTime_(named(new QSlider(Qt::Horizontal), "Slider1"))
    , pageBar_(named(new QProgressBar, "ProgressBar1"))
{
    for (QWidget* part : std::initializer_list<QWidget*>{
             lists_[0], lists_[1], lists_[2], lists_[3], leaders_, arrived_, expected_, logo_, photo_}) {
        part->setParent(&stage());
        part->hide();
    }
    setWindowTitle(text::classificacioGeneral);
    addStrip();
    setPageTime(usualPageTime);
    watch(folder, ShownFolder::Kind::display);
}

FormBTTPantallaChallenge::~FormBTTPantallaChallenge() = default;

// ---- The operator's strip

Command FormBTTPantallaChallenge::layoutMenu()
{
    const auto layout = [this](int index) {
        return Command(indexed("Command6", index), text::disposicio.with(index + 1), [this, index] {
            withPhoto_ = false;
            changeSettings([index](ScreenSettings& settings) { settings.layout = index; });
        }).ticked([this, index] {
              return settings_.layout == index;
          }).when([this, index] { return picture_ && isOffered(picture_->race, picture_->lists, index); });
    };
    const auto scheme = [this](int index, const Text& caption, int number) {
        return Command(indexed("Command6", index), caption, [this, number] {
            changeSettings([number](ScreenSettings& settings) { settings.colours = number; });
        }).ticked([this, number] { return settings_.colours == number; });
    };
    const auto rows = [this](int index, const Text& caption, Rows wanted) {
        return Command(indexed("Option1", index), caption, [this, wanted] {
            rows_ = rows_ == wanted ? Rows::inTurn : wanted;
            placeRows();
        }).ticked([this, wanted] { return rows_ == wanted; });
    };
    const auto race = [this](int number, const Text& caption) {
        return Command(indexed("Command9", number - 1), caption, [this, number] {
            chooseRaceOfEvent(number);
        }).ticked([this, number] {
              return picture_ && picture_->race.race == number;
          }).shownWhen([this] { return picture_ && picture_->race.race > 0; });
    };
    return Command::menu("Pantalla", text::pantalla,
        {layout(0), layout(1), layout(2), Command::separator(), scheme(3, text::coloursMaroon, 0),
            scheme(4, text::coloursYellow, 1), scheme(8, text::coloursNavy, 2), Command::separator(),
            rows(0, text::poseLlistaPrimersClassificats, Rows::first),
            rows(1, text::poseLlistaUltimsArribar, Rows::last),
            Command("Check1", text::withLeaders,
                [this] {
                    withLeaders_ = !withLeaders_;
                    layOut();
                })
                .ticked([this] { return withLeaders_; }),
            Command("Command6(9)", text::withPhoto,
                [this] {
                    withPhoto_ = !withPhoto_;
                    layOut();
                })
                .ticked([this] { return withPhoto_; }),
            Command("Command6(5)", text::forSpectators,
                [this] { changeSettings([](ScreenSettings& settings) { settings.isPublic = !settings.isPublic; }); })
                .ticked([this] { return settings_.isPublic == 1; }),
            Command::separator(), race(1, text::marathonRace), race(2, text::rallyRace),
            Command("Command15(1)", text::seleccionaQuinaCursaVolsConectarTe, [this] { chooseFolder(); }),
            Command("Command8", text::chooseLogo, [this] { chooseLogo(); })});
}

Command FormBTTPantallaChallenge::printMenu()
{
    const auto entry = [this](int index, ListId id) {
        return Command(indexed("Command7", index), {}, [this, id] {
            print(id);
        }).captioned([this, id] {
              return headingOf(id);
          }).when([this, id] { return picture_ && !ridersOf(id).empty(); });
    };
    return Command::menu("Imprimir", text::imprimir,
        {entry(0, ListId::race), entry(1, ListId::groupRace), entry(2, ListId::general),
            entry(3, ListId::groupGeneral)});
}

void FormBTTPantallaChallenge::addStrip()
{
    strip()->addWidget(commands().button(layoutMenu()));
    strip()->addWidget(commands().button(printMenu()));
    groupBox_->setFixedWidth(150);
    groupBox_->setText(text::seleccioCategories);
    on(groupBox_, &ChoiceBox::activated, this, [this](int chosen) {
        showGroup(chosen);
        restartPage();
    });
    strip()->addWidget(groupBox_);
    bibBox_->setLimits(0, 9999);
    bibBox_->setFixedWidth(56);
    bibBox_->setPlaceholderText(text::dorsal.trimmed());
    on(bibBox_, &EntryBox::entered, this, [this] { attempt([this] { buscaDorsal(); }); });
    takesKeysWhenClicked(bibBox_);
    strip()->addWidget(bibBox_);
    strip()->addStretch(1);

    pageBar_->setTextVisible(false);
    pageBar_->setFixedSize(60, 6);
    strip()->addWidget(pageBar_);
    pageTime_->setRange(0, longestPage);
    pageTime_->setValue(int(usualPageTime.count()));
    pageTime_->setFixedWidth(80);
    pageTime_->setFocusPolicy(Qt::NoFocus);
    pageTime_->setToolTip(text::secondsPerPage);
    on(pageTime_, &QSlider::valueChanged, this, [this](int seconds) {
        if (seconds == 0)
            return pageTime_->setValue(1);
        setPageTime(std::chrono::seconds(seconds));
    });
    strip()->addWidget(pageTime_);
    const auto pause = [this](const QString& name, const Text& caption, bool on) {
        return Command(name, caption, [this, on] { pausePages(on); }).shownWhen([this, on] {
            return arePagesPaused() != on;
        });
    };
    strip()->addWidget(commands().button(pause("Command3", text::pausa, true)));
    strip()->addWidget(commands().button(pause("Command4", text::continuar, false)));
    strip()->addWidget(commands().button(Command("Command5", text::actualitzar, [this] { look(true); })));
    strip()->addWidget(commands().button(Command("Command1", text::sortida, [this] { leaveScreen(); })));
    on(logo_, &ScreenPicture::doubleClicked, this, [this] { chooseLogo(); });
}

// ---- News

void FormBTTPantallaChallenge::watch(const QString& folder, ShownFolder::Kind kind)
{
    folder_ = std::make_shared<ShownFolder>(installation_, folder, kind);
    look(true);
}

void FormBTTPantallaChallenge::showEventTitle(const QString& event)
{
    event_ = event;
    look(true);
}

/// Beside the window: the folder may lie on a drive that does not answer. Until it does, the last picture stays.
void FormBTTPantallaChallenge::look(bool anyway)
{
    if (isLooking_ && !anyway)
        return;
    isLooking_ = true;
    looked_ = clock().steady();
    const auto seen = std::make_shared<std::shared_ptr<const Picture>>();
    const auto work = [folder = folder_, anyway, seen] {
        if (auto race = folder->look(anyway)) {
            RankedLists lists = RankedLists::of(*race);
            *seen = std::make_shared<const Picture>(Picture{std::move(*race), std::move(lists)});
        }
    };
    worker_.run(work, [this, folder = folder_, seen](const QString& failure) {
        if (folder != folder_)
            return;
        isLooking_ = false;
        if (std::exchange(trouble_, failure) != failure)
            say(failure.isEmpty() ? QString() : text::raceDoesNotAnswer.with(folder->folder()));
        if (*seen)
            take(*seen);
    });
}

void FormBTTPantallaChallenge::lookNow()
{
    look(true);
    worker_.finish();
}

void FormBTTPantallaChallenge::take(std::shared_ptr<const Picture> picture)
{
    picture_ = std::move(picture);
    const ShownRace& race = picture_->race;
    if (race.isOpening && folder_->kind() == ShownFolder::Kind::display)
        settings_ = race.settings;
    QStringList titles;
    for (const ShownGroup& one : picture_->lists.groups)
        titles.append(one.title);
    groupBox_->setChoices(titles);
    group_ = std::clamp(group_, 0, std::max(0, int(titles.size()) - 1));
    setThousandths(race.at.serie > 0);
    layOut();
    writeLivePage();
    commands().refresh();
}

void FormBTTPantallaChallenge::writeLivePage()
{
    if (!picture_->lists.hasGeneral || !isPublished_ || !isPublished_())
        return;
    printing::LivePage page{.file = printing::LivePage::File::general,
        .title = "General DAREZE",
        .riders = picture_->lists.general,
        .isOfSeries = true};
    worker_.run([folders = installation_.folders(), page] { printing::writeLivePage(folders, page, true); },
        [this](const QString& failure) {
            if (!failure.isEmpty())
                say(failure);
        });
}

// ---- What is shown

void FormBTTPantallaChallenge::layOut()
{
    if (!picture_)
        return;
    const auto& [race, lists] = *picture_;
    Look look = lookOf(race, lists, settings_.layout);
    look.withLeaders = look.withLeaders && withLeaders_ && !lists.leaders.empty();
    if (withPhoto_)
        look = {{{lists.hasGeneral && settings_.showsArrivals == 1 ? ListId::general : ListId::race}}, ColumnSet::half,
            1.2, false, 0};
    else if (settings_.showsArrivals != 1)
        look.arrivals = 0;
    if (isForSpectators() != (settings_.isPublic == 1))
        setForSpectators(settings_.isPublic == 1);
    setRaceClock(settings_.showsArrivals == 1 ? race.clock : std::nullopt);
    setHeadline(headline());
    setWindowTitle(text::classificacioGeneral + " : " + race.record.titolCursa.trimmed());
    const bool hadLogo = !logo_->isEmpty();
    logo_->showFile(picture("cabezales\\logo.jpg"));
    if (look != look_ || contents()->isEmpty() || hadLogo == logo_->isEmpty()) {
        look_ = look;
        arrange();
    }
    fill();
}

void FormBTTPantallaChallenge::arrange()
{
    empty(contents());
    for (const auto& row : look_.rows) {
        auto* side = new QHBoxLayout;
        stage().fit(side, {}, 24);
        for (const ListId id : row) {
            list(id).setTypeSize(look_.typeSize);
            if (look_.withLeaders && id == ListId::groupRace) {
                auto* column = new QVBoxLayout;
                stage().fit(column, {}, 12);
                add(column, &list(id), 1);
                add(column, leaders_);
                side->addLayout(column, 1);
            } else {
                add(side, &list(id), 1);
            }
        }
        if (withPhoto_ && photo_->showFile(picture("foto.jpg")))
            add(side, photo_, 1);
        const bool isBelow = row.size() == 1 && row.front() == ListId::groupRace;
        contents()->addLayout(side, isBelow ? 1 : 2);
    }
    if (look_.arrivals > 0) {
        auto* panels = new QHBoxLayout;
        stage().fit(panels, {}, 24);
        auto* left = new QVBoxLayout;
        left->setSpacing(0);
        add(left, arrived_);
        if (!logo_->isEmpty())
            add(left, logo_);
        left->addStretch(1);
        panels->addLayout(left, 1);
        add(panels, expected_, 1);
        contents()->addLayout(panels);
    } else if (!logo_->isEmpty()) {
        add(contents(), logo_);
    }
}

void FormBTTPantallaChallenge::fill()
{
    const ColourScheme& scheme = schemes[size_t(std::clamp(settings_.colours, 0, int(std::size(schemes)) - 1))];
    list(ListId::race).setColours(scheme.race);
    list(ListId::general).setColours(scheme.general);
    list(ListId::groupRace).setColours(scheme.general);
    list(ListId::groupGeneral).setColours(scheme.race);
    leaders_->setColours(scheme.race);
    for (const auto& row : look_.rows)
        for (const ListId id : row)
            fillList(id);
    const Riders& leaders = picture_->lists.leaders;
    leaders_->setRows(std::min(int(leaders.size()), settings_.showsArrivals == 1 ? 2 : 4));
    leaders_->setHeading(text::lidersDeCadaCategoria);
    leaders_->setTable(tableOfLeaders(leaders));
    fillArrivals();
    placeRows();
}

void FormBTTPantallaChallenge::fillList(ListId id)
{
    const Riders& riders = ridersOf(id);
    ScreenTable table = tableOf(riders, id, look_, picture_->race, settings_.showsArrivals == 1);
    for (size_t row = 0; row < riders.size(); ++row)
        if (found_ > 0 && riders[row].dorsal == found_)
            table.rows[row].mark = ScreenRow::Mark::found;
    list(id).setHeading(headingOf(id), text::classificats.trimmed() + ": " + QString::number(riders.size()));
    list(id).setTable(std::move(table));
}

void FormBTTPantallaChallenge::placeRows()
{
    for (const ListId id : {ListId::race, ListId::general}) {
        if (rows_ == Rows::last)
            list(id).showEnd();
        else if (rows_ == Rows::first)
            list(id).showPage(0);
    }
}

void FormBTTPantallaChallenge::fillArrivals()
{
    std::vector<ArrivalPanel::Row> rows;
    for (const ArrivedRider& rider : arrivedRiders(picture_->race, picture_->lists)) {
        if (int(rows.size()) == look_.arrivals)
            break;
        rows.push_back({rider.dorsal > 0 ? QString::number(rider.dorsal) : QString(), rider.name, rider.time,
            rider.fraction.left(picture_->race.at.serie > 0 ? 3 : 2),
            rider.place > 0 ? QString::number(rider.place) : QString()});
    }
    arrived_->setRows(rows);
    fillRunningTimes();
}

void FormBTTPantallaChallenge::fillRunningTimes()
{
    using State = ArrivalPanel::Row::State;
    const int digits = picture_->race.at.serie > 0 ? 3 : 2;
    std::vector<ArrivalPanel::Row> rows;
    for (const ExpectedRider& rider : expectedRiders(picture_->race, picture_->lists, raceTime())) {
        if (int(rows.size()) == look_.arrivals)
            break;
        ArrivalPanel::Row row{rider.dorsal > 0 ? QString::number(rider.dorsal) : QString(), rider.name, {}, {},
            rider.place > 0 ? QString::number(rider.place) : QString(), rider.isLate ? State::late : State::onTheRoad};
        if (rider.running) {
            row.time = rider.running->text();
            row.fraction = rider.running->textWithThousandths().right(3).left(digits);
        }
        rows.push_back(row);
    }
    if (const Riders& race = picture_->lists.race; !race.empty())
        rows.push_back({"1º", shownName(race.front()), race.front().tempsTotal, {}, {}, State::leader});
    expected_->setRows(rows);
}

const ShownGroup* FormBTTPantallaChallenge::group() const
{
    return picture_ && group_ < int(picture_->lists.groups.size()) ? &picture_->lists.groups[size_t(group_)] : nullptr;
}

const Riders& FormBTTPantallaChallenge::ridersOf(ListId id) const
{
    static const Riders nobody;
    const ShownGroup* shown = group();
    switch (id) {
    case ListId::race:
        return picture_->lists.race;
    case ListId::general:
        return picture_->lists.general;
    case ListId::groupRace:
        return shown ? shown->race : nobody;
    case ListId::groupGeneral:
        return shown ? shown->general : nobody;
    }
    return nobody;
}

QString FormBTTPantallaChallenge::headingOf(ListId id) const
{
    const QString title = group() ? group()->title : QString();
    switch (id) {
    case ListId::race:
        if (picture_ && picture_->race.isTrack() && !event_.isEmpty())
            return event_;
        return picture_ && picture_->race.at.serie == 2 ? text::classificacioSegonaSerie : text::classificacioCursa2170;
    case ListId::general:
        return text::classificacioGeneral2171;
    case ListId::groupRace:
        return title;
    case ListId::groupGeneral:
        return text::classificacioGeneral2171 + " · " + title;
    }
    return {};
}

/// The race, and which part of it is shown.
QString FormBTTPantallaChallenge::headline() const
{
    const ShownRace& race = picture_->race;
    QStringList parts = {race.record.titolCursa.trimmed()};
    if (race.race > 0)
        parts.append((race.race == 1 ? text::marathonRace : text::rallyRace).trimmed());
    if (race.at.serie > 0)
        parts.append(QString::number(race.at.serie) + text::serie2289);
    if (race.at.point > 0)
        parts.append(QString::number(race.at.point) + "º " + text::pasIntermig2172);
    parts.removeAll(QString());
    return parts.join(" · ");
}

QString FormBTTPantallaChallenge::picture(const QString& name) const
{
    return joined(installation_.folders().dades, name);
}

// ---- Time

void FormBTTPantallaChallenge::tick()
{
    PublicScreen::tick();
    if (!arePagesPaused() && clock().steady() - looked_ >= lookInterval)
        look();
    if (picture_ && settings_.showsArrivals == 1 && raceTime())
        fillRunningTimes();
    if (pageBar_->isVisible()) {
        pageBar_->setMaximum(pageTime_->value());
        pageBar_->setValue(std::min(int(pageAge() / 1s), pageBar_->maximum()));
    }
}

/// The lists go through their own pages; a group that has shown all of its makes way for the next one.
void FormBTTPantallaChallenge::turnPage()
{
    if (!picture_ || QApplication::activeModalWidget())
        return;
    if (rows_ == Rows::inTurn)
        for (const ListId id : {ListId::race, ListId::general})
            list(id).turnPage();
    leaders_->turnPage();

    const auto hasMore = [this](ListId id) { return list(id).isVisible() && list(id).page() + 1 < list(id).pages(); };
    if (hasMore(ListId::groupRace) || hasMore(ListId::groupGeneral)) {
        for (const ListId id : {ListId::groupRace, ListId::groupGeneral})
            if (hasMore(id))
                list(id).turnPage();
    } else if (const int count = int(picture_->lists.groups.size()); count > 1) {
        found_ = 0;
        showGroup((group_ + 1) % count);
    }
}

void FormBTTPantallaChallenge::showGroup(int group)
{
    if (!picture_)
        return;
    group_ = group;
    for (const ListId id : {ListId::groupRace, ListId::groupGeneral}) {
        fillList(id);
        list(id).showPage(0);
    }
    groupBox_->setText(this->group() ? this->group()->title : QString());
}

// ---- The operator's commands

void FormBTTPantallaChallenge::changeSettings(const std::function<void(ScreenSettings&)>& change)
{
    change(settings_);
    layOut();
    if (picture_ && folder_->kind() == ShownFolder::Kind::display)
        settings_.write(displayFolder_, picture_->race.at.point);
}

void FormBTTPantallaChallenge::chooseRaceOfEvent(int race)
{
    chooseRace(installation_.folders(), race);
    look(true);
}

void FormBTTPantallaChallenge::chooseFolder()
{
    const auto folder = askForFile(this,
        {.text = text::seleccionaQuinaCursaVolsConectarTe,
            .folder = installation_.folders().programa,
            .isFolder = true});
    if (folder)
        watch(*folder, ShownFolder::Kind::race);
}

void FormBTTPantallaChallenge::chooseLogo()
{
    const QString logo = picture("cabezales\\logo.jpg");
    const auto chosen
        = askForFile(this, {.text = text::chooseLogo, .folder = folderOf(logo), .filter = "JPG (*.jpg *.JPG *.jpeg)"});
    if (!chosen)
        return;
    if (QPixmap(*chosen).isNull())
        throw Failure(text::raceCannotBeRead.with(*chosen, QString()));
    copyFile(*chosen, logo);
    layOut();
}

/// Shows the rider in every list that has him; the pages go on from his group.
void FormBTTPantallaChallenge::buscaDorsal()
{
    const int bib = bibBox_->text().toInt();
    bibBox_->clear();
    leave();
    if (bib == 0 || !picture_)
        return;
    const auto rowOf = [bib](const Riders& riders) {
        const auto found
            = std::find_if(riders.begin(), riders.end(), [bib](const auto& rider) { return rider.dorsal == bib; });
        return found == riders.end() ? -1 : int(found - riders.begin());
    };
    const Riders& race = picture_->lists.race;
    const auto& groups = picture_->lists.groups;
    const int inRace = rowOf(race);
    found_ = bib;
    restartPage();
    for (int number = 0; number < int(groups.size()); ++number)
        if (const auto& one = groups[size_t(number)];
            rowOf(one.race) >= 0 || (inRace >= 0 && one.categories.contains(race[size_t(inRace)].categoria))) {
            showGroup(number);
            break;
        }
    fill();
    bool isThere = false;
    for (const ListId id : {ListId::race, ListId::general, ListId::groupRace, ListId::groupGeneral})
        if (const int row = rowOf(ridersOf(id)); row >= 0) {
            list(id).showRow(row);
            isThere = true;
        }
    if (!isThere)
        say(text::dorsalNotClassified.with(bib), bibBox_);
}

void FormBTTPantallaChallenge::print(ListId id)
{
    const bool isGeneral = id == ListId::general || id == ListId::groupGeneral;
    const ShownGroup* shown = id == ListId::groupRace || id == ListId::groupGeneral ? group() : nullptr;
    printing::sendListing(this, printing::Output::print,
        provisionalReport(installation_, folder_->folder(), picture_->race, ridersOf(id),
            shown ? shown->title : QString(), isGeneral));
}

void FormBTTPantallaChallenge::leaveScreen()
{
    if (confirms(this, text::volSortirRealmenteAquestaPantalla, text::opcioDeSortida))
        close();
}

}
