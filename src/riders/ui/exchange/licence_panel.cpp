#include "riders/ui/exchange/licence_panel.h"

#include "common/values/names.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/operator/operator.h"
#include "platform/ui/windows/window.h"
#include "riders/exchange/master_comparison.h"
#include "riders/texts.h"

#include <QGridLayout>

namespace riders {

using platform::Label;
using platform::named;
using racedata::Rider;

namespace {

QString nameOf(const Rider& rider)
{
    return common::surnamesOf(rider) + u',' + rider.nom;
}

class LicencePanel : public platform::Window {
public:
    LicencePanel(QWidget* opener, const RiderTable& master, const Rider& rider, platform::Reply<QString> change)
        : Window("Frame12", opener)
        , master_(master)
        , rider_(rider)
    {
        setTitle(text::compararNumeroLlicenciaMaster.caption());
        auto* entered = sheet(body(), text::dadesDeLaInscripcio.caption());
        entered->addWidget(named(new Label(nameOf(rider)), "Label24"), 0, 0);
        entered->addWidget(named(new Label(rider.DNI), "Label25"), 0, 1);
        entered->addWidget(named(new Label(rider.categoria), "Label29"), 0, 2);

        auto* found = sheet(body(), master.title().trimmed());
        found->addWidget(name_, 0, 0);
        found->addWidget(number_, 0, 1);
        for (int index = 0; const platform::Text& caption :
             {text::nomCognom1Cognom2Categoria, text::nomCognom1Categoria, text::nomCognom1}) {
            auto* match = named(new platform::RadioButton(caption), "Command26", index);
            match->setChecked(index == 0);
            platform::on(match, &QRadioButton::clicked, this, [this, index] { lookUp(NameMatch(index)); });
            found->addWidget(match, 1, index);
            found->setColumnStretch(index, 1);
            entered->setColumnStretch(index++, 1);
        }

        addButton("Command27(0)", text::dejarhoComoEsta.caption(), Role::quiet, [this] { close(); });
        change_ = addButton("Command27(1)", text::cambiarElNumeroDeLaLlicencia.caption(), Role::main, [this, change] {
            if (name_->text() != nameOf(rider_)
                && !platform::confirms(this, text::comprobaShaCambiarLlicenciaDonsNoms, text::nomsDiferents.trimmed()))
                return;
            close();
            change(number_->text());
        });
        lookUp(NameMatch::wholeNameAndCategory);
    }

private:
    void lookUp(NameMatch match)
    {
        const auto holder = holderNamed(master_, rider_, match);
        name_->setText(holder ? nameOf(*holder) : text::corredorNoTrobat);
        number_->setText(holder ? holder->DNI : QString());
        platform::setState(name_, "changed", name_->text() != nameOf(rider_));
        platform::setState(number_, "changed", number_->text() != rider_.DNI);
        change_->setEnabled(holder.has_value());
    }

    RiderTable master_;
    Rider rider_;
    Label* name_ = named(new Label, "Label30");
    Label* number_ = named(new Label, "Label26");
    QPushButton* change_;
};

}

void showLicencePanel(QWidget* opener, const RiderTable& master, const Rider& rider, platform::Reply<QString> change)
{
    platform::Window::open(new LicencePanel(opener, master, rider, std::move(change)));
}

}
