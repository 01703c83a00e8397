#include "mtb/ui/screens/form_btt_pantalla.h"

#include "common/texts.h"
#include "mtb/kind_rules.h"
#include "mtb/texts.h"
#include "mtb/ui/screens/choose_race.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/choice_box.h"
#include "printing/classification/classification_blocks.h"
#include "printing/print_language.h"
#include "printing/texts.h"
#include "printing/ui/send_listing.h"
#include "results/texts.h"
#include "screens/display/looks.h"
#include "screens/texts.h"
#include "screens/ui/frame/screen_list.h"
#include "screens/ui/frame/screen_picture.h"
#include "screens/ui/frame/stage.h"
#include "setup/texts.h"
#include "timetrial/texts.h"
#include "tools/texts.h"

#include <QBoxLayout>
#include <QEvent>

namespace mtb {

using namespace std::chrono_literals;
using platform::Command;
using platform::indexed;
using screens::Colours;
namespace colours = screens::colours;
using screens::Imatge;
using screens::ScreenList;

namespace {

constexpr auto pageTime = 12s;
constexpr int mostLeaders = 5; ///< that are seen at a time
constexpr double largeType = 1.35; ///< of a list that has the whole width
constexpr std::chrono::seconds photoTimes[] = {15s, 30s, 45s, 60s};

/// The entries of "Combo2", which are the same in both languages.
enum Mode { onePanel, twoPanels, blue, maroon, invertColours, onePhoto, photosInTurn };
const QStringList modes
    = {"Pantalla 1", "Pantalla 2", "Color Blau", "Color Grana", "Invertir colors", "Posar Foto", "Llistat Fotos"};

/// Letters and ground change places.
Colours inverted(const Colours& colours)
{
    return {colours::pale.ground, colours::pale.stripe, colours.ground, colours.stripe};
}

}

FormBTTPantalla::FormBTTPantalla(
    const common::Installation& installation, const QString& raceFolder, QWidget* opener, const platform::Clock& clock)
    : PublicScreen("FormBTTPantalla", opener, clock)
    , installation_(installation)
    , cursa_(new ScreenList("DataGrid1"))
    , categoria_(new ScreenList("DataGrid2"))
    , liders_(new ScreenList("List1"))
    , photo_(new screens::ScreenPicture("Image3"))
    , logo_(new screens::ScreenPicture("Image2", 90))
    , categories_(new platform::ChoiceBox("Combo1"))
{
    layOut();
    fillStrip();
    setHeadline(text::conectaPantallaAlgunaCursaVeureResultats);
    setPageTime(pageTime);
    colour();
    const bool isWide = installation.sport() != common::Sport::cycling;
    arrange(isWide ? Arrangement::oneList : Arrangement::twoLists);

    const QString folder = raceFolder.isEmpty() ? llegeixCursaPantalla(installation.folders()) : raceFolder;
    if (!folder.isEmpty())
        connectTo(folder);
    every(500ms, [this] { look(); });
}

void FormBTTPantalla::layOut()
{
    beside_ = new QWidget;
    auto* right = new QVBoxLayout(beside_);
    right->addWidget(categoria_, 1);
    right->addWidget(liders_);
    right->addWidget(photo_, 1);
    auto* lists = new QHBoxLayout;
    lists->addWidget(cursa_, 1);
    lists->addWidget(beside_, 1);
    stage().fit(right, 0, 16);
    stage().fit(lists, 0, 24);
    contents()->addLayout(lists, 1);
    contents()->addWidget(logo_);
    keepFree(logo_);
    for (QWidget* picture : {static_cast<QWidget*>(logo_), static_cast<QWidget*>(photo_)})
        picture->installEventFilter(this);
}

void FormBTTPantalla::fillStrip()
{
    strip()->addWidget(commands().button(races()));
    categories_->setPlaceholderText(text::categories);
    categories_->setMinimumContentsLength(12);
    categories_->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    platform::on(categories_, &QComboBox::activated, this, [this](int entry) {
        show_.chooseCategory(entry);
        restartPage();
        display();
    });
    strip()->addWidget(categories_);

    auto* mode = new platform::ChoiceBox("Combo2", modes);
    mode->setCurrentIndex(blue);
    platform::on(mode, &QComboBox::activated, this, [this](int index) { chooseMode(index); });
    // The strip must fit into a screen beside the console.
    categories_->setMinimumWidth(92);
    mode->setMinimumWidth(112);
    strip()->addWidget(mode);
    strip()->addWidget(commands().button(options()));
    strip()->addStretch(1);
    strip()->addWidget(commands().button(Command("Command3", text::pausa,
        [this] { pausePages(true); }).shownWhen([this] { return !arePagesPaused(); })));
    strip()->addWidget(commands().button(Command("Command4", text::continuar,
        [this] { pausePages(false); }).shownWhen([this] { return arePagesPaused(); })));
    strip()->addWidget(commands().button(Command("Command1", text::sortida, [this] {
        if (platform::confirms(this, text::volSortirRealmenteAquestaPantalla, text::opcioDeSortida))
            close();
    })));
}

/// Whose classification the race's list holds. Which of the entries there are depends on the race.
Command FormBTTPantalla::races()
{
    const auto words = [this](int index) {
        const auto found = std::ranges::find(raceButtons_, index, &RaceButton::index);
        return found == raceButtons_.end() ? QString() : found->caption;
    };
    std::vector<Command> entries;
    for (int index = 0; index <= RaceButton::last; ++index)
        entries.push_back(Command(indexed("Command2", index), text::todos, [this, index] {
            show_.chooseButton(index);
            cursa_->showPage(0);
            display();
        }).captioned([words, index] {
              return words(index);
          }).shownWhen([words, index] {
                return !words(index).isEmpty();
            }).ticked([this, index] { return show_.button() == index; }));
    return Command::menu("cursa", text::todos, std::move(entries)).captioned([this, words] {
        return raceButtons_.empty() ? QString(text::todos) : words(show_.button()).section(u'·', 0, 0);
    });
}

Command FormBTTPantalla::options()
{
    const auto lapped = [this](int index, const QString& caption, bool on) {
        const auto choose = [this, on] {
            show_.showLapped(on);
            display();
        };
        return Command(indexed("Option2", index), caption, choose).ticked([this, on] {
            return show_.showsLapped() == on;
        });
    };
    const auto end = [this](int index, const QString& caption, bool on) {
        const auto choose = [this, on] {
            showsEnd_ = on;
            cursa_->showPage(0);
            display();
        };
        return Command(indexed("Option1", index), caption, choose).ticked([this, on] { return showsEnd_ == on; });
    };
    const auto printing = [this](int index, const ResultsShow::List& list) {
        return Command(indexed("Command7", index), text::imprimir, [this, &list] {
            print(list);
        }).captioned([&list] {
              return text::imprimir.trimmed() + ": " + list.title;
          }).when([this] { return show_.race().has_value(); });
    };
    std::vector<Command> entries = {
        lapped(0, text::noClasVolta, false),
        lapped(1, text::clasVolta, true),
        Command::separator(),
        end(0, text::poseLlistaPrimersClassificats, false),
        end(1, text::poseLlistaUltimsArribar, true),
        Command::separator(),
    };
    for (int index = 0; const auto time : photoTimes)
        entries.push_back(Command(indexed("Option3", index++), QString("%1\"").arg(time.count()), [this, time] {
            showPhotos(time);
        }).ticked([this, time] {
              return photoTime_ == time;
          }).shownWhen([this] { return photoTime_.has_value(); }));
    entries.insert(entries.end(),
        {
            Command("logo", text::chooseScreenLogo, [this] { choosePicture(Imatge::logo); }),
            Command("foto", text::chooseScreenPhoto, [this] { choosePicture(Imatge::foto); }),
            Command::separator(),
            printing(0, show_.cursa()),
            printing(1, show_.categoria()).shownWhen([this] { return arrangement_ == Arrangement::twoLists; }),
            Command::separator(),
            Command("Command15(1)", text::seleccioniAmbQuinaCursaVolConectarse,
                [this] {
                    chooseRace(this, installation_, reader_ ? reader_->folder() : QString(),
                        {this, [this](const QString& folder) {
                             desaCursaPantalla(installation_.folders(), folder);
                             connectTo(folder);
                         }});
                })
                .withTip(text::conectaPantallaAlgunaCursaVeureResultats),
        });
    return Command::menu("opcions", text::opcions, std::move(entries));
}

void FormBTTPantalla::connectTo(const QString& raceFolder)
{
    reader_ = std::make_shared<RaceReader>(installation_, raceFolder);
    reading_ = std::make_unique<platform::Errands>();
    look();
}

/// Until the race answers again the last picture stays.
void FormBTTPantalla::look()
{
    if (!reading_ || !reading_->isIdle() || arePagesPaused())
        return;
    reading_->run([reader = reader_] { return reader->news(); },
        [this](std::optional<ShownLapRace> news) {
            tell({});
            if (news)
                take(std::move(*news));
        },
        [this](const QString& failure) {
            const bool isShown = show_.race() && show_.race()->folder == reader_->folder();
            tell(isShown ? QString(text::raceDoesNotAnswer.with(reader_->folder())) : failure);
        });
}

void FormBTTPantalla::tell(const QString& trouble)
{
    if (std::exchange(trouble_, trouble) != trouble)
        say(trouble);
}

void FormBTTPantalla::take(ShownLapRace race)
{
    const bool isAnother = !show_.race() || show_.race()->folder != race.folder;
    const bool hasOtherCategories = isAnother || show_.race()->categories != race.categories;
    show_.take(std::move(race));
    raceButtons_ = raceButtons(*show_.race());
    if (hasOtherCategories)
        offerCategories();
    if (isAnother) {
        say({});
        setForSpectators(true);
        if (rules::isRelay.holdsFor(show_.race()->kind))
            arrangement_ = Arrangement::oneList;
    }
    arrange(arrangement_);
}

void FormBTTPantalla::offerCategories()
{
    QStringList titles;
    for (const setup::CategoryEntry& entry : show_.race()->categories)
        titles.append(entry.title);
    categories_->setChoices(titles);
}

void FormBTTPantalla::display()
{
    if (!show_.race())
        return;
    const ShownLapRace& race = *show_.race();
    setHeadline(race.record.titolCursa);
    const auto fill = [&](ScreenList* list, const ResultsShow::List& shown, Layout layout) {
        list->setHeading(shown.title, screens::shownCount(shown.riders));
        list->setTable(columnes(race, layout, shown.riders));
    };
    fill(cursa_, show_.cursa(),
        arrangement_ == Arrangement::oneList        ? Layout::cursaSola
            : arrangement_ == Arrangement::twoLists ? Layout::cursa
                                                    : Layout::cursaAmbFoto);
    if (showsEnd_)
        cursa_->showEnd();
    fill(categoria_, show_.categoria(), Layout::categoria);
    categories_->setText(show_.categoria().category);
    liders_->setHeading(text::lidersDeCadaCategoria.trimmed());
    liders_->setTable(columnesLiders(show_.liders()));
    liders_->setRows(std::min(mostLeaders, int(show_.liders().size())));
    liders_->setVisible(arrangement_ == Arrangement::twoLists && !show_.liders().empty());
    commands().refresh(); // they name the lists
}

void FormBTTPantalla::turnPage()
{
    if (!showsEnd_)
        cursa_->turnPage();
    if (arrangement_ != Arrangement::twoLists)
        return;
    liders_->turnPage();
    if (!categoria_->turnPage()) {
        show_.seguentCategoria();
        display();
    }
}

void FormBTTPantalla::tick()
{
    PublicScreen::tick();
    if (photoTime_ && clock().steady() - photoBegan_ >= *photoTime_)
        nextPhoto();
}

void FormBTTPantalla::chooseMode(int mode)
{
    photoTime_.reset();
    switch (mode) {
    case onePanel:
        return arrange(Arrangement::oneList);
    case twoPanels:
        return arrange(Arrangement::twoLists);
    case photosInTurn:
        showPhotos(photoTimes[0]);
        [[fallthrough]];
    case onePhoto:
        photo_->showFile(pathOf(installation_.folders(), Imatge::foto));
        return arrange(Arrangement::photo);
    case invertColours:
        isInverted_ = !isInverted_;
        return colour();
    default:
        isMaroon_ = mode == maroon;
        isInverted_ = false;
        return colour();
    }
}

void FormBTTPantalla::arrange(Arrangement arrangement)
{
    arrangement_ = arrangement;
    cursa_->setTypeSize(arrangement == Arrangement::oneList ? largeType : 1);
    beside_->setVisible(arrangement != Arrangement::oneList);
    categoria_->setVisible(arrangement == Arrangement::twoLists);
    categories_->setVisible(arrangement == Arrangement::twoLists);
    photo_->setVisible(arrangement == Arrangement::photo);
    liders_->hide();
    logo_->setVisible(logo_->showFile(pathOf(installation_.folders(), Imatge::logo)) || !logo_->isEmpty());
    display();
}

/// Inverted, all lists have the colours of the race.
void FormBTTPantalla::colour()
{
    const Colours race = isMaroon_ ? colours::maroon : colours::navy;
    const Colours category = isMaroon_ ? colours::navy : colours::maroon;
    cursa_->setColours(isInverted_ ? inverted(race) : race);
    categoria_->setColours(isInverted_ ? inverted(race) : category);
    liders_->setColours(isInverted_ ? inverted(race) : category);
}

void FormBTTPantalla::showPhotos(std::chrono::seconds interval)
{
    photoTime_ = interval;
    photoBegan_ = clock().steady();
}

/// Without photos the one that is shown stays.
void FormBTTPantalla::nextPhoto()
{
    photoBegan_ = clock().steady();
    const QStringList photos = screens::fotos(installation_.folders());
    if (photos.isEmpty())
        return;
    indexFoto_ = (indexFoto_ + 1) % int(photos.size());
    photo_->showFile(photos[indexFoto_]);
}

bool FormBTTPantalla::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == logo_ && event->type() == QEvent::MouseButtonDblClick)
        attempt([this] { choosePicture(Imatge::logo); });
    else if (watched == photo_ && event->type() == QEvent::MouseButtonRelease)
        attempt([this] { choosePicture(Imatge::foto); });
    return PublicScreen::eventFilter(watched, event);
}

void FormBTTPantalla::choosePicture(Imatge picture)
{
    const common::Folders& folders = installation_.folders();
    const bool isLogo = picture == Imatge::logo;
    const auto file = platform::askForFile(this,
        {.text = isLogo ? text::chooseScreenLogo : text::chooseScreenPhoto,
            .folder = choicesFor(folders, picture),
            .filter = "*.jpg"});
    if (!file)
        return;
    posaImatge(folders, picture, *file);
    (isLogo ? logo_ : photo_)->showFile(pathOf(folders, picture));
    logo_->setVisible(!logo_->isEmpty());
}

void FormBTTPantalla::print(const ResultsShow::List& list)
{
    const ShownLapRace& race = *show_.race();
    const platform::Language language = printing::languageOfSheets(race.record, installation_.folders());
    const bool isRace = list.category.isEmpty();
    const QString name = (isRace ? text::classificacioGeneral : text::classificacio).in(language);
    const QString title
        = (isRace ? race.record.titolCursa.trimmed() + " -" : list.category) + u' ' + text::provisional.in(language);
    const printing::ClassifiedRace printed{
        .record = race.record, .kind = race.kind, .titles = race.titles, .language = language, .folder = race.folder};
    printing::sendListing(this, printing::Output::print,
        {{race.record.titolCursa, race.record.dataCursa, platform::nameOf(race.folder), race.titles, language},
            name + u' ' + title, "Categoria.txt",
            printing::informeCategoria(printed, {.title = title, .riders = list.riders}, {}),
            {.print = {.fontSize = 10, .linesPerPage = 61, .leftMargin = 12}}});
}

void openResultsScreen(const common::Installation& installation, QWidget* opener)
{
    screens::PublicScreen::present(new FormBTTPantalla(installation, {}, opener), screens::PublicScreen::Size::whole);
}

}
