#include "screens/ui/remote/form_medidas.h"

#include "platform/files/drives.h"
#include "platform/texts.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/number_box.h"
#include "screens/texts.h"

#include <QGridLayout>
#include <QLabel>

namespace screens {

using platform::NumberBox;

namespace {

constexpr double largestRatio = 10;

NumberBox* ratioBox(int index, double ratio)
{
    auto* box = new NumberBox(platform::indexed("Text1", index), NumberBox::Kind::decimal, largestRatio);
    box->setNumber(ratio);
    return box;
}

}

FormMedidas::FormMedidas(const common::Installation& installation, platform::Reply<> done, QWidget* opener)
    : Window("FormMedidas", opener)
    , installation_(installation)
    , done_(std::move(done))
    , drive_(new platform::ChoiceBox("Drive1", platform::drivesOfComputer()))
{
    const ScreenSizes sizes = ScreenSizes::read(installation);
    letters_ = ratioBox(0, sizes.relacioLletres);
    size_ = ratioBox(1, sizes.relacioMida);
    drive_->setCurrentIndex(std::max(0, drive_->findText(sizes.unitatPantalla.left(1), Qt::MatchStartsWith)));

    setTitle(text::remoteScreenSizes);
    QGridLayout* rows = sheet(body(), text::tamanyDePantalla1024X768.trimmed());
    const std::pair<QString, QWidget*> boxes[] = {{text::relacioDeConversioLletres.trimmed(), letters_},
        {text::relacioDeConversio.trimmed(), size_}, {text::drive, drive_}};
    for (const auto& [caption, box] : boxes) {
        auto* label = new QLabel(caption);
        label->setBuddy(box);
        const int row = rows->rowCount();
        rows->addWidget(label, row, 0);
        rows->addWidget(box, row, 1);
    }
    addButton({"Command2", text::cancelar, [this] { close(); }});
    addButton({"Command1", text::continuar1466, [this] { accept(); }}, Role::main);
    letters_->setFocus();
    letters_->selectAll();
}

void FormMedidas::accept()
{
    for (NumberBox* box : {letters_, size_})
        if (!box->problem().isEmpty() || box->number() <= 0) {
            say(box->problem().isEmpty() ? QString(text::ratioAboveZero) : box->problem(), box);
            box->setFocus();
            return;
        }
    ScreenSizes{letters_->number(), size_->number(), drive_->text()}.write(installation_);
    const auto done = done_;
    close();
    done();
}

}
