#include "platform/ui/windows/window.h"

#include "platform/failure.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/windows/band.h"
#include "platform/ui/windows/close_key.h"
#include "platform/ui/windows/dialog_keys.h"
#include "platform/ui/windows/placement.h"
#include "platform/ui/windows/window_height.h"

#include <QApplication>
#include <QCloseEvent>
#include <QGridLayout>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QProgressDialog>
#include <QStatusBar>
#include <QStyle>
#include <QTimer>
#include <utility>

namespace platform {

namespace {

void focusMainButton(const QLayout& buttons)
{
    for (int place = 0; place < buttons.count(); ++place)
        if (QWidget* button = buttons.itemAt(place)->widget(); button && button->property("role") == "main")
            button->setFocus(Qt::TabFocusReason);
}

constexpr int edge = 16;
constexpr int near = 8;

/// Some desktops activate the locked opener of a dialog at a click into it, and every key would be lost there.
void keepKeysFromOpener(QWidget& dialog)
{
    const auto takeBack = [&dialog] {
        QWidget* front = QApplication::activeModalWidget();
        if (front && dialog.isVisible() && dialog.parentWidget()->window() == QApplication::activeWindow())
            front->activateWindow();
    };
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, &dialog, takeBack, Qt::QueuedConnection);
}

void setWindowKind(QWidget& window, Qt::WindowFlags flags)
{
    // New flags make Qt forget which control is to have the focus.
    QWidget* focus = window.focusWidget();
    window.setWindowFlags(flags);
    if (focus)
        focus->setFocus();
}

/// The outcome stays green beside what is wrong, and takes no line of its own.
QString outcomeBefore(const QString& outcome, const QStringList& wrong)
{
    return QString("<div style='white-space:pre-wrap'>"
                   "<span style='color:#1B5E20; background-color:#E8F5E9'> %1 </span>  %2</div>")
        .arg(outcome.toHtmlEscaped(), wrong.join(u'\n').toHtmlEscaped());
}

/// What the operator is told of the failure; nothing when there was none.
std::optional<QString> failureOf(const std::function<void()>& work)
{
    try {
        work();
        return {};
    } catch (const Failure& failure) {
        return failure.message();
    } catch (const std::exception& failure) {
        return QString::fromUtf8(failure.what());
    }
}

}

void setState(QWidget* control, const char* state, bool on)
{
    if (control->property(state).toBool() == on)
        return;
    control->setProperty(state, on);
    control->style()->unpolish(control);
    control->style()->polish(control);
}

/// Set while a window is being taken apart: its children still live, its own members do not.
constexpr auto gone = "gone";

bool guarded(QWidget* window, const std::function<void()>& work)
{
    if (window && window->property(gone).toBool())
        return true;
    const QPointer<QWidget> alive(window);
    const auto failure = failureOf(work);
    if (failure)
        tell(alive ? alive->window() : nullptr, *failure);
    return !failure;
}

void makeEquallyWide(QWidget* one, QWidget* other)
{
    constexpr int least = 104;
    const int width = std::max({one->sizeHint().width(), other->sizeHint().width(), least});
    one->setMinimumWidth(width);
    other->setMinimumWidth(width);
}

Window::Window(const QString& name, QWidget* opener)
    : QMainWindow(opener, Qt::Window)
    , band_(new Band)
    , message_(as("message", named(new QLabel, "message")))
    , untilAnswered_(new QTimer(this))
{
    untilAnswered_->setSingleShot(true);
    on(untilAnswered_, &QTimer::timeout, this, [this] { renewMessage(); });
    setObjectName(name);
    setAttribute(Qt::WA_DeleteOnClose);
    setContextMenuPolicy(Qt::NoContextMenu);

    auto* content = new QWidget;
    auto* contentLayout = new QVBoxLayout(content);
    contentLayout->setContentsMargins(edge, near, edge, edge);
    contentLayout->setSpacing(near);
    body_ = new QVBoxLayout;
    body_->setSpacing(near);
    auto* footer = new QHBoxLayout;
    for (QHBoxLayout** part : {&footerLeft_, &footerRight_, &buttons_}) {
        footer->addLayout(*part = new QHBoxLayout);
        (*part)->setSpacing(near);
    }
    footer->insertStretch(1, 1);
    footer->setSpacing(edge);
    contentLayout->addLayout(body_, 1);
    contentLayout->addWidget(message_);
    contentLayout->addLayout(footer);
    message_->setWordWrap(true);
    message_->hide();

    auto* whole = new QWidget;
    auto* layout = new QVBoxLayout(whole);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(band_);
    layout->addWidget(content, 1);
    setCentralWidget(whole);
    keepRoomForLines(*whole);
    giveHeightBack(*this);
}

Window::~Window()
{
    setProperty(gone, true);
}

void Window::open(Window* window)
{
    if (window->parentWidget()) {
        setWindowKind(*window, Qt::Dialog);
        window->setWindowModality(Qt::WindowModal);
        keepKeysFromOpener(*window);
        takeKeysFromTheStart(*window);
        if (const QHBoxLayout* row = window->buttons_; row->count() == 2)
            makeEquallyWide(row->itemAt(0)->widget(), row->itemAt(1)->widget());
        if (!window->testAttribute(Qt::WA_Moved))
            centreOverOpener(*window);
        keepOnScreen(*window);
    }
    window->show();
    window->raise();
    window->activateWindow();
}

void Window::openInPlace(Window* window)
{
    const QWidget* opener = window->parentWidget()->window();
    window->setGeometry(opener->geometry());
    window->setWindowState(opener->windowState());
    window->show();
    window->raise();
    window->activateWindow();
}

void Window::openBeside(QWidget* window, Beside kind)
{
    const Qt::WindowFlags keyless = Qt::WindowDoesNotAcceptFocus; // a panel of nothing but buttons asks for it itself
    setWindowKind(*window, kind == Beside::panel ? Qt::Tool | (window->windowFlags() & keyless) : Qt::Window | keyless);
    window->setAttribute(Qt::WA_ShowWithoutActivating);
    if (!window->testAttribute(Qt::WA_Moved))
        placeBesideOpener(*window);
    QWidget* active = QApplication::activeWindow();
    window->show();
    if (window->windowFlags() & keyless && window->parentWidget())
        CloseKey::reaches(*window);
    returnFocusTo(active); // some desktops activate every new window, whatever it asks for
}

void Window::setTitle(const QString& title, const QString& detail)
{
    setWindowTitle(detail.isEmpty() ? title.trimmed() : detail.trimmed() + " - " + title.trimmed());
    band_->setTitle(title, detail);
}

QString Window::title() const
{
    return band_->title();
}

void Window::setBandPicture(const QPixmap& picture)
{
    band_->setPicture(picture);
}

void Window::setBandNote(const QString& note)
{
    band_->setNote(note);
}

void Window::addToBand(QWidget* control)
{
    band_->add(control);
}

QGridLayout* Window::sheet(QBoxLayout* into, const QString& title, int stretch)
{
    auto* box = new QGroupBox(title.trimmed());
    auto* grid = new QGridLayout(box);
    grid->setContentsMargins(12, 12, 12, 12);
    grid->setSpacing(near);
    into->addWidget(box, stretch);
    return grid;
}

QPushButton* Window::addButton(const Command& command, Role role)
{
    return place(commands_.button(command), role);
}

QPushButton* Window::addButton(const QString& name, const QString& caption, Role role, std::function<void()> handler)
{
    auto* button = named(new Button(caption), name);
    on(button, &QPushButton::clicked, this, std::move(handler));
    return place(button, role);
}

QPushButton* Window::place(QPushButton* button, Role role)
{
    if (role == Role::danger)
        footerLeft_->insertWidget(0, as("danger", button));
    else if (role == Role::aside)
        footerLeft_->addWidget(button);
    else
        buttons_->addWidget(role == Role::main ? as("main", button) : button);
    return button;
}

void Window::addToFooter(QWidget* control, Qt::Alignment side)
{
    (side & Qt::AlignRight ? footerRight_ : footerLeft_)->addWidget(control);
}

void Window::setStatus(const QStringList& parts, int widePart)
{
    for (int part = int(status_.size()); part < parts.size(); ++part) {
        status_.push_back(named(new QLabel, "StatusBar1", part + 1));
        status_.back()->setContentsMargins(10, 2, 10, 2);
        statusBar()->addWidget(status_.back(), part == widePart ? 1 : 0);
    }
    for (qsizetype part = 0; QLabel * label : status_)
        label->setText(parts.value(part++).trimmed());
}

void Window::say(const QString& problem, QWidget* box)
{
    passing_ = problem.trimmed();
    isOutcome_ = false;
    renewMessage();
    mark(said().isEmpty() ? nullptr : box);
}

void Window::remarkOn(QWidget* box, const QString& remark)
{
    say(remark, box);
    isAccepted_ = true;
}

void Window::mark(QWidget* box)
{
    isAccepted_ = false;
    if (wrong_)
        setState(wrong_, "wrong", false);
    wrong_ = box;
    if (wrong_)
        setState(wrong_, "wrong", true);
}

void Window::report(const QString& outcome, QStringList remarks)
{
    remarks.removeAll({});
    say((QStringList{outcome} + remarks).join(u'\n'));
    isOutcome_ = remarks.isEmpty();
    renewMessage();
}

void Window::keepSaying(std::function<QString()> problem)
{
    lasting_.push_back(std::move(problem));
    renewMessage();
}

void Window::renewMessage()
{
    QStringList lasting;
    QStringList failures;
    for (const auto& problem : lasting_) {
        // Whoever asks an unplugged drive fails. A box that said so would move the focus, and so be asked again.
        QString told;
        if (const auto failure = failureOf([&] { told = problem(); })) {
            failures += failure->split(u'\n', Qt::SkipEmptyParts);
            untilAnswered_->start(std::chrono::seconds(1));
        }
        lasting += told.split(u'\n', Qt::SkipEmptyParts);
    }
    // A failure may name what lasts: that is not said twice, and no longer than it does.
    QStringList lines = passing_.split(u'\n');
    lines.removeIf([&](const QString& line) { return lasting.contains(line); });
    passing_ = lines.join(u'\n');
    // What a command has failed by is not said twice either, but until somebody goes on.
    failures.removeIf([&](const QString& line) { return lines.contains(line); });
    lasting += failures;
    said_ = (passing_ + u'\n' + lasting.join(u'\n')).trimmed();
    const bool isDone = isOutcome_ && !passing_.isEmpty();
    const bool isMixed = isDone && !lasting.isEmpty();
    message_->setTextFormat(isMixed ? Qt::RichText : Qt::PlainText);
    message_->setText(isMixed ? outcomeBefore(passing_, lasting) : said_);
    message_->setVisible(!said_.isEmpty());
    setState(message_, "done", isDone && !isMixed);
}

void Window::takeBack(const QString& problem)
{
    if (passing_ == problem)
        say({});
}

void Window::leave()
{
    if (!wrong_) {
        close();
        return;
    }
    if (auto* box = qobject_cast<QLineEdit*>(wrong_); box && !isAccepted_) {
        box->undo();
        box->selectAll();
    }
    say({});
}

QWidget* Window::takeMessageLine(MessageSize size)
{
    message_->parentWidget()->layout()->removeWidget(message_);
    if (size == MessageSize::asWritten)
        return message_;
    setState(message_, size == MessageSize::large ? "large" : "big", true);
    QSizePolicy policy = message_->sizePolicy();
    policy.setHorizontalPolicy(QSizePolicy::Expanding);
    policy.setRetainSizeWhenHidden(true);
    message_->setSizePolicy(policy);
    message_->ensurePolished();
    message_->setText("\n");
    message_->setMinimumHeight(message_->sizeHint().height());
    message_->clear();
    return message_;
}

bool Window::attempt(const std::function<void()>& work)
{
    const QPointer<Window> alive(this);
    const bool wasVisible = isVisible();
    say({});
    const auto failure = failureOf(work);
    // Nobody reads the line of a window that the work has closed.
    if (failure && (!alive || (wasVisible && !isVisible())))
        tell(alive ? parentWidget() : nullptr, *failure);
    else if (failure)
        say(*failure);
    if (alive) {
        renewMessage();
        commands_.refresh();
    }
    return !failure;
}

QTimer* Window::every(std::chrono::milliseconds interval, std::function<void()> work)
{
    auto* timer = new QTimer(this);
    on(timer, &QTimer::timeout, this, [this, work = std::move(work), last = QString()]() mutable {
        const QString failure = failureOf(work).value_or(QString()).trimmed();
        if (failure != last && (!failure.isEmpty() || passing_ == last))
            say(failure);
        last = failure;
    });
    timer->start(interval);
    return timer;
}

void Window::setVisible(bool visible)
{
    if (visible)
        commands_.refresh();
    QMainWindow::setVisible(visible);
}

void Window::showEvent(QShowEvent* event)
{
    QMainWindow::showEvent(event);
    setAttribute(Qt::WA_KeyboardFocusChange); // else ticks and choices show the focus only after Tab
    // How many lines wrapped words take is only known with the window's width.
    const QWidget* content = centralWidget();
    const int missing = content->layout()->minimumHeightForWidth(content->width()) - content->height();
    if (missing > 0)
        resize(width(), height() + missing);
}

void Window::hideEvent(QHideEvent* event)
{
    QMainWindow::hideEvent(event);
    if (!event->spontaneous() && (isModal() || (windowType() == Qt::Tool && QApplication::activeWindow() == this)))
        returnFocusTo(parentWidget());
}

void Window::closeEvent(QCloseEvent* event)
{
    bool closes = true;
    event->setAccepted(guarded(this, [&] { closes = mayClose(); }) && closes);
    if (!event->isAccepted())
        return;
    dismissQuestions();
    // Some desktops would give the keys to a screen that stays a moment longer, and then no window has them.
    for (QWidget* beside : findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
        if (beside->isWindow() && beside->windowFlags() & Qt::WindowDoesNotAcceptFocus)
            beside->hide();
}

/// A timer or a device may close the window while one of its handlers waits for an answer. That handler
/// gets "cancel", and the window lives until it has returned.
void Window::dismissQuestions()
{
    bool deletesItself = testAttribute(Qt::WA_DeleteOnClose);
    for (QDialog* question : findChildren<QDialog*>()) {
        if (!question->isVisible() || qobject_cast<QProgressDialog*>(question))
            continue;
        // The first is the oldest, whose handler returns last.
        if (std::exchange(deletesItself, false)) {
            setAttribute(Qt::WA_DeleteOnClose, false);
            connect(question, &QObject::destroyed, this, &QObject::deleteLater);
        }
        question->reject();
    }
}

void Window::keyPressEvent(QKeyEvent* event)
{
    const bool enter = isEnter(*event);
    QWidget* focus = focusWidget();
    if (event->key() == Qt::Key_Escape) {
        guarded(this, [this] { leave(); });
    } else if (enter && qobject_cast<QPushButton*>(focus)) {
        static_cast<QPushButton*>(focus)->click();
    } else if (enter && focus) {
        focusNextChild();
        // One Enter too many must not press a button that cancels, stands aside or destroys.
        if (qobject_cast<QPushButton*>(focusWidget())
            && (footerLeft_->indexOf(focusWidget()) >= 0 || buttons_->indexOf(focusWidget()) >= 0))
            focusMainButton(*buttons_);
    } else {
        QMainWindow::keyPressEvent(event);
    }
}

Busy::Busy(QWidget* window)
    : window_(window)
    , focus_(window->focusWidget())
{
    window_->setEnabled(false);
    QApplication::setOverrideCursor(Qt::WaitCursor);
}

Busy::~Busy()
{
    QApplication::restoreOverrideCursor();
    if (window_)
        window_->setEnabled(true);
    if (focus_)
        focus_->setFocus();
}

}
