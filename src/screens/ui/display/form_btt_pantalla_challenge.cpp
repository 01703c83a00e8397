#include "screens/ui/display/form_btt_pantalla_challenge.h"

#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/entry_box.h"
#include "printing/race/live_page.h"
#include "printing/ui/send_listing.h"
#include "results/texts.h"
#include "screens/display/provisional_report.h"
#include "screens/shown_pictures.h"
#include "screens/texts.h"
#include "screens/ui/frame/screen_picture.h"

#include <QApplication>
#include <QBoxLayout>
#include <QProgressBar>
#include <QSlider>

namespace screens {

using namespace platform;
using namespace std::chrono_literals;

namespace {

constexpr auto lookInterval = 400ms;

}

FormBTTPantallaChallenge::FormBTTPantallaChallenge(const common::Installation& installation, const QString& folder,
    const QString& event, QWidget* opener, const Clock& clock)
    : PublicScreen("FormBTTPantallaChallenge", opener, clock)
    , installation_(installation)
    , displayFolder_(folder)
    , display_(stage(), *contents(), installation.folders())
    , groupBox_(new ChoiceBox("Combo1"))
    , bibBox_(new EntryBox("Text1", EntryKind::digits, 4))
    , pageTime_(named(new QSlider(Qt::Horizontal), "Slider1"))
    , pageBar_(named(new QProgressBar, "ProgressBar1"))
{
    choices_.event = event;
    setWindowTitle(text::classificacioGeneral);
    addStrip();
    watch(folder, ShownFolder::Kind::display);
}

FormBTTPantallaChallenge::~FormBTTPantallaChallenge() = default;

// ---- News

void FormBTTPantallaChallenge::watch(const QString& folder, ShownFolder::Kind kind)
{
    folder_ = std::make_shared<ShownFolder>(installation_, folder, kind);
    look(true);
}

void FormBTTPantallaChallenge::showEventTitle(const QString& event)
{
    choices_.event = event;
    look(true);
}

/// Beside the window: the folder may lie on a drive that does not answer. Until it does, the last picture stays.
void FormBTTPantallaChallenge::look(bool anyway)
{
    if (isLooking_ && !anyway)
        return;
    isLooking_ = true;
    looked_ = clock().steady();
    const auto seen = std::make_shared<std::shared_ptr<const RankedRace>>();
    const auto work = [folder = folder_, anyway, seen] {
        if (auto race = folder->look(anyway)) {
            RankedLists lists = RankedLists::of(*race);
            *seen = std::make_shared<const RankedRace>(RankedRace{std::move(*race), std::move(lists)});
        }
    };
    worker_.run(work, [this, folder = folder_, seen](const QString& failure) {
        if (folder != folder_)
            return;
        isLooking_ = false;
        const QString trouble = failure.isEmpty() ? QString() : text::raceDoesNotAnswer.with(folder->folder());
        if (std::exchange(trouble_, trouble) != trouble)
            say(trouble);
        if (*seen)
            take(*seen);
    });
}

void FormBTTPantallaChallenge::take(std::shared_ptr<const RankedRace> picture)
{
    picture_ = std::move(picture);
    const ShownRace& race = picture_->race;
    const QStringList shown = {folder_->folder(), race.record.camiCursa, race.record.titolCursa, choices_.event,
        QString::number(race.courseOnShow()), QString::number(race.at.serie)};
    if (std::exchange(shown_, shown) != shown) {
        display_.begin();
        takeBackRefusal();
        restartPage();
    }
    if (race.isOpening && folder_->kind() == ShownFolder::Kind::display)
        settings_ = race.settings;
    QStringList titles;
    for (const ShownGroup& one : picture_->lists.groups)
        titles.append(one.title);
    if (std::exchange(groups_, titles) != titles)
        groupBox_->setChoices(titles);
    display();
    writeLivePage();
    commands().refresh();
}

void FormBTTPantallaChallenge::writeLivePage()
{
    if (!picture_->lists.hasGeneral || !isPublished_ || !isPublished_())
        return;
    const int course = picture_->race.courseOnShow();
    printing::LivePage page{.file = printing::LivePage::File::general,
        .title = course > 0 ? "General DAREZE - " + nameOfCourse(course) : QString("General DAREZE"),
        .riders = picture_->lists.races.front().general,
        .isOfSeries = true};
    worker_.run([folders = installation_.folders(), page] { printing::writeLivePage(folders, page, true); },
        [this](const QString& failure) {
            if (!failure.isEmpty())
                say(failure);
        });
}

// ---- What is shown

void FormBTTPantallaChallenge::display()
{
    if (!picture_)
        return;
    const ShownRace& race = picture_->race;
    const bool withArrivals = settings_.showsArrivals;
    if (isForSpectators() != settings_.isPublic)
        setForSpectators(settings_.isPublic);
    setRaceClock(withArrivals ? race.clock : std::nullopt);
    setThousandths(race.at.serie > 0);
    setHeadline(headline());
    setWindowTitle(text::classificacioGeneral + " : " + race.record.titolCursa.trimmed());
    choices_.layout = settings_.layout;
    choices_.colours = settings_.colours;
    choices_.withArrivals = withArrivals;
    display_.show(picture_, choices_);
    display_.showRunningTimes(raceTime());
    const bool hasOnlyBestRuns = race.at.serie == 2;
    groupBox_->setVisible(display_.shows(ListId::groupRace) && !hasOnlyBestRuns);
    nameGroup();
}

/// The race, and which part of it is shown.
QString FormBTTPantallaChallenge::headline() const
{
    const ShownRace& race = picture_->race;
    if (race.record.titolCursa.trimmed().isEmpty() && race.riders.empty())
        return text::raceIsAwaited.with(text::activarPantalla);
    QStringList parts = {race.record.titolCursa.trimmed()};
    if (race.race > 0)
        parts.append(nameOfCourse(race.race));
    if (race.at.serie > 0)
        parts.append(QString::number(race.at.serie) + text::serie2289);
    if (race.at.point > 0)
        parts.append(QString::number(race.at.point) + "º " + text::pasIntermig2172);
    parts.removeAll(QString());
    return parts.join(" · ");
}

// ---- Time

void FormBTTPantallaChallenge::tick()
{
    PublicScreen::tick();
    if (!arePagesPaused() && clock().steady() - looked_ >= lookInterval)
        look();
    if (raceTime())
        display_.showRunningTimes(raceTime());
    if (pageBar_->isVisible()) {
        pageBar_->setMaximum(pageTime_->value());
        pageBar_->setValue(std::min(int(pageAge() / 1s), pageBar_->maximum()));
    }
}

void FormBTTPantallaChallenge::turnPage()
{
    // What the operator is about to print stays.
    if (const QWidget* dialog = QApplication::activeModalWidget(); dialog && dialog->parentWidget() == this)
        return;
    display_.turnPage();
    takeBackRefusal();
    nameGroup();
}

void FormBTTPantallaChallenge::nameGroup()
{
    if (const ShownGroup* group = display_.group())
        groupBox_->setText(group->title);
}

// ---- The operator's commands

void FormBTTPantallaChallenge::changeSettings(const std::function<void(ScreenSettings&)>& change)
{
    change(settings_);
    display();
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
    if (!folder)
        return;
    if (realPath(*folder) == realPath(displayFolder_))
        return watch(displayFolder_, ShownFolder::Kind::display);
    if (!exists(joined(*folder, files::raceDatabase)))
        throw Failure(text::noRaceInFolder.with(nameOf(*folder)));
    watch(*folder, ShownFolder::Kind::race);
}

void FormBTTPantallaChallenge::chooseLogo()
{
    const QString logo = pathOf(installation_.folders(), Imatge::logo);
    const auto chosen
        = askForFile(this, {.text = text::chooseLogo, .folder = folderOf(logo), .filter = "JPG (*.jpg *.JPG *.jpeg)"});
    if (!chosen)
        return;
    posaImatge(installation_.folders(), Imatge::logo, *chosen);
    display();
}

/// The pages go on from the rider's group. Until one is found the keys stay here: in the window behind, the next bib
/// would be a finish.
void FormBTTPantallaChallenge::buscaDorsal()
{
    const int bib = bibBox_->text().toInt();
    bibBox_->clear();
    restartPage();
    if (bib > 0 && !display_.find(bib)) {
        isRefused_ = true;
        return say(text::dorsalNotClassified.with(bib), bibBox_);
    }
    nameGroup();
    leave();
}

void FormBTTPantallaChallenge::leave()
{
    bibBox_->clear();
    takeBackRefusal();
    PublicScreen::leave();
}

/// That the race does not answer is still said.
void FormBTTPantallaChallenge::takeBackRefusal()
{
    if (std::exchange(isRefused_, false))
        say(trouble_);
}

void FormBTTPantallaChallenge::print(ListId id)
{
    const bool isGeneral = id == ListId::general || id == ListId::groupGeneral;
    printing::sendListing(this, printing::Output::print,
        provisionalReport(
            installation_, folder_->folder(), picture_->race, display_.ridersOf(id), display_.titleOf(id), isGeneral));
}

void FormBTTPantallaChallenge::leaveScreen()
{
    if (confirms(this, text::volSortirRealmenteAquestaPantalla, text::opcioDeSortida))
        close();
}

}
