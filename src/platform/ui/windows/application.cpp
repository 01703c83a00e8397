#include "platform/ui/windows/application.h"

#include "platform/machine/errands.h"
#include "platform/text/text.h"
#include "platform/ui/commands/handlers.h"

#include <QFile>
#include <QIcon>
#include <QLabel>
#include <QLibraryInfo>
#include <QStyleFactory>
#include <QTranslator>

#include <cstdlib>

void useInstalledData();

namespace platform {

Application::Application(int& argc, char** argv)
    : QApplication(argc, argv)
{
    useInstalledData();
    setStyle(QStyleFactory::create("Fusion"));
    QFont font("Liberation Sans");
    font.setPointSize(10);
    setFont(font);
    setWindowIcon(QIcon(":/pictures/app.png"));
    setKeyboardInputInterval(1500); // cold fingers: "E", "S", "P" is one nation and not three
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
    const int code = exec();
    if (!Errands::finishWithin(std::chrono::seconds(5)))
        std::_Exit(code);
    return code;
}

bool Application::notify(QObject* receiver, QEvent* event)
{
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
    bool taken = false;
    guarded(activeWindow(), [&] { taken = QApplication::notify(receiver, event); });
    return taken;
}

}
