#include "platform/ui/windows/application.h"

#include "platform/machine/errands.h"
#include "platform/text/text.h"
#include "platform/ui/commands/handlers.h"
#include "platform/ui/windows/dialog_keys.h"

#include <QFile>
#include <QIcon>
#include <QKeyEvent>
#include <QLabel>
#include <QLibraryInfo>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QStyleFactory>
#include <QTextEdit>
#include <QThreadPool>
#include <QTranslator>

#include <cstdlib>

#ifdef __GLIBC__
#include <malloc.h>
#endif

void useInstalledData();

namespace platform {

namespace {

/// Lists of thousands of riders come and go with every job. Given back to the system, their memory would come anew page
/// by page, which takes longer than the work on it.
void keepFreedMemory()
{
#ifdef __GLIBC__
    constexpr int mebibyte = 1 << 20;
    mallopt(M_MMAP_THRESHOLD, 32 * mebibyte);
    mallopt(M_TRIM_THRESHOLD, 128 * mebibyte);
#endif
}

/// Qt 6.4 leaves the hint of a box as dark as it is on white when the style sheet turns the box with the focus navy.
void lightenHint(QLineEdit& box)
{
    QPalette colours = box.palette();
    QColor hint = box.hasFocus() ? QColor(Qt::white) : colours.color(QPalette::Text);
    hint.setAlpha(box.hasFocus() ? 180 : 128);
    if (colours.color(QPalette::PlaceholderText) == hint)
        return;
    colours.setColor(QPalette::PlaceholderText, hint);
    box.setPalette(colours);
}

}

Application::Application(int& argc, char** argv)
    : QApplication(argc, argv)
{
    keepFreedMemory();
    useInstalledData();
    setStyle(QStyleFactory::create("Fusion"));
    QFont font("Liberation Sans");
    font.setPointSize(10);
    setFont(font);
    setWindowIcon(QIcon(":/pictures/app.png"));
    setKeyboardInputInterval(1500); // cold fingers: "E", "S", "P" is one nation and not three
    keepTypedKeys();
}

void Application::dress(const QString& tint)
{
    auto* words = new QTranslator(this);
    if (words->load(language() == Language::catalan ? "qtbase_ca" : "qtbase_es",
            QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        installTranslator(words);
    QFile file(":/theme.qss");
    if (!file.open(QIODevice::ReadOnly))
        return;
    setStyleSheet(QString::fromUtf8(file.readAll()).replace("@tint", tint).replace("@pictures", ":/pictures"));
}

int Application::run()
{
    return endWith(exec());
}

int Application::endWith(int code)
{
    // What runs beside the windows still uses what main() made for them.
    constexpr int longestStoring = 60'000; // milliseconds
    if (!QThreadPool::globalInstance()->waitForDone(longestStoring) || !Errands::finishWithin(std::chrono::seconds(5)))
        std::_Exit(code);
    return code;
}

bool Application::isOneTooMany(const QKeyEvent& key)
{
    QWidget* const focus = focusWidget();
    const bool isText = qobject_cast<QTextEdit*>(focus) || qobject_cast<QPlainTextEdit*>(focus);
    if (heldKeys_.isOneTooMany(key))
        return !isText || focus != pressedIn_;
    if (key.type() == QEvent::KeyPress)
        pressedIn_ = focus;
    return false;
}

bool Application::notify(QObject* receiver, QEvent* event)
{
    // A key that is a shortcut shows only as the question whether a control wants it for itself.
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease
        || event->type() == QEvent::ShortcutOverride;
    if (isKey && isOneTooMany(static_cast<const QKeyEvent&>(*event))) {
        event->accept();
        return true;
    }
    // Left to itself a label takes a club "<b>" for HTML. One that means it says so with setTextFormat.
    if (event->type() == QEvent::Polish)
        if (auto* label = qobject_cast<QLabel*>(receiver);
            label && !label->isWindow() && label->textFormat() == Qt::AutoText)
            label->setTextFormat(Qt::PlainText);
    // Many texts of the tables have blanks around them.
    if (event->type() == QEvent::ToolTipChange)
        if (auto* control = qobject_cast<QWidget*>(receiver);
            control && control->toolTip() != control->toolTip().trimmed())
            control->setToolTip(control->toolTip().trimmed());
    if (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut || event->type() == QEvent::PaletteChange)
        if (auto* box = qobject_cast<QLineEdit*>(receiver); box && !box->placeholderText().isEmpty())
            lightenHint(*box);
    bool taken = false;
    guarded(activeWindow(), [&] { taken = QApplication::notify(receiver, event); });
    return taken;
}

}
