#include "riders/ui/entry/pick_rider.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "common/values/names.h"
#include "platform/text/numbers.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "riders/texts.h"

#include <QHeaderView>
#include <QPushButton>
#include <QVBoxLayout>

#include <algorithm>

namespace riders {

namespace {

/// In the order of FoundOrder, by which the titles sort.
std::vector<platform::Column<FoundRider>> columns()
{
    return {
        {text::dorsal, 6, Qt::AlignRight, [](const FoundRider& r) { return platform::numberOrNothing(r.dorsal); }},
        {text::cognomsNom, 0, Qt::AlignLeft, common::fullName<FoundRider>},
        {text::categoria, 8, Qt::AlignLeft, [](const FoundRider& r) { return r.categoria; }},
        {text::publicitat, 26, Qt::AlignLeft, [](const FoundRider& r) { return r.publicitat; }},
        {text::yearOfBirth, 8, Qt::AlignLeft, [](const FoundRider& r) { return r.naixement; }},
    };
}

class FormSelCognoms : public platform::Window {
public:
    FormSelCognoms(QWidget* opener, const RiderTable& table, const RiderSearch& search,
        platform::Reply<std::optional<PickedRider>> picked, const std::optional<RiderTable>& masterGeneral)
        : Window("FormSelCognoms", opener)
        , table_(table)
        , search_(search)
        , picked_(std::move(picked))
        , rows_(columns())
        , grid_(new platform::Grid("DataGrid1"))
    {
        grid_->setRows(&rows_);
        body()->addWidget(grid_);
        platform::on(grid_, &platform::Grid::chosen, this, [this] { choose(); });
        platform::on(grid_->horizontalHeader(), &QHeaderView::sectionClicked, this, [this](int column) {
            auto riders = rows_.entries();
            ordena(riders, FoundOrder(column));
            rows_.show(std::move(riders));
            grid_->goTo(0);
            grid_->setFocus();
        });
        if (masterGeneral && !masterGeneral->isSameAs(table))
            offer(*masterGeneral);
        addButton("Command2", text::sortida, Role::quiet, [this] { close(); });
        choose_ = addButton("Command1", text::seleccionar, Role::main, [this] { choose(); });
        setBandNote(text::escSortir);
        resize(860, 560);
        list();
    }

    ~FormSelCognoms() override
    {
        if (!answered_)
            picked_(std::nullopt);
    }

private:
    void offer(const RiderTable& masterGeneral)
    {
        auto* button = addButton("Command3", text::masterGeneral, Role::aside, [this, masterGeneral] {
            table_ = masterGeneral;
            search_.last = 0;
            fromGeneral_ = true;
            list();
        });
        platform::on(button, &QPushButton::clicked, this, [button] { button->hide(); });
    }

    void list()
    {
        rows_.show(cercaCorredors(table_, search_));
        setTitle(table_.title(), text::ridersListed.with(int(rows_.entries().size())));
        const auto last = std::ranges::find(rows_.entries(), search_.last, &FoundRider::id);
        grid_->goTo(last == rows_.entries().end() ? 0 : int(last - rows_.entries().begin()));
        // Where nobody is listed, Enter leaves.
        rows_.entries().empty() ? choose_->setFocus() : grid_->setFocus();
    }

    void choose()
    {
        const FoundRider* current = rows_.at(grid_->currentRow());
        const auto rider = current ? racedata::findRider(table_.database(), table_.name(), current->id) : std::nullopt;
        close();
        answered_ = true;
        picked_(rider ? std::optional(PickedRider{*rider, fromGeneral_}) : std::nullopt);
    }

    RiderTable table_;
    RiderSearch search_;
    platform::Reply<std::optional<PickedRider>> picked_;
    bool answered_ = false;
    bool fromGeneral_ = false;
    platform::Rows<FoundRider> rows_;
    platform::Grid* grid_;
    QPushButton* choose_;
};

}

platform::Window& pickRider(QWidget* opener, const RiderTable& table, const RiderSearch& search,
    platform::Reply<std::optional<PickedRider>> picked, const std::optional<RiderTable>& masterGeneral)
{
    auto* picker = new FormSelCognoms(opener, table, search, std::move(picked), masterGeneral);
    platform::Window::open(picker);
    return *picker;
}

}
