#include "riders/ui/entry/entry_sheets.h"

#include "common/ui/small_programs.h"
#include "platform/ui/boxes/arrow_keys.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/controls/options.h"
#include "platform/ui/windows/dialog_keys.h"
#include "platform/ui/windows/window.h"
#include "racedata/categories/category_of_rider.h"
#include "riders/entry/category_choice.h"
#include "riders/entry/uci_code.h"
#include "riders/texts.h"
#include "riders/ui/entry/club_panel.h"
#include "riders/ui/entry/identity_panel.h"
#include "riders/ui/entry/marks_panel.h"
#include "riders/ui/entry/registration_panel.h"
#include "setup/texts.h"

#include <QKeyEvent>
#include <QVBoxLayout>

namespace riders {

using platform::EntryBox;
using platform::named;
using platform::on;

EntrySheets::EntrySheets(RiderEntry& entry)
    : entry_(entry)
{
    layOut();
    layRoute();
    followArrows();
}

void EntrySheets::layOut()
{
    const EntryOffer& offer = entry_.offer();
    identity_ = new IdentityPanel(boxes_, offer);
    club_ = new ClubPanel(boxes_, offer);
    auto* registration = new RegistrationPanel;
    auto* marks = new MarksPanel(offer);
    marks->setEnabled(entry_.table().isRace());

    auto* further = new EntryPanel(text::furtherData);
    boxes_["difTemps"]->setPlaceholderText(text::hMmSs);
    further->addField(0, text::tempsRetrasSortida, boxes_["difTemps"]);
    further->addField(1, text::idOcisport, boxes_["idOCI"]);
    further->addField(2, text::codiPagament, boxes_["codiPagament"]);
    further->addField(3, text::puntsUci, boxes_["puntsUCI"]);
    for (const char* column : {"difTemps", "idOCI", "codiPagament", "puntsUCI", "nTransponder", "caducitat"})
        boxes_[column]->setMinimumWidth(110);
    if (const auto calculator = common::pocketCalculator("Image1", text::pocketCalculator); calculator.isOn()) {
        auto* button = named(new platform::Button(calculator.caption), calculator.name);
        further->addCommand(4, button);
        on(button, &QPushButton::clicked, this, calculator.run);
    }
    auto* chip = named(new EntryPanel(text::transponder), "Frame3");
    boxes_["caducitat"]->setPlaceholderText("aaaa-mm-dd");
    chip->addField(0, text::nTransponder, boxes_["nTransponder"]);
    chip->addField(1, text::dataCaducitat, boxes_["caducitat"]);
    chip->addField(2, text::nCurtTransponder, boxes_["nCurtTransponder"]);

    sanction_ = platform::as("message", named(new QLabel, "Label5"));
    auto* whole = new QVBoxLayout(this);
    whole->setContentsMargins({});
    whole->setSpacing(8);
    whole->addWidget(sanction_);
    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    whole->addLayout(columns, 1);
    const std::pair<std::vector<EntryPanel*>, int> sheets[]
        = {{{identity_, club_}, 5}, {{registration, marks}, 3}, {{further, chip}, 3}};
    for (const auto& [panels, stretch] : sheets) {
        auto* column = new QVBoxLayout;
        columns->addLayout(column, stretch);
        for (EntryPanel* panel : panels) {
            column->addWidget(panel);
            panel->edit = [this](const auto& rule) { edit(rule); };
            panels_.push_back(panel);
        }
        column->addStretch(1);
    }

    identity_->alignWith(*club_);
    further->alignWith(*chip);
}

void EntrySheets::layRoute()
{
    route_ = {box("dorsal"), box("nom"), box("cognom1"), box("cognom2"), box("llicencia"), box("DNI"),
        identity_->nation(), box("codiUCI"), identity_->category(), box("club"), box("publicitat"), box("abrClub"),
        club_->federation(), box("eMail"), box("mobil"), box("difTemps"), box("idOCI"), box("codiPagament"),
        box("puntsUCI"), box("nTransponder"), box("caducitat"), box("nCurtTransponder")};
    for (QWidget* control : route_)
        control->installEventFilter(this);
    // Tab leads the same way, and to all else behind: a name that is typed without looking up must reach no button.
    for (size_t next = 1; next < route_.size(); ++next)
        setTabOrder(route_[next - 1], route_[next]);
    on(identity_->nation(), &QComboBox::activated, this,
        [this] { edit([this](Rider&) { entry_.chooseNation(identity_->nation()->text()); }); });
    // The Enter that chooses in an open list leads on as well.
    for (platform::ChoiceBox* choice : {identity_->nation(), identity_->category()})
        on(choice, &QComboBox::activated, this, [this, choice] { leadOn(choice); });
    identity_->sex()->changed = [this] { platform::guarded(window(), [this] { followBirth(); }); };
}

QWidget* EntrySheets::controlOf(const QString& column) const
{
    if (column == "nacio")
        return identity_->nation();
    if (column == "categoria")
        return identity_->category();
    return column == "federacio" ? static_cast<QWidget*>(club_->federation()) : box(column);
}

void EntrySheets::endRouteAt(QWidget* button)
{
    end_ = button;
}

QWidget* EntrySheets::nextOnRoute(const QObject* from) const
{
    const auto place = std::find(route_.begin(), route_.end(), from);
    const auto next = place == route_.end()
        ? place
        : std::find_if(place + 1, route_.end(), [](const QWidget* control) { return control->isEnabled(); });
    return next == route_.end() ? nullptr : *next;
}

bool EntrySheets::isMissing(const QWidget* box) const
{
    return std::ranges::any_of(
        entry_.missingColumns(), [&](const QString& column) { return controlOf(column) == box; });
}

QWidget* EntrySheets::nextMissing(const QObject* from) const
{
    QWidget* next = nextOnRoute(from);
    while (next && !isMissing(next))
        next = nextOnRoute(next);
    return next;
}

bool EntrySheets::leadOn(const QWidget* from)
{
    if (std::ranges::find(route_, from) == route_.end())
        return false;
    // The boxes behind the sponsor are rarely needed; Tab reaches them.
    QWidget* next = from == boxes_["publicitat"] ? nullptr : nextOnRoute(from);
    if (from == std::exchange(refused_, nullptr))
        next = refused_ = nextMissing(from);
    (next ? next : end_)->setFocus(Qt::TabFocusReason);
    return true;
}

/// They go round among the boxes that every rider needs, and among the others.
void EntrySheets::followArrows()
{
    auto* arrows = new platform::ArrowKeys(this);
    for (QWidget* control : route_) {
        if (qobject_cast<EntryBox*>(control) && (control != boxes_["dorsal"] || entry_.offer().proposesBib))
            arrows->add(control);
        if (control == boxes_["abrClub"])
            arrows = new platform::ArrowKeys(this);
    }
}

void EntrySheets::display()
{
    boxes_.display(entry_.typed);
    for (EntryPanel* panel : panels_)
        panel->display(entry_);
    showChanges();
    const auto end = entry_.sanctionEnd();
    sanction_->setText(end ? text::sanctionedUntil.with(end->toString("dd/MM/yyyy")) : QString());
    sanction_->setVisible(end.has_value());
    displayed();
}

void EntrySheets::collect()
{
    const QString codeBefore = entry_.typed.codiUCI;
    boxes_.collect(entry_.typed);
    for (EntryPanel* panel : panels_)
        panel->collect(entry_.typed);
    entry_.followCode(codeBefore);
}

void EntrySheets::edit(const std::function<void(Rider&)>& rule)
{
    collect();
    rule(entry_.typed);
    display();
}

void EntrySheets::showChanges()
{
    const auto mark = [this](QWidget* control, const QString& column) {
        const bool changed = !entry_.isNew() && entry_.isChanged(*racedata::findColumn<Rider>(column));
        platform::setState(control, "changed", changed);
    };
    for (const auto& [column, box] : boxes_.all())
        mark(box, column);
    mark(identity_->nation(), "nacio");
    mark(identity_->category(), "categoria");
    mark(club_->federation(), "federacio");
    // Who has neither a chip nor a date has nothing that could be out of date.
    const bool hasChip = !entry_.typed.nTransponder.trimmed().isEmpty() || !boxes_["caducitat"]->text().isEmpty();
    platform::setState(
        boxes_["caducitat"], "expired", hasChip && isExpired(entry_.typed.caducitat, entry_.offer().chipDay));
}

bool EntrySheets::eventFilter(QObject* control, QEvent* event)
{
    const bool ofClub = control == boxes_["club"] || control == boxes_["publicitat"];
    const auto isShift = [event] {
        const int key = static_cast<QKeyEvent*>(event)->key();
        return key == Qt::Key_Shift || key == Qt::Key_Control;
    };
    const auto pick = [&](bool thenEnter) {
        platform::guarded(window(), [&] { clubWanted(control == boxes_["club"] ? "club" : "publicitat", thenEnter); });
    };
    switch (event->type()) {
    case QEvent::FocusIn:
        platform::guarded(window(), [&] { propose(control); });
        // Only the bib and what was sought in the list are typed over; else one goes on where the text ends.
        if (auto* box = qobject_cast<EntryBox*>(control);
            box && box != boxes_["dorsal"] && !entry_.isSought(box->text()))
            return takeFocusAtEnd(box, static_cast<QFocusEvent*>(event));
        break;
    case QEvent::FocusOut:
        platform::guarded(window(), [&] { leaveBox(control); });
        break;
    case QEvent::KeyPress:
        alone_ = isShift();
        break;
    case QEvent::KeyRelease:
        if (ofClub && isShift() && std::exchange(alone_, false)
            && platform::wasPressedAlone(*static_cast<QKeyEvent*>(event)))
            pick(false);
        break;
    case QEvent::MouseButtonPress:
        alone_ = false;
        break;
    case QEvent::MouseButtonDblClick:
        if (!qobject_cast<EntryBox*>(control))
            break;
        ofClub ? pick(true) : platform::pressEnter(static_cast<QWidget*>(control));
        return true;
    default:
        break;
    }
    return QWidget::eventFilter(control, event);
}

void EntrySheets::propose(const QObject* control)
{
    if (!entry_.isNew())
        return;
    if (control == identity_->nation() && entry_.typed.nacio.isEmpty())
        edit([](Rider& rider) { chooseNation(rider, usualNation); });
    if (control == identity_->category() && entry_.typed.categoria.isEmpty())
        proposeCategory();
}

void EntrySheets::proposeCategory()
{
    edit([this](Rider& rider) {
        const EntryOffer& offer = entry_.offer();
        proposed_ = categoryByBirthYear(offer.categories, rider.codiUCI, offer.season, rider.sexe, offer.raced);
        riders::proposeCategory(rider, proposed_);
    });
}

void EntrySheets::fillForNow(const common::CategorySet& inView)
{
    edit([&](const Rider& rider) {
        const QString category = entry_.offer().firstCategory(inView, rider.sexe);
        if (entry_.fillForNow(category))
            proposed_ = category;
    });
}

void EntrySheets::followBirth()
{
    if (racedata::anyNaixement(entry_.typed.codiUCI) && entry_.isNew() && !entry_.takenFrom() && !proposed_.isEmpty()
        && entry_.typed.categoria == proposed_)
        proposeCategory();
}

void EntrySheets::leaveBox(QObject* control)
{
    collect();
    if (control == boxes_["club"])
        entry_.followClub();
    if (control == boxes_["publicitat"])
        entry_.followSponsor();
    if (control == boxes_["codiUCI"]) {
        identity_->display(entry_);
        followBirth();
    }
    boxes_.display(entry_.typed);
    showChanges();
}

}
