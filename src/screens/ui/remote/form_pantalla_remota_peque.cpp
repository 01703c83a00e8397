#include "screens/ui/remote/form_pantalla_remota_peque.h"

#include "screens/shown_pictures.h"
#include "screens/texts.h"
#include "screens/ui/frame/screen_list.h"
#include "screens/ui/frame/screen_picture.h"
#include "screens/ui/frame/stage.h"
#include "screens/ui/remote/form_medidas.h"

#include <QBoxLayout>

namespace screens {

using namespace std::chrono_literals;

namespace {

constexpr double widestNarrowRatio = 0.5;
constexpr auto pageTime = 12s;

QColor between(const QColor& one, const QColor& other, double share)
{
    const auto mixed = [share](int a, int b) { return int(a + (b - a) * share); };
    return {mixed(one.red(), other.red()), mixed(one.green(), other.green()), mixed(one.blue(), other.blue())};
}

Colours coloursOf(const DatPantalla& settings)
{
    const QColor ground = settings.ground(), letters = settings.letters();
    return {ground, between(ground, letters, 0.07), letters, between(letters, ground, 0.3)};
}

QPointer<FormPantallaRemotaPeque>& theScreen()
{
    static QPointer<FormPantallaRemotaPeque> screen;
    return screen;
}

}

FormPantallaRemotaPeque::FormPantallaRemotaPeque(
    const common::Installation& installation, QWidget* opener, const platform::Clock& clock)
    : PublicScreen("FormPantallaRemotaPeque", opener, clock)
    , installation_(installation)
    , sizes_(ScreenSizes::read(installation))
    , riders_(std::make_shared<RemoteList>(sizes_.folder(installation), sizes_.folderInTree(installation)))
    , list_(new ScreenList("MSFlexGrid1"))
    , logo_(new ScreenPicture("Image2", 96))
{
    stage().magnify(sizes_.relacioLletres);
    contents()->addWidget(list_, 1);
    contents()->addWidget(logo_);
    displayLogo();

    strip()->addStretch();
    strip()->addWidget(commands().button({"Command5", text::logo, [this] { chooseLogo(); }}));
    strip()->addWidget(commands().button({"closeScreen", text::closeScreen, [this] { close(); }}));
    setForSpectators(true);
    setPageTime(pageTime);
    display({{}, riders_->table(sizes_.relacioMida > widestNarrowRatio)});
    look();
    every(1s, [this] { look(); });
}

void FormPantallaRemotaPeque::look()
{
    if (std::exchange(isLooking_, true))
        return;
    auto picture = std::make_shared<std::optional<Picture>>();
    const auto read = [riders = riders_, picture, isWide = sizes_.relacioMida > widestNarrowRatio] {
        if (riders->poll())
            *picture = Picture{riders->settings(), riders->table(isWide)};
    };
    worker_.run(read, [this, picture](const QString&) {
        isLooking_ = false;
        if (*picture)
            display(**picture);
    });
}

void FormPantallaRemotaPeque::display(const Picture& picture)
{
    const QString& title = picture.settings.title;
    if (title.isEmpty() && picture.riders.rows.empty())
        setHeadline(text::lapRaceIsAwaited.with(text::presentacioClassificacionsDiaVoltesRavod));
    else
        setHeadline(title.isEmpty() ? QString(text::presentacioClassificacions) : title);
    keepsLastRows_ = picture.settings.modePantalla == DatPantalla::lastRows;
    list_->setColours(coloursOf(picture.settings));
    list_->setTable(picture.riders);
    if (keepsLastRows_)
        list_->showEnd();
}

void FormPantallaRemotaPeque::turnPage()
{
    if (!keepsLastRows_)
        PublicScreen::turnPage();
}

void FormPantallaRemotaPeque::displayLogo()
{
    logo_->setVisible(logo_->showFile(pathOf(installation_.folders(), Imatge::logo)) || !logo_->isEmpty());
}

/// All screens of this computer open with it from then on.
void FormPantallaRemotaPeque::chooseLogo()
{
    const common::Folders& folders = installation_.folders();
    const auto chosen = platform::askForFile(this,
        {.text = text::chooseLogo, .folder = choicesFor(folders, Imatge::logo), .filter = "JPG (*.jpg *.JPG *.jpeg)"});
    if (!chosen)
        return;
    posaImatge(folders, Imatge::logo, *chosen);
    displayLogo();
}

bool bringRemoteScreenToFront()
{
    const bool isOpen = theScreen() && theScreen()->isVisible();
    if (isOpen)
        theScreen()->bringToFront();
    return isOpen;
}

const QWidget& showRemoteScreen(const common::Installation& installation, QWidget* opener, const QSize& room)
{
    if (!bringRemoteScreenToFront()) {
        theScreen() = new FormPantallaRemotaPeque(installation, opener);
        const QSize designed(1024, 768);
        const QSize inside = room - (opener->frameSize() - opener->size());
        if (const auto sizes = ScreenSizes::read(installation); sizes.isChosen) {
            const QSize chosen = designed * sizes.relacioMida;
            const bool hasRoom = chosen.boundedTo(inside) == chosen;
            theScreen()->resize(hasRoom ? chosen : chosen.scaled(inside, Qt::KeepAspectRatio));
        }
        PublicScreen::present(theScreen());
    }
    return *theScreen();
}

void openRemoteScreen(const common::Installation& installation, QWidget* opener)
{
    const auto sized = [&installation, opener] {
        if (theScreen())
            theScreen()->close();
        showRemoteScreen(installation, opener, opener->screen()->availableSize());
    };
    platform::Window::open(new FormMedidas(installation, {opener, sized}, opener));
}

}
