// The operator's strip, with its menus.
#include "capture/texts.h"
#include "common/texts.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/entry_box.h"
#include "printing/texts.h"
#include "screens/texts.h"
#include "screens/ui/display/form_btt_pantalla_challenge.h"
#include "screens/ui/frame/screen_picture.h"

#include <QBoxLayout>
#include <QProgressBar>
#include <QSlider>

namespace screens {

using namespace platform;
using namespace std::chrono_literals;

namespace {

constexpr auto usualPageTime = 12s;
constexpr int longestPage = 20; ///< seconds

}

Command FormBTTPantallaChallenge::layoutMenu()
{
    const auto layout = [this](int index) {
        return Command(indexed("Command6", index), text::disposicio.with(index + 1), [this, index] {
            choices_.withPhoto = false;
            changeSettings([index](ScreenSettings& settings) {
                settings.layout = index;
                if (index == 1) // the large one is for spectators
                    settings.isPublic = true;
            });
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
            choices_.rows = choices_.rows == wanted ? Rows::inTurn : wanted;
            display();
        }).ticked([this, wanted] { return choices_.rows == wanted; });
    };
    const auto race = [this](int number, const Text& caption) {
        return Command(indexed("Command9", number - 1), caption, [this, number] {
            chooseRaceOfEvent(number);
        }).ticked([this, number] {
              return picture_ && picture_->race.courseOnShow() == number;
          }).shownWhen([this] { return picture_ && picture_->race.courseOnShow() > 0; });
    };
    return Command::menu("Pantalla", text::pantalla,
        {layout(0), layout(1), layout(2), Command::separator(), scheme(3, text::coloursMaroon, 0),
            scheme(4, text::coloursYellow, 1), scheme(8, text::coloursNavy, 2), Command::separator(),
            rows(0, text::poseLlistaPrimersClassificats, Rows::first),
            rows(1, text::poseLlistaUltimsArribar, Rows::last),
            Command("Check1", text::withLeaders,
                [this] {
                    choices_.withLeaders = !choices_.withLeaders;
                    display();
                })
                .ticked([this] { return choices_.withLeaders; })
                .when([this] {
                    return picture_ && !choices_.withPhoto
                        && lookOf(picture_->race, picture_->lists, settings_.layout).withLeaders;
                }),
            Command("Command6(9)", text::withPhoto,
                [this] {
                    choices_.withPhoto = !choices_.withPhoto;
                    display();
                })
                .ticked([this] { return choices_.withPhoto; }),
            Command("Command6(5)", text::forSpectators,
                [this] { changeSettings([](ScreenSettings& settings) { settings.isPublic = !settings.isPublic; }); })
                .ticked([this] { return settings_.isPublic; }),
            Command::separator(), race(1, text::marathonRace), race(2, text::rallyRace),
            Command("Command15(1)", text::seleccionaQuinaCursaVolsConectarTe, [this] { chooseFolder(); }),
            Command("Command8", text::chooseLogo, [this] { chooseLogo(); })});
}

Command FormBTTPantallaChallenge::printMenu()
{
    const auto entry = [this](int index, ListId id) {
        return Command(indexed("Command7", index), {}, [this, id] { print(id); })
            .captioned([this, id] { return display_.headingOf(id); })
            .when([this, id] { return picture_ && !display_.ridersOf(id).empty(); })
            .shownWhen([this, id] { return display_.shows(id); });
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
        display_.showGroup(chosen);
        takeBackRefusal();
        restartPage();
    });
    strip()->addWidget(groupBox_);
    bibBox_->setLimits(0, 9999);
    bibBox_->setFixedWidth(64);
    bibBox_->setPlaceholderText(text::dorsal.trimmed());
    on(bibBox_, &EntryBox::entered, this, [this] { buscaDorsal(); });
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
    setPageTime(usualPageTime);
    const auto pause = [this](const QString& name, const Text& caption, bool on) {
        return Command(name, caption, [this, on] { pausePages(on); }).shownWhen([this, on] {
            return arePagesPaused() != on;
        });
    };
    strip()->addWidget(commands().button(pause("Command3", text::pausa, true)));
    strip()->addWidget(commands().button(pause("Command4", text::continuar, false)));
    strip()->addWidget(commands().button(Command("Command5", text::actualitzar, [this] { look(true); })));
    strip()->addWidget(commands().button(Command("Command1", text::sortida, [this] { leaveScreen(); })));
    on(&display_.logo(), &ScreenPicture::doubleClicked, this, [this] { chooseLogo(); });
}

}
