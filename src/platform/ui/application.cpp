#include "platform/ui/application.h"

#include "platform/ui/handlers.h"

#include <QFile>
#include <QIcon>
#include <QStyleFactory>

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
}

void Application::dress(const QString& tint)
{
    QFile file(":/theme.qss");
    if (!file.open(QIODevice::ReadOnly))
        return;
    setStyleSheet(QString::fromUtf8(file.readAll()).replace("@tint", tint).replace("@pictures", ":/pictures"));
}

bool Application::notify(QObject* receiver, QEvent* event)
{
    bool taken = false;
    guarded(activeWindow(), [&] { taken = QApplication::notify(receiver, event); });
    return taken;
}

}
