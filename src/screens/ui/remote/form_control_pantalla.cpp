#include "screens/ui/remote/form_control_pantalla.h"

#include "capture/texts.h"
#include "challenge/texts.h"
#include "platform/ui/boxes/choice_box.h"
#include "screens/texts.h"
#include "screens/ui/remote/form_pantalla_remota_peque.h"
#include "setup/categories/category_selection.h"

#include <QBoxLayout>
#include <QColorDialog>
#include <QGridLayout>

namespace screens {

using platform::Command;
using platform::indexed;
using platform::on;

namespace {

constexpr int everybody = 0, noButton = -1, groupButtons = 5;

}

FormControlPantalla::FormControlPantalla(
    std::shared_ptr<common::Race> race, std::function<std::vector<racedata::Rider>()> classify, QWidget* opener)
    : Window("FormControlPantalla", opener)
    , race_(std::move(race))
    , classify_(std::move(classify))
    , settings_(DatPantalla::read(race_->installation().folders().dades).value_or(DatPantalla()))
    , lists_(new platform::ChoiceBox("Combo1"))
{
    setWindowFlag(Qt::WindowDoesNotAcceptFocus); // bibs are being typed
    settings_.categoriesPantalla.clear(); // it always opens on all of them
    if (settings_.modePantalla != DatPantalla::fromTheTop)
        settings_.modePantalla = DatPantalla::lastRows;
    setTitle(race_->record().titolCursa, text::controlDeLaPantallaRemota);
    layOutCategories();
    layOutLook();
    body()->addWidget(takeMessageLine()); // the panel must not grow over the console's buttons
    addButton({"Command5", text::remoteScreen, [this] { openScreen(); }}, Role::aside);
    addButton({"closeScreen", text::closeScreen, [this] { close(); }});
    addButton({"Command1(6)", text::actualitzar, [this] { publish(); }}, Role::main);
}

void FormControlPantalla::layOutCategories()
{
    QGridLayout* rows = sheet(body(), text::shownCategories);
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(commands().button(categories(everybody, text::total, {})));
    for (int group = 1; group <= groupButtons; ++group) {
        const common::Grup& grup = race_->record().grup(group);
        const auto shown = common::CategorySet::parse(grup.categories);
        buttons->addWidget(commands().button(
            categories(group, QString::number(group), shown).withTip(grup.titol.trimmed()).when([shown] {
                return !shown.isEmpty();
            })));
    }
    rows->addLayout(buttons, 0, 0);

    const setup::CategorySelection selection = setup::categorySelection(*race_);
    for (const setup::CategoryEntry& entry : selection)
        lists_->addItem(entry.title.trimmed() + "  ·  " + entry.categories.codes().join(", "));
    lists_->setPlaceholderText(text::categoryChoice);
    lists_->setCurrentIndex(-1);
    lists_->setMinimumWidth(360); // a message has room in one line
    rows->addWidget(lists_, 1, 0);
    on(lists_, &QComboBox::activated, this, [this, selection](int index) {
        settings_.categoriesPantalla = selection.at(size_t(index)).categories.text();
        pressed_ = noButton;
        commands().refresh();
    });
}

Command FormControlPantalla::categories(int index, const QString& caption, const common::CategorySet& shown)
{
    return Command(indexed("Command1", index), caption, [this, index, shown] {
        settings_.categoriesPantalla = shown.text();
        pressed_ = index;
        lists_->setCurrentIndex(-1);
    }).ticked([this, index] { return pressed_ == index; });
}

void FormControlPantalla::layOutLook()
{
    QGridLayout* rows = sheet(body(), text::howItLooks);
    const auto mode = [this](int index, const platform::Text& caption, DatPantalla::Mode shown) {
        return commands().radioButton(Command(indexed("Command4", index), caption, [this, shown] {
            settings_.modePantalla = shown;
        }).ticked([this, shown] { return settings_.modePantalla == shown; }));
    };
    rows->addWidget(mode(0, text::fromTheTop, DatPantalla::fromTheTop), 0, 0);
    rows->addWidget(mode(2, text::lastRows, DatPantalla::lastRows), 0, 1);

    ground_.button = commands().button({"Command2", text::colorDelFons, [this] { chooseColour(ground_); }});
    letters_.button = commands().button({"Command3", text::colorDeLletres, [this] { chooseColour(letters_); }});
    rows->addWidget(ground_.button, 1, 0);
    rows->addWidget(letters_.button, 1, 1);
    paint(ground_, settings_.ground());
    paint(letters_, settings_.letters());
}

void FormControlPantalla::chooseColour(Colour& colour)
{
    delete chooser_;
    auto* dialog = new QColorDialog(colour.now, this);
    chooser_ = dialog;
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setWindowTitle(colour.button->text());
    dialog->setWindowFlag(Qt::WindowDoesNotAcceptFocus);
    dialog->setOption(QColorDialog::DontUseNativeDialog);
    on(dialog, &QColorDialog::colorSelected, this, [this, &colour](const QColor& chosen) { paint(colour, chosen); });
    openBeside(dialog);
}

/// Each button has its colour, and its caption the other one.
void FormControlPantalla::paint(Colour& colour, const QColor& chosen)
{
    colour.now = chosen;
    const QString look("background: %1; color: %2");
    ground_.button->setStyleSheet(look.arg(ground_.now.name(), letters_.now.name()));
    letters_.button->setStyleSheet(look.arg(letters_.now.name(), ground_.now.name()));
}

/// Nothing has been published of this race yet, and the screen would show what another one has left.
void FormControlPantalla::openScreen()
{
    if (settings_.title != race_->record().titolCursa.trimmed())
        publish();
    const QRect desktop = screen()->availableGeometry();
    const int consolesRightHalf = parentWidget()->window()->frameGeometry().center().x(); // bibs are typed in the left
    const QWidget& shown = showRemoteScreen(
        race_->installation(), parentWidget(), {desktop.right() - consolesRightHalf, desktop.height()});
    if (shown.frameGeometry().intersects(frameGeometry())) { // below the console's bibs, where the screen is not
        move(desktop.left(), desktop.bottom() + 1 - frameGeometry().height());
    }
}

void FormControlPantalla::publish()
{
    settings_.title = race_->record().titolCursa.trimmed();
    settings_.setColours(ground_.now, letters_.now);
    beginRemoteList(race_->installation(), race_->folder(), settings_, classify_());
    if (bringRemoteScreenToFront())
        raise();
    report(text::resultsTransferred);
}

}
