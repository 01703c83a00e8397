#include "house/every_window.h"
#include "platform/files/paths.h"
#include "platform/ui/windows/application.h"
#include "shell/example_race.h"
#include "shell/race_lists.h"
#include "support/desk/hands.h"
#include "support/drives.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QGroupBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QStyleOptionComboBox>
#include <QToolButton>

namespace house {

namespace {

/// What a small laptop leaves to a window below its title bar.
constexpr QSize smallScreen(1366, 740);

QString wordsOf(const QWidget& control)
{
    const auto* label = qobject_cast<const QLabel*>(&control);
    return label ? label->text() : control.property("text").toString();
}

std::string described(const QWidget& control)
{
    return (control.objectName() + " \"" + wordsOf(control) + '"').toStdString();
}

bool showsWords(const QWidget& control)
{
    return qobject_cast<const QLabel*>(&control) || qobject_cast<const QAbstractButton*>(&control);
}

QSize needed(const QWidget& control)
{
    const auto* label = qobject_cast<const QLabel*>(&control);
    if (label && label->wordWrap())
        return {0, label->heightForWidth(label->width())};
    return wordsOf(control).isEmpty() ? QSize() : control.sizeHint();
}

void expectNothingIsCut(const QWidget& window)
{
    for (const QWidget* control : window.findChildren<QWidget*>()) {
        if (!control->isVisible() || !showsWords(*control))
            continue;
        const QSize wanted = needed(*control);
        EXPECT_TRUE(control->width() >= wanted.width() && control->height() >= wanted.height())
            << described(*control) << " needs " << wanted.width() << " x " << wanted.height() << " and has "
            << control->width() << " x " << control->height();
    }
}

void expectChoicesAreWhole(const QWidget& window)
{
    for (const auto* box : window.findChildren<QComboBox*>()) {
        QStyleOptionComboBox option;
        option.initFrom(box);
        const QRect room
            = box->style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, box);
        EXPECT_TRUE(!box->isVisible() || room.width() >= box->fontMetrics().horizontalAdvance(box->currentText()))
            << box->objectName().toStdString() << " \"" << box->currentText().toStdString()
            << "\" is cut: " << room.width() << " of " << box->fontMetrics().horizontalAdvance(box->currentText());
    }
}

void expectToolbarsHaveRoom(const QWidget& window)
{
    for (const auto* further : window.findChildren<QWidget*>("qt_toolbar_ext_button"))
        EXPECT_FALSE(further->isVisible()) << "buttons of the toolbar are hidden";
}

void expectEveryButtonSaysWhatItDoes(const QWidget& window)
{
    EXPECT_FALSE(window.windowTitle().isEmpty());
    for (const auto* button : window.findChildren<QAbstractButton*>()) {
        const bool shows = !button->text().isEmpty() || !button->icon().isNull() || button->isCheckable();
        EXPECT_TRUE(!button->isVisible() || shows || button->objectName().startsWith("qt_")) << described(*button);
    }
}

/// From a list it may first lead back to the box above it.
void expectEscLeadsOut(QWidget& window, bool out)
{
    test::press(Qt::Key_Escape);
    if (window.isVisible())
        test::press(Qt::Key_Escape);
    EXPECT_EQ(window.isVisible(), !out);
}

/// Right of the other one, or below it.
bool follows(const QRect& next, const QRect& before)
{
    return next.left() > before.right() || next.top() > before.center().y();
}

void expectTabFollowsTheEye(QWidget& window)
{
    // Buttons may come behind the boxes that they stand beside.
    std::map<std::pair<const QWidget*, bool>, const QWidget*> lastOfSheet;
    const auto sheetOf = [](const QWidget* control) {
        while (control && !qobject_cast<const QGroupBox*>(control))
            control = control->parentWidget();
        return control;
    };
    for (QWidget* control = window.nextInFocusChain(); control != &window; control = control->nextInFocusChain()) {
        const QWidget* sheet = sheetOf(control);
        if (!sheet || !control->isVisible() || !control->isEnabled() || control->focusProxy()
            || !(control->focusPolicy() & Qt::TabFocus))
            continue;
        const auto place = [&](const QWidget* each) { return QRect(each->mapTo(&window, QPoint()), each->size()); };
        const QWidget*& before = lastOfSheet[{sheet, qobject_cast<const QPushButton*>(control) != nullptr}];
        EXPECT_TRUE(!before || follows(place(control), place(before)))
            << "Tab leads back from " << described(*before) << " to " << described(*control);
        before = control;
    }
}

}

class Windows : public testing::TestWithParam<common::Edition> {
protected:
    void SetUp() override
    {
        test::Drives::clear();
        platform::setLanguage(GetParam().language);
        static_cast<platform::Application*>(qApp)->dress(GetParam().tint);
        installation_.emplace(common::Installation::open(GetParam()));
    }
    void TearDown() override { platform::setLanguage(platform::Language::catalan); }

    /// As a newcomer finds it.
    std::shared_ptr<common::Race> exampleRace() const
    {
        const QString races = shell::Place::of(*installation_, shell::List::curses).folder;
        for (const QString& before : platform::folderNames(races))
            platform::removeFolder(platform::joined(races, before));
        shell::addExampleRace(*installation_);
        return std::make_shared<common::Race>(
            *installation_, platform::joined(races, platform::folderNames(races).value(0)));
    }

    std::optional<common::Installation> installation_;
};

TEST_P(Windows, AreWholeOnASmallScreenAndServeTheKeyboard)
{
    for (const WindowOfTheHouse& each : everyWindow()) {
        SCOPED_TRACE(each.name);
        test::Clerk clerk;
        platform::Window opener("opener");
        test::show(opener);
        each.open({*installation_, exampleRace(), &opener, clerk});
        QWidget& window = test::opened(each.name);
        const QSize least = window.minimumSizeHint();
        EXPECT_TRUE(least.width() <= smallScreen.width() && least.height() <= smallScreen.height())
            << least.width() << " x " << least.height();
        window.resize(window.size().boundedTo(smallScreen));
        QCoreApplication::processEvents();

        EXPECT_TRUE(dynamic_cast<platform::Window&>(window).said().isEmpty());
        expectNothingIsCut(window);
        expectChoicesAreWhole(window);
        expectToolbarsHaveRoom(window);
        expectEveryButtonSaysWhatItDoes(window);
        expectTabFollowsTheEye(window);
        expectEscLeadsOut(window, each.closesWithEsc);
        QApplication::closeAllWindows();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

INSTANTIATE_TEST_SUITE_P(InBothLanguages, Windows, testing::Values(common::tascor, common::brunvel),
    [](const auto& edition) { return edition.param.name.toStdString(); });

}
