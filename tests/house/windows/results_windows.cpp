#include "house/every_window.h"
#include "results/ui/form_classificacions.h"
#include "support/hands.h"

namespace house {

namespace {

platform::Grid& openClassification(const Desk& desk)
{
    open<results::FormClassificacions>(desk);
    auto& riders = test::control<platform::Grid>(test::opened("FormClassificacions"), "DataGrid1");
    test::waitUntil([&] { return riders.model()->rowCount() > 0; });
    return riders;
}

const Listed windows = {
    {"FormClassificacions", [](const Desk& desk) { openClassification(desk); }},
    {"torv",
        [](const Desk& desk) {
            platform::Grid& riders = openClassification(desk);
            test::opened("FormClassificacions"); // on a slow computer its progress was in front
            riders.setFocus();
            riders.goTo(0);
            test::press(Qt::Key_Return);
        }},
};

}

}
