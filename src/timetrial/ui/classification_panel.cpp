#include "timetrial/ui/classification_panel.h"

#include "capture/texts.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/windows/window.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "screens/texts.h"
#include "setup/texts.h"
#include "timetrial/texts.h"

#include <QBoxLayout>

namespace timetrial {

using platform::as;
using platform::Command;
using platform::Emphasis;
using C = Classified;

namespace {

std::vector<platform::Column<C>> columnsFor(const Trial& trial, int point, bool general, bool wide, bool races)
{
    static constexpr platform::Text times[]
        = {text::temps, text::pasIntermig1, text::pasIntermig2, text::pasIntermig3, text::pasIntermig4};
    constexpr auto left = Qt::AlignLeft;
    constexpr auto right = Qt::AlignRight;
    const int width = trial.keepsThousandths() ? 11 : 10;

    std::vector<platform::Column<C>> columns = {
        {"E", 1, left, [](const C& c) { return QString(c.tied ? "*" : ""); }},
        {text::cls, 3, right, [](const C& c) { return QString::number(c.place); }, Emphasis::bold},
        {text::dorsal, 4, right, [](const C& c) { return QString::number(c.starter->dorsal); }},
        {trial.isOfTeams() ? text::publicitat : text::cognomsNom, wide ? -14 : 0, left,
            [](const C& c) { return c.starter->name(); }},
    };
    if (races)
        columns.insert(columns.begin(),
            {text::cursa, 5, Qt::AlignHCenter, [](const C& c) { return QString::number(c.race); }, Emphasis::small});
    if (wide && !trial.isOfTeams())
        columns.push_back({text::equip, 0, left, [](const C& c) { return c.starter->publicitat; }, Emphasis::small});
    if (!trial.isOfTeams())
        columns.push_back({text::categ, 6, left, [](const C& c) { return c.starter->categoria; }, Emphasis::small});
    for (int run = 1; wide && general && run <= 2; ++run)
        columns.push_back({run == 1 ? text::manega1 : text::manega2, 9, right,
            [&trial, run](const C& c) { return trial.shownRun(*c.starter, run); }});
    columns.push_back({general ? text::tempsTotal : times[point], width, right,
        [&trial](const C& c) { return trial.shown(c.time); }, Emphasis::bold});
    return columns;
}

}

ClassificationPanel::ClassificationPanel(const Trial& trial, platform::Commands& commands)
    : trial_(trial)
    , rows_({})
    , grid_(as("large", new platform::Grid("DataGrid1")))
    , title_(as("heading", platform::named(new QLabel, "Label31", 1)))
    , sets_(platform::withTip(text::triaCategoriesPreviamentIndicadesModul, new platform::ChoiceBox("Combo1")))
{
    grid_->setRows(&rows_);
    rows_.setLook([](const C& c) { return c.isLate ? platform::looks::out : platform::CellLook(); });
    grid_->setSelectionMode(QAbstractItemView::NoSelection);
    title_->setWordWrap(true);
    sets_->setPlaceholderText(text::seleccioCategories.trimmed());
    sets_->setFixedWidth(160);
    platform::on(sets_, &QComboBox::activated, this, [this](int set) {
        setView({view_.general, set});
        Q_EMIT viewChosen();
    });

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    auto* head = new QHBoxLayout;
    // Beside the choice of a downhill it has no room.
    if (trial.isDownhill())
        layout->addWidget(title_);
    else
        head->addWidget(title_, 1);
    for (const bool general : {false, true}) {
        const auto choose = [this, general] {
            setView({.general = general});
            if (general)
                Q_EMIT widthChosen(true);
        };
        head->addWidget(commands.radioButton(
            Command(platform::indexed("Option4", general), general ? text::general : text::cursa, choose)
                .ticked([this, general] { return view_.general == general; })
                .shownWhen([&trial] { return trial.isDownhill(); })));
    }
    head->addStretch();
    head->addWidget(sets_);
    head->addWidget(commands.button(Command("Command18", text::tots, [this] { setView({view_.general}); })
                                        .withTip(text::faClassificacioCursaGeneralTotsCorredors)
                                        .shownWhen([&trial] { return !trial.isOfTeams(); })));
    for (const bool wide : {true, false})
        head->addWidget(as("race",
            commands.button(Command(
                platform::indexed("Command2", !wide), wide ? "‹" : "›", [this, wide] { Q_EMIT widthChosen(wide); })
                                .withTip(wide ? text::obreClassificacions : text::tancaClassificacions)
                                .shownWhen([this, wide] { return wide_ != wide; }))));
    if (trial.isOfTeams())
        sets_->hide();

    layout->addLayout(head);
    layout->addWidget(grid_, 1);
}

void ClassificationPanel::setView(View view)
{
    view_ = view;
    display();
}

void ClassificationPanel::setWide(bool wide)
{
    if (std::exchange(wide_, wide) != wide)
        display();
}

void ClassificationPanel::display()
{
    if (offered_ != trial_.categorySets()) {
        offered_ = trial_.categorySets();
        view_.set = -1;
        sets_->clear();
        for (const setup::CategoryEntry& set : offered_)
            sets_->addItem(set.title.trimmed());
    }
    sets_->setEnabled(!offered_.empty());
    sets_->setCurrentIndex(view_.set);

    Classification shown = calculaClasificacio(trial_, view_);
    const bool races = view_.set < 0 && trial_.racesToRank().size() > 1;
    if (const std::tuple wanted(shown.at, shown.general, wide_, races); std::exchange(columnsOf_, wanted) != wanted)
        rows_.setColumns(columnsFor(trial_, shown.at.point, shown.general, wide_, races));
    title_->setText(shown.title.simplified());
    rows_.show(std::move(shown.rows));
    Q_EMIT displayed(rows_.rowCount());
}

}
