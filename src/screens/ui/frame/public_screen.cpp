#include "screens/ui/frame/public_screen.h"

#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/windows/placement.h"
#include "screens/ui/frame/screen_label.h"
#include "screens/ui/frame/screen_list.h"
#include "screens/ui/frame/stage.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QWindow>

#include <algorithm>

namespace screens {

using namespace platform;
using namespace std::chrono_literals;

namespace {

constexpr auto stripStays = 4s; ///< after the mouse has moved or a key was pressed
constexpr auto messageStays = 10s;

}

PublicScreen::PublicScreen(const QString& name, QWidget* opener, const Clock& clock)
    : Window(name, opener)
    , clock_(clock)
    , place_(*this)
    , raceClock_({}, clock)
    , stage_(new Stage)
    , headline_(new ScreenLabel("headline", 80))
    , time_(new ScreenLabel("raceTime", 80, Qt::AlignRight))
    , contents_(new QVBoxLayout)
    , stripFrame_(named(new QFrame, "screenStrip"))
    , strip_(new QHBoxLayout)
    , message_(takeMessageLine(MessageSize::large))
    , pageBegan_(clock.steady())
{
    findChild<QWidget*>("band")->hide();
    auto* whole = body()->parentWidget()->layout();
    whole->setContentsMargins(0, 0, 0, 0);
    whole->setSpacing(0);
    body()->setSpacing(0);
    body()->addWidget(stage_, 1);

    auto* column = new QVBoxLayout(stage_);
    auto* head = new QHBoxLayout;
    head->addWidget(headline_, 1);
    head->addWidget(time_);
    stage_->fit(head, {24, 0, 24, 0}, 40);
    stage_->fit(column, {32, 28, 32, 28}, 12);
    stage_->fit(contents_, {}, 12);
    column->addLayout(head);
    column->addLayout(contents_, 1);
    time_->setTight();
    time_->hide();

    // What is wrong is the operator's business, and never moves the stage.
    auto* lines = new QVBoxLayout(stripFrame_);
    lines->setContentsMargins(12, 6, 12, 6);
    QSizePolicy policy = message_->sizePolicy();
    policy.setRetainSizeWhenHidden(false);
    message_->setSizePolicy(policy);
    message_->installEventFilter(this);
    lines->addWidget(message_);
    lines->addLayout(strip_);
    strip_->setSpacing(8);
    placeStrip();
    stripFrame_->installEventFilter(this);
    named(every(100ms, [this] { tick(); }), "screenTimer");
}

void PublicScreen::present(PublicScreen* screen, Size size)
{
    screen->place_.take(size == Size::whole);
    if (size == Size::whole && screen->parentWidget())
        return screen->takeOpenersPlace();
    openBeside(screen, Beside::screen);
    screen->bringToFront();
}

/// Nobody sees what keys would do in a window behind the screen.
void PublicScreen::takeOpenersPlace()
{
    isInOpenersPlace_ = true;
    show();
    QGuiApplication::setQuitOnLastWindowClosed(false); // a closed question would be the last one
    parentWidget()->window()->hide();
    activateWindow();
    (boxes_.empty() ? stage_ : boxes_.front())->setFocus();
}

void PublicScreen::hideEvent(QHideEvent* event)
{
    if (!event->spontaneous() && std::exchange(isInOpenersPlace_, false)) {
        QWidget* opener = parentWidget()->window();
        opener->show();
        opener->activateWindow();
        QGuiApplication::setQuitOnLastWindowClosed(true);
    }
    Window::hideEvent(event);
}

void PublicScreen::bringToFront()
{
    setWindowState(windowState() & ~Qt::WindowMinimized);
    place_.goToSecond();
    raise(); // the opener keeps the keys
}

void PublicScreen::setHeadline(const QString& headline)
{
    setWindowTitle(headline.trimmed());
    headline_->setLine({{headline.trimmed(), 56, colours::night.text, true}});
}

void PublicScreen::setRaceClock(const std::optional<common::ClockStart>& start)
{
    if (start == raceClock_.started())
        return;
    start ? raceClock_.start(*start) : raceClock_.stop();
    time_->setVisible(start.has_value());
    tick();
}

void PublicScreen::setForSpectators(bool on)
{
    isForSpectators_ = on;
    placeStrip();
}

void PublicScreen::takesKeysWhenClicked(QWidget* box)
{
    boxes_.push_back(box);
    box->installEventFilter(this);
}

void PublicScreen::acceptKeys(bool on)
{
    if (QWindow* window = windowHandle())
        window->setFlag(Qt::WindowDoesNotAcceptFocus, !on);
}

void PublicScreen::leave()
{
    if (isInOpenersPlace_)
        return;
    acceptKeys(false);
    returnFocusTo(this);
}

/// Enter in a box leads nowhere: the next button might end the screen.
void PublicScreen::keyPressEvent(QKeyEvent* event)
{
    if (!platform::isEnter(*event) || std::ranges::find(boxes_, focusWidget()) == boxes_.end())
        Window::keyPressEvent(event);
}

void PublicScreen::changeEvent(QEvent* event)
{
    Window::changeEvent(event);
    if (event->type() == QEvent::ActivationChange && !isActiveWindow() && !isInOpenersPlace_)
        acceptKeys(false);
}

/// Below the stage, or over its foot while spectators look at it.
void PublicScreen::placeStrip()
{
    if (isForSpectators_) {
        QWidget* whole = body()->parentWidget();
        body()->removeWidget(stripFrame_);
        stripFrame_->setParent(whole);
        stripFrame_->setVisible(clock_.steady() < stripHides_ && strip_->count() > 0);
        // No layout holds the strip now, but it still needs its room.
        stage_->setMinimumWidth(std::max(stage_->minimumWidth(), stripFrame_->minimumSizeHint().width()));
        const int height = std::max(stripFrame_->heightForWidth(width()), stripFrame_->minimumSizeHint().height());
        const bool hasFreeFoot = keptFree_ && keptFree_->isVisible();
        const int foot = hasFreeFoot ? keptFree_->mapTo(whole, QPoint()).y() : whole->height();
        stripFrame_->setGeometry(0, foot - height, width(), height);
        stripFrame_->raise();
    } else {
        body()->addWidget(stripFrame_);
        stripFrame_->setVisible(strip_->count() > 0);
    }
}

void PublicScreen::showStripFor(std::chrono::milliseconds time)
{
    stripHides_ = std::max(stripHides_, clock_.steady() + time);
    if (isForSpectators_ && !stripFrame_->isVisible())
        placeStrip();
}

void PublicScreen::showEvent(QShowEvent* event)
{
    placeStrip();
    Window::showEvent(event);
    windowHandle()->installEventFilter(this);
}

void PublicScreen::resizeEvent(QResizeEvent* event)
{
    Window::resizeEvent(event);
    if (isVisible() && event->oldSize().width() < minimumWidth())
        place_.makeRoomOnce();
    if (isForSpectators_)
        placeStrip();
}

bool PublicScreen::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::MouseButtonPress && std::ranges::find(boxes_, watched) != boxes_.end()) {
        acceptKeys(true);
        activateWindow();
    }
    if (event->type() == QEvent::MouseButtonPress && watched == windowHandle() && isActiveWindow()) {
        const QPoint place = static_cast<QMouseEvent*>(event)->position().toPoint();
        if (std::ranges::find(boxes_, childAt(place)) == boxes_.end())
            leave();
    }
    const bool isMouseOver = event->type() == QEvent::MouseMove && watched == windowHandle(); // also over the lists
    if (isMouseOver || event->type() == QEvent::KeyPress)
        showStripFor(stripStays);
    if (watched == message_ && event->type() == QEvent::ShowToParent)
        showStripFor(messageStays);
    if (isForSpectators_ && watched == stripFrame_ && event->type() == QEvent::LayoutRequest)
        placeStrip();
    return Window::eventFilter(watched, event);
}

void PublicScreen::setPageTime(std::chrono::seconds time)
{
    pageTime_ = time;
}

void PublicScreen::pausePages(bool on)
{
    arePagesPaused_ = on;
    restartPage();
}

/// From a list or menu of the strip.
bool PublicScreen::isOperatorChoosing() const
{
    const QWidget* open = QApplication::activePopupWidget();
    while (open && open != this)
        open = open->parentWidget();
    return open;
}

void PublicScreen::tick()
{
    if (isVisible())
        place_.followMonitors();
    if (isOperatorChoosing()) {
        showStripFor(stripStays);
        restartPage();
    }
    const QWindow* window = windowHandle();
    if (window && !isInOpenersPlace_ && !(window->flags() & Qt::WindowDoesNotAcceptFocus)) // it shows where keys go
        showStripFor(stripStays);
    if (const auto time = raceTime())
        time_->setLine({{time->text(), 88, colours::night.text, true},
            {'.' + time->textWithThousandths().right(3).left(withThousandths_ ? 3 : 2), 50, colours::night.quiet}});
    if (pageTime_ > 0s && !arePagesPaused_ && pageAge() >= pageTime_) {
        restartPage();
        turnPage();
    }
    if (isForSpectators_ && stripFrame_->isVisible() && clock_.steady() >= stripHides_) {
        say({});
        placeStrip();
    }
}

void PublicScreen::turnPage()
{
    for (ScreenList* list : stage_->findChildren<ScreenList*>())
        list->turnPage();
}

}
