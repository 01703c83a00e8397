#include "platform/ui/window.h"

#include "platform/failure.h"

#include <QApplication>
#include <QCloseEvent>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QScreen>
#include <QStyle>

namespace platform {

namespace {

constexpr int edge = 16;
constexpr int near = 8;

QLabel* bandLabel(const char* name, const char* role)
{
    return as(role, named(new QLabel, name));
}

/// Keeps a window high enough for texts that take several lines at its width, which a main
/// window does not see to.
class RoomForLines : public QObject {
public:
    explicit RoomForLines(QWidget* content)
        : QObject(content)
        , content_(content)
    {
        content->installEventFilter(this);
    }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::LayoutRequest || event->type() == QEvent::Resize) {
            const QLayout* layout = content_->layout();
            content_->setMinimumHeight(
                layout->hasHeightForWidth() ? layout->totalMinimumHeightForWidth(content_->width()) : 0);
        }
        return false;
    }

private:
    QWidget* content_;
};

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
    QString failure;
    try {
        work();
        return true;
    } catch (const Failure& fault) {
        failure = fault.message();
    } catch (const std::exception& fault) {
        failure = QString::fromUtf8(fault.what());
    }
    tell(alive ? alive->window() : nullptr, failure);
    return false;
}

Window::Window(const QString& name, QWidget* opener)
    : QMainWindow(opener, Qt::Window)
    , picture_(bandLabel("bandPicture", "picture"))
    , title_(bandLabel("bandTitle", "title"))
    , detail_(bandLabel("bandDetail", "detail"))
    , note_(bandLabel("bandNote", "detail"))
    , message_(bandLabel("message", "message"))
{
    setObjectName(name);
    setAttribute(Qt::WA_DeleteOnClose);
    setContextMenuPolicy(Qt::NoContextMenu);

    auto* band = named(new QFrame, "band");
    auto* words = new QVBoxLayout;
    words->setSpacing(2);
    words->addWidget(title_);
    words->addWidget(detail_);
    auto* bandLayout = new QHBoxLayout(band);
    bandLayout->setContentsMargins(edge, 10, edge, 10);
    bandLayout->setSpacing(12);
    bandLayout->addWidget(picture_);
    bandLayout->addLayout(words, 1);
    bandLayout->addWidget(note_);
    picture_->hide();
    detail_->hide();

    auto* content = new QWidget;
    auto* contentLayout = new QVBoxLayout(content);
    contentLayout->setContentsMargins(edge, near, edge, edge);
    contentLayout->setSpacing(near);
    body_ = new QVBoxLayout;
    body_->setSpacing(near);
    buttons_ = new QHBoxLayout;
    buttons_->setSpacing(near);
    buttons_->addStretch(1);
    contentLayout->addLayout(body_, 1);
    contentLayout->addWidget(message_);
    contentLayout->addLayout(buttons_);
    message_->setWordWrap(true);
    message_->hide();

    auto* whole = new QWidget;
    auto* layout = new QVBoxLayout(whole);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(band);
    layout->addWidget(content, 1);
    setCentralWidget(whole);
    new RoomForLines(whole);
}

Window::~Window()
{
    setProperty(gone, true);
}

void Window::setTitle(const QString& title, const QString& detail)
{
    setWindowTitle(detail.isEmpty() ? title : detail + " - " + title);
    title_->setText(title);
    detail_->setText(detail);
    detail_->setVisible(!detail.isEmpty());
}

void Window::setBandPicture(const QPixmap& picture)
{
    picture_->setPixmap(picture);
    picture_->setVisible(!picture.isNull());
}

void Window::setBandNote(const QString& note)
{
    note_->setText(note);
}

QGridLayout* Window::sheet(QBoxLayout* into, const QString& title, int stretch)
{
    auto* box = new QGroupBox(title);
    auto* grid = new QGridLayout(box);
    grid->setContentsMargins(12, 12, 12, 12);
    grid->setSpacing(near);
    into->addWidget(box, stretch);
    return grid;
}

QPushButton* Window::addButton(const QString& name, const QString& caption, Role role, std::function<void()> handler)
{
    auto* button = named(new QPushButton(caption.trimmed()), name);
    if (role == Role::main)
        as("main", button);
    // What destroys stands apart, at the other end of the row.
    if (role == Role::danger)
        buttons_->insertWidget(0, as("danger", button));
    else
        buttons_->addWidget(button);
    on(button, &QPushButton::clicked, this, std::move(handler));
    return button;
}

void Window::say(const QString& problem, QWidget* box)
{
    if (wrong_)
        setState(wrong_, "wrong", false);
    wrong_ = problem.isEmpty() ? nullptr : box;
    if (wrong_)
        setState(wrong_, "wrong", true);
    setState(message_, "done", false);
    message_->setText(problem);
    message_->setVisible(!problem.isEmpty());
}

void Window::report(const QString& outcome)
{
    say(outcome);
    setState(message_, "done", true);
}

QString Window::said() const
{
    return message_->text();
}

void Window::open(Window* window)
{
    if (const QWidget* opener = window->parentWidget()) {
        window->setWindowModality(Qt::WindowModal);
        // Desktops put a window wherever there is room; the operator's eyes are on its opener.
        if (!window->testAttribute(Qt::WA_Moved) && window->testAttribute(Qt::WA_Resized)) {
            const QRect screen = opener->screen()->availableGeometry();
            const QPoint corner = opener->window()->frameGeometry().center() - window->rect().center();
            window->move(std::max(corner.x(), screen.left()), std::max(corner.y(), screen.top()));
        }
    }
    window->show();
    window->raise();
    window->activateWindow();
}

void Window::showEvent(QShowEvent* event)
{
    QMainWindow::showEvent(event);
    // How many lines wrapped words take is only known with the window's width.
    const QWidget* content = centralWidget();
    const int missing = content->layout()->minimumHeightForWidth(content->width()) - content->height();
    if (missing > 0)
        resize(width(), height() + missing);
}

void Window::closeEvent(QCloseEvent* event)
{
    bool closes = true;
    if (guarded(this, [&] { closes = mayClose(); }) && closes)
        event->accept();
    else
        event->ignore();
}

void Window::keyPressEvent(QKeyEvent* event)
{
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    QWidget* focus = focusWidget();
    if (event->key() == Qt::Key_Escape) {
        guarded(this, [this] { leave(); });
    } else if (enter && qobject_cast<QPushButton*>(focus)) {
        static_cast<QPushButton*>(focus)->click();
    } else if (enter && focus) {
        focusNextChild();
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
