#include "track/ui/results/general_panel.h"

#include "track/meeting/general_classification.h"
#include "track/reports/result_lists.h"
#include "track/ui/results/result_columns.h"

#include <QVBoxLayout>

#include <algorithm>

namespace track {

GeneralPanel::GeneralPanel(platform::Window& window, const ResultBook& book, std::function<void()> ranked)
    : book_(book)
    , ranked_(std::move(ranked))
    , selections_(setup::categorySelection(book.meeting().race()))
    , heading_(platform::named(platform::as("figure", new QLabel), "Label9"))
    , categories_(new platform::ChoiceBox("ComboCategoria"))
    , grid_(platform::as("large", new platform::Grid("DataGrid2")))
{
    QStringList titles = {"GENERAL"};
    for (const setup::CategoryEntry& selection : selections_)
        titles.append(selection.title);
    selections_.insert(selections_.begin(), setup::CategoryEntry());
    categories_->setChoices(titles);
    categories_->setMinimumWidth(240);
    platform::on(categories_, &QComboBox::activated, &window, [&window, this] { window.attempt([this] { rank(); }); });

    auto* head = new QHBoxLayout;
    head->addWidget(heading_, 1);
    head->addWidget(categories_);
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins({});
    rows->addLayout(head);
    rows->addWidget(grid_, 1);
    grid_->setRows(&rows_);
}

void GeneralPanel::display(const Tally& tally, const Standings& ranked)
{
    tally_ = &tally;
    displayed_ = ranked;
    heading_->setText(tally.heading);
    categories_->setCurrentIndex(0);
    rows_.setColumns(generalColumns(tally));
    rows_.show(ranked);
    grid_->goTo(0);
}

bool GeneralPanel::isOutdatedBy(const Standings& ranked) const
{
    const auto shown = [this](const Standing& rider) {
        return std::tie(rider.dorsal, rider.nom, rider.cognom1, rider.cognom2, rider.categoria, rider.publicitat,
            rider.copa, rider.clasificacio, rider.exequo, rider.*tally_->points);
    };
    return !std::ranges::equal(displayed_, ranked, {}, shown, shown);
}

void GeneralPanel::choose(const QString& title)
{
    const int selection = categories_->findText(title);
    if (selection <= 0)
        return;
    const auto show = [this](int index) {
        categories_->setCurrentIndex(index);
        rank();
    };
    show(selection);
    if (count() == 0)
        show(0);
}

void GeneralPanel::rank()
{
    rows_.show({});
    rows_.show(classificaReunio(book_.meeting().race(), *tally_, book_.scorers(), chosen().categories));
    grid_->goTo(0);
    ranked_();
}

Report GeneralPanel::report(Layout layout) const
{
    return generalResults(book_.meeting().race(), *tally_, rows_.entries(), chosen().title, layout);
}

}
