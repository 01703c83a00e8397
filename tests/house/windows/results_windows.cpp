#include "common/texts.h"
#include "house/every_window.h"
#include "results/ui/diploma/diploma_window.h"
#include "results/ui/form_classificacions.h"
#include "results/ui/official/form_acta.h"
#include "results/ui/scoring/form_datos_challenge.h"
#include "support/desk/hands.h"

namespace house {

namespace {

platform::Grid& openClassification(const Desk& desk)
{
    open<results::FormClassificacions>(desk);
    auto& riders = test::control<platform::Grid>(test::opened("FormClassificacions"), "DataGrid1");
    test::waitUntil([&] { return riders.model()->rowCount() > 0; });
    return riders;
}

void openManualPoints(const Desk& desk, const QString& option, const QString& button)
{
    desk.clerk.answers(text::leaveUnstored, platform::Answer::yes); // the window behind has another choice then
    open<results::FormDatosChallenge>(desk);
    QWidget& scoring = test::opened("FormDatosChallenge");
    test::click(scoring, option);
    test::click(scoring, button);
}

const Listed windows = {
    {"FormDatosChallenge", open<results::FormDatosChallenge>},
    {"Frame2", [](const Desk& desk) { openManualPoints(desk, "Option1(1)", "Command4"); }},
    {"Frame5", [](const Desk& desk) { openManualPoints(desk, "Option1(4)", "Command5"); }},
    {"FormClassificacions", [](const Desk& desk) { openClassification(desk); }},
    {"torv",
        [](const Desk& desk) {
            platform::Grid& riders = openClassification(desk);
            test::opened("FormClassificacions"); // on a slow computer its progress was in front
            riders.setFocus();
            riders.goTo(0);
            test::press(Qt::Key_Return);
        }},
    {"FormActa", open<results::FormActa>},
    {"Diploma",
        [](const Desk& desk) {
            const results::DiplomaTexts texts{"Maria del Carme Puigdellívol i Castellarnau", 12,
                "Penya Ciclista Sant Llorenç de Morunys", "Transports Vallverd", "03:27:41"};
            Window::open(new results::Diploma(*desk.race, texts, desk.opener));
        }},
};

}

}
