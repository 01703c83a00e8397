#include "shell/ui/aa_form3.h"

#include "platform/files/paths.h"
#include "platform/texts.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/controls/controls.h"
#include "shell/sport.h"
#include "shell/texts.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>

namespace shell {

using platform::as;
using platform::joined;
using platform::named;

AAForm3::AAForm3(const common::Installation& installation, std::function<void()> goOn)
    : Window("AAForm3")
    , folders_(installation.folders())
    , goOn_(std::move(goOn))
{
    setBandPicture(QPixmap(platform::realPath(joined(folders_.imatges, "logo petit.gif"))));
    auto* cover = named(new QLabel, "Image3");
    cover->setPixmap(QPixmap(platform::realPath(joined(folders_.imatges, "tapa2.gif"))));
    body()->addWidget(cover);

    auto* row = new QHBoxLayout;
    for (const SportRules& rules : sports()) {
        auto* option = named(new QRadioButton(rules.caption), "Option1", int(rules.sport));
        option->setChecked(rules.sport == installation.sport());
        platform::on(option, &QRadioButton::clicked, this, [this, sport = rules.sport] { choose(sport); });
        row->addWidget(option);
    }
    row->addStretch(1);
    row->addWidget(as("quiet", named(new platform::Label(text::bestResolution), "Label3")));
    body()->addLayout(row);

    addButton("Label6", text::cancelar, Role::quiet, [this] { leave(); });
    addButton("Label5", text::continuar494, Role::main, [this] { openMainWindow(); })->setFocus();
    setTitle(rulesOf(installation.sport()).startTitle, text::programaInformatic2025);
}

void AAForm3::choose(common::Sport sport)
{
    chooseSport(folders_, sport);
    setTitle(rulesOf(sport).startTitle, text::programaInformatic2025);
}

void AAForm3::openMainWindow()
{
    goOn_();
    close();
}

void AAForm3::leave()
{
    platform::tell(this, text::tanquemElPrograma);
    close();
}

void AAForm3::keyPressEvent(QKeyEvent* event)
{
    if (platform::isEnter(*event) && !qobject_cast<QPushButton*>(focusWidget()))
        platform::guarded(this, [this] { openMainWindow(); });
    else
        Window::keyPressEvent(event);
}

}
