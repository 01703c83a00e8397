#include "riders/ui/changes/start_offsets_panel.h"

#include "common/texts.h"
#include "common/ui/time_box.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/window.h"
#include "riders/texts.h"
#include "tools/texts.h"

#include <QGridLayout>
#include <QPushButton>

namespace riders {

using platform::CheckBox;
using platform::Label;
using platform::named;
using platform::NumberBox;
using platform::RadioButton;
using racedata::StartOffsets;

namespace {

class StartOffsetsPanel : public platform::Window {
public:
    StartOffsetsPanel(QWidget* opener, int listed, int selected, std::shared_ptr<PanelValues> kept,
        std::function<void(const std::optional<StartOffsets>&)> store)
        : Window("Frame6", opener)
        , selected_(selected)
        , kept_(std::move(kept))
        , store_(std::move(store))
    {
        setTitle(text::startOffsetsTitle);
        auto* times = sheet(body(), text::tiempoAplicableDescuentoCorredores.caption());
        times->addWidget(same_, 0, 0, 1, 2);
        times->addWidget(growing_, 1, 0, 1, 2);
        times->addWidget(new Label(text::segons), 2, 0);
        times->addWidget(seconds_, 2, 1);
        times->addWidget(new Label(text::tempsSortida), 3, 0);
        times->addWidget(first_, 3, 1);
        times->addWidget(upwards_, 4, 0);
        times->addWidget(number_, 4, 1);
        times->addWidget(downwards_, 5, 0, 1, 2);
        auto* whom = sheet(body(), text::offsetsWhom.with(listed));
        whom->addWidget(all_, 0, 0, 1, 2);
        whom->addWidget(fromSelected_, 1, 0);
        whom->addWidget(minutes_, 1, 1);
        body()->addWidget(ofTimeTrial_);
        addButton("Command14(1)", text::sortida.caption(), Role::quiet, [this] { close(); });
        setTabOrder(
            ofTimeTrial_, addButton("Command14(0)", text::continuar.caption(), Role::main, [this] { accept(); }));

        same_->setChecked(true);
        all_->setChecked(true);
        seconds_->setNumber(StartOffsets().interval);
        first_->setTime(common::RaceTime());
        recall();
        for (QAbstractButton* choice : std::initializer_list<QAbstractButton*>{growing_, fromSelected_, ofTimeTrial_})
            platform::on(choice, &QAbstractButton::toggled, this, [this] { offerWhatApplies(); });
        platform::on(fromSelected_, &QAbstractButton::clicked, this, [this] { minutes_->setFocus(); });
        platform::on(all_, &QAbstractButton::clicked, this, [this] { minutes_->clear(); });
        platform::on(ofTimeTrial_, &QAbstractButton::clicked, this, [this] {
            for (NumberBox* box : {seconds_, minutes_, number_})
                box->clear();
            first_->setTime(common::RaceTime());
        });
        offerWhatApplies();
        seconds_->setFocus();
    }

    ~StartOffsetsPanel() override
    {
        for (const QAbstractButton* choice : choices())
            kept_->insert(choice->objectName(), choice->isChecked());
        for (const QLineEdit* box : boxes())
            kept_->insert(box->objectName(), box->text());
    }

private:
    QList<QAbstractButton*> choices() const
    {
        return {same_, growing_, upwards_, downwards_, all_, fromSelected_, ofTimeTrial_};
    }
    QList<QLineEdit*> boxes() const { return {seconds_, first_, number_, minutes_}; }

    void recall()
    {
        for (QAbstractButton* choice : choices())
            choice->setChecked(kept_->value(choice->objectName(), choice->isChecked()).toBool());
        for (QLineEdit* box : boxes())
            box->setText(kept_->value(box->objectName(), box->text()).toString());
    }

    void offerWhatApplies()
    {
        for (QWidget* sheet : {same_->parentWidget(), all_->parentWidget()})
            sheet->setEnabled(!ofTimeTrial_->isChecked());
        for (QWidget* control : std::initializer_list<QWidget*>{first_, upwards_, number_, downwards_})
            control->setEnabled(growing_->isChecked());
        minutes_->setEnabled(fromSelected_->isChecked());
    }

    StartOffsets offsets() const
    {
        using Numbers = StartOffsets::Numbers;
        const bool fromHim = fromSelected_->isChecked();
        return {growing_->isChecked() ? StartOffsets::Kind::oneByOne : StartOffsets::Kind::sameForAll,
            seconds_->whole(), first_->time().value_or(common::RaceTime()), fromHim ? selected_ : 0,
            fromHim ? minutes_->whole() : 0,
            downwards_->isChecked()     ? Numbers::downwards
                : upwards_->isChecked() ? Numbers::upwards
                                        : Numbers::none,
            number_->whole()};
    }

    void accept()
    {
        if (NumberBox* wrong = platform::firstWrong({seconds_, number_, minutes_}))
            return say(wrong->problem(), wrong);
        if (first_->isEnabled() && !first_->time())
            return say(text::tempsSortida.caption() + ": " + first_->form(), first_);
        if (attempt([this] { store_(ofTimeTrial_->isChecked() ? std::nullopt : std::optional(offsets())); }))
            close();
    }

    int selected_;
    std::shared_ptr<PanelValues> kept_;
    std::function<void(const std::optional<StartOffsets>&)> store_;
    RadioButton* same_ = named(new RadioButton(text::mismoTiempoTodosLosCorredores), "Option5", 0);
    RadioButton* growing_ = named(new RadioButton(text::diferenciaEntreCorredoresTipoCri), "Option5", 1);
    NumberBox* seconds_ = new NumberBox("Text5(0)", NumberBox::Kind::whole, 35999);
    common::TimeBox* first_ = new common::TimeBox("Text5(1)");
    CheckBox* upwards_ = named(new CheckBox(text::posarNumeroOrdrePartirNumeroIndicat), "Check5", 0);
    NumberBox* number_ = new NumberBox("Text8", NumberBox::Kind::whole, 9999);
    CheckBox* downwards_ = named(new CheckBox(text::posarNumeroOrdreEnOrdreInvers), "Check5", 1);
    RadioButton* all_ = named(new RadioButton(text::aplicarATotsElsCorredorsSeleccionats), "Option6", 0);
    RadioButton* fromSelected_ = named(new RadioButton(text::offsetsFromSelected), "Option6", 1);
    NumberBox* minutes_ = new NumberBox("Text7", NumberBox::Kind::whole, 599);
    CheckBox* ofTimeTrial_ = named(new CheckBox(text::recuperarTempsCalculatCri), "Check6");
};

}

void askForStartOffsets(QWidget* opener, int listed, int selected, std::shared_ptr<PanelValues> kept,
    std::function<void(const std::optional<StartOffsets>&)> store)
{
    platform::Window::open(new StartOffsetsPanel(opener, listed, selected, std::move(kept), std::move(store)));
}

}
