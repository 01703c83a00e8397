#include "common/installation.h"
#include "platform/ui/application.h"
#include "platform/ui/window.h"

int main(int argc, char** argv)
{
    platform::Application application(argc, argv);
    platform::setLanguage(common::tascor.language);
    application.dress(common::tascor.tint);
    int result = 1;
    platform::guarded(nullptr, [&] {
        const auto installation = common::Installation::open(common::tascor);
        auto* window = new platform::Window("Inici");
        window->setTitle(installation.edition().name);
        window->show();
        result = application.exec();
    });
    return result;
}
