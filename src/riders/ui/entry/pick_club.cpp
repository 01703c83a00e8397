#include "riders/ui/entry/pick_club.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "racedata/clubs/clubs.h"
#include "racedata/clubs/same_club.h"
#include "racedata/texts.h"
#include "riders/texts.h"

#include <QPushButton>
#include <QVBoxLayout>

namespace riders {

namespace {

std::vector<platform::Column<FoundClub>> columns(const ClubSearch& search)
{
    std::vector<platform::Column<FoundClub>> all = {
        {text::club, 28, Qt::AlignLeft, [](const FoundClub& c) { return c.club; }},
        {text::publicitat, 0, Qt::AlignLeft, [](const FoundClub& c) { return c.publicitat; }},
        {text::ridersOfClub, 10, Qt::AlignRight, [](const FoundClub& c) { return QString::number(c.corredors); }},
    };
    if (search.by == ClubSearch::By::onlyClub) {
        all.erase(all.begin() + 1);
        all.front().width = 0;
    }
    return all;
}

/// Lists the clubs; what happens to the chosen one is up to the classes below.
class FormSelEquips : public platform::Window {
public:
    FormSelEquips(QWidget* opener, const ClubTables& tables, const ClubSearch& search, const platform::Text& action)
        : Window("FormSelEquips", opener)
        , tables_(tables)
        , table_(tables.listed)
        , search_(search)
        , rows_(columns(search))
        , grid_(new platform::Grid("DataGrid1"))
    {
        grid_->setRows(&rows_);
        body()->addWidget(grid_);
        platform::on(grid_, &platform::Grid::chosen, this, [this] { enterRow(); });
        if (tables.other)
            change_ = addButton("Command3", tables.other->title(), Role::aside, [this] { changeTable(); });
        if (tables.masterGeneral && !tables.masterGeneral->isSameAs(tables.listed))
            addButton("Command4", text::masterPrincipal, Role::aside,
                [this, general = *tables.masterGeneral] { list(general); });
        addButton("Command2", text::sortida, Role::quiet, [this] { close(); });
        choose_ = addButton("Command1", action, Role::main, [this] { choose(); });
        setBandNote(text::escSortir);
        resize(860, 560);
        list(table_);
    }

protected:
    virtual void chosen(const FoundClub& club) = 0;
    /// Enter or a double click in the list.
    virtual void enterRow() { choose(); }

    /// Between the two that the opener has named.
    void changeTable()
    {
        const bool showsOther = table_.isSameAs(*tables_.other);
        change_->setText(showsOther ? tables_.other->title() : tables_.listed.title());
        list(showsOther ? tables_.listed : *tables_.other);
    }

    const RiderTable& table() const { return table_; }
    const ClubSearch& search() const { return search_; }
    const std::vector<FoundClub>& clubs() const { return rows_.entries(); }

private:
    void list(const RiderTable& table)
    {
        table_ = table;
        rows_.show(cercaClubs(table_, search_));
        const bool sponsors = search_.by == ClubSearch::By::publicitat;
        const platform::Text& count
            = sponsors ? text::publicidatatsSeleccionadesQueContenen : text::clubsSeleccionatsQueContenen;
        setTitle(table_.title(), QString("%1 %2 (%3)").arg(clubs().size()).arg(count.trimmed(), search_.text));
        grid_->goTo(0);
        // Where nothing is listed, Enter leaves.
        clubs().empty() ? choose_->setFocus() : grid_->setFocus();
    }

    void choose()
    {
        if (const FoundClub* current = rows_.at(grid_->currentRow()))
            chosen(FoundClub(*current));
        else
            close();
    }

    ClubTables tables_;
    RiderTable table_;
    ClubSearch search_;
    platform::Rows<FoundClub> rows_;
    platform::Grid* grid_;
    QPushButton* choose_;
    QPushButton* change_ = nullptr;
};

class ClubPicker : public FormSelEquips {
public:
    ClubPicker(QWidget* opener, const ClubTables& tables, const ClubSearch& search,
        platform::Reply<std::optional<FoundClub>> picked)
        : FormSelEquips(opener, tables, search, text::seleccionar)
        , masterGeneral_(tables.masterGeneral)
        , picked_(std::move(picked))
    {
        if (clubs().empty() && tables.other)
            changeTable();
    }
    ~ClubPicker() override
    {
        if (!answered_)
            picked_(std::nullopt);
    }

private:
    void chosen(const FoundClub& club) override
    {
        FoundClub picked = club;
        picked.deMasterGeneral = masterGeneral_ && table().isSameAs(*masterGeneral_);
        close();
        answered_ = true;
        picked_(picked);
    }

    std::optional<RiderTable> masterGeneral_;
    platform::Reply<std::optional<FoundClub>> picked_;
    bool answered_ = false;
};

class ClubChanger : public FormSelEquips {
public:
    ClubChanger(QWidget* opener, ClubChange change, const ClubTables& tables, const ClubSearch& search,
        platform::Reply<ManyChanged> changed)
        : FormSelEquips(opener, tables, search, actionOf(change))
        , change_(change)
        , listed_(tables.listed)
        , changed_(std::move(changed))
    {
    }
    ~ClubChanger() override { changed_(outcome_); }

private:
    static const platform::Text& actionOf(ClubChange change)
    {
        const bool asksForName = change == ClubChange::nom || change == ClubChange::publicitat;
        return asksForName ? text::seleccionar : text::canviar;
    }

    void enterRow() override
    {
        if (change_ == ClubChange::unificacio)
            close();
        else if (change_ != ClubChange::fusio)
            FormSelEquips::enterRow();
    }

    void chosen(const FoundClub& club) override
    {
        switch (change_) {
        case ClubChange::nom:
            rename(club, newName(text::opcioCanviaraNomClubTotsCorredors, text::canviDeClub, club, club.club));
            break;
        case ClubChange::publicitat:
            giveSponsor(club,
                newName(
                    text::opcioCanviaraPublicitatTotsCorredors, text::canviDePublicitatAlClub, club, club.publicitat));
            break;
        case ClubChange::fusio:
            if (confirmsFor(text::compteContinuaCanviaraTotsClubsLlista, club.club, text::canviDeClub1003)) {
                outcome_ = storeMany(
                    table(), [&](auto& transaction) { return fusionaClubs(transaction, table(), clubs(), club.club); });
                for (const FoundClub& merged : clubs())
                    outcome_.remarks.append(whoseSponsorStays(table(), merged.club, club.club));
            }
            break;
        case ClubChange::unificacio:
            if (confirmsFor(text::compteContinuaCanviaraTotesPublicitats,
                    club.club + u' ' + text::per.trimmed() + u' ' + club.publicitat, text::canviDePublicitat))
                giveSponsor(club, club.publicitat);
            break;
        }
        close();
    }

    QString newName(
        const platform::Text& question, const platform::Text& title, const FoundClub& club, const QString& now)
    {
        const auto answer = platform::askForText(
            this, {question, now, title + "  " + club.club, question + "  " + club.club, racedata::clubWidth});
        return answer.value_or(QString()).trimmed().toUpper();
    }

    bool confirmsFor(const platform::Text& question, const QString& about, const platform::Text& title)
    {
        return platform::confirms(this, question, title, question.trimmed() + u' ' + about);
    }

    void rename(const FoundClub& club, const QString& name)
    {
        if (name.isEmpty())
            return;
        outcome_
            = storeMany(listed_, [&](auto& transaction) { return canviaClub(transaction, listed_, club.club, name); });
        outcome_.remarks.append(whoseSponsorStays(listed_, club.club, name));
    }

    void giveSponsor(const FoundClub& club, const QString& sponsor)
    {
        if (!sponsor.isEmpty())
            outcome_ = storeMany(listed_, [&](auto& transaction) {
                return racedata::posaPublicitat(transaction, listed_.name(), club.club, search().categories, sponsor);
            });
    }

    ClubChange change_;
    RiderTable listed_;
    ManyChanged outcome_;
    platform::Reply<ManyChanged> changed_;
};

}

platform::Window& pickClub(QWidget* opener, const ClubTables& tables, const ClubSearch& search,
    platform::Reply<std::optional<FoundClub>> picked)
{
    auto* picker = new ClubPicker(opener, tables, search, std::move(picked));
    platform::Window::open(picker);
    return *picker;
}

void changeClub(QWidget* opener, ClubChange change, const ClubTables& tables, const ClubSearch& search,
    platform::Reply<ManyChanged> changed)
{
    platform::Window::open(new ClubChanger(opener, change, tables, search, std::move(changed)));
}

}
