#include "riders/ui/entry/form_entrada_dades.h"

#include "platform/paths.h"
#include "platform/programs.h"
#include "platform/ui/arrow_keys.h"
#include "platform/ui/choice_box.h"
#include "printing/texts.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "riders/ui/entry/club_panel.h"
#include "riders/ui/entry/identity_panel.h"
#include "riders/ui/entry/marks_panel.h"
#include "riders/ui/entry/registration_panel.h"
#include "setup/texts.h"
#include "setup/ui/office/form_cabezal.h"

#include <QComboBox>
#include <QImageReader>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

namespace riders {

using platform::EntryBox;
using platform::named;
using platform::on;

FormEntradaDades::FormEntradaDades(const RiderTable& table, const common::Installation& installation,
    const EntryRequest& request, platform::Reply<int> closed, QWidget* opener, std::vector<int> others)
    : Window("FormEntradaDades", opener)
    , entry_(table, installation)
    , request_(request)
    , others_(std::move(others))
    , closed_(std::move(closed))
{
    entry_.begin(request_);
    layOut();
    QImageReader shield(
        platform::realPath(platform::joined(installation.folders().imatges, setup::shieldOf(installation))));
    shield.setScaledSize({44, 44});
    setBandPicture(QPixmap::fromImageReader(&shield));
    display();
    resize(1240, 620);
    boxes_["dorsal"]->setFocus();
    boxes_["dorsal"]->selectAll();
}

FormEntradaDades::~FormEntradaDades()
{
    closed_(entry_.stored().id);
}

void FormEntradaDades::layOut()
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
    if (const QString calculator = platform::calculator(); !calculator.isEmpty()) {
        auto* button = named(new QPushButton(text::pocketCalculator), "Image1");
        further->addCommand(4, button);
        on(button, &QPushButton::clicked, this, [calculator] { platform::startProgram(calculator); });
    }
    auto* chip = named(new EntryPanel(text::transponder), "Frame3");
    boxes_["caducitat"]->setPlaceholderText("aaaa-mm-dd");
    chip->addField(0, text::nTransponder, boxes_["nTransponder"]);
    chip->addField(1, text::dataCaducitat, boxes_["caducitat"]);
    chip->addField(2, text::nCurtTransponder, boxes_["nCurtTransponder"]);

    sanction_ = platform::as("message", named(new QLabel, "Label5"));
    body()->addWidget(sanction_);
    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    body()->addLayout(columns, 1);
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

    entry_.isNew() ? addMasterButtons() : addStepButtons();
    addButton("botoRestaurar", text::restaurar, Role::quiet, [this] {
        say({});
        entry_.restore();
        display();
    })->setToolTip(text::restauraDadesHaviaEntrarNoSha);
    addButton("botoNoValidar", text::sortirSenseModificar, Role::quiet, [this] {
        close();
    })->setToolTip(text::surtDelFormulariSenseModificarRes);
    addButton("Command1", text::desar, Role::quiet, [this] {
        store();
    })->setToolTip(text::gravaDadesActualmenteHaFormulari);
    continue_ = addButton("botoValidarDades", text::continuar, Role::main, [this] { store([this] { close(); }); });
    continue_->setToolTip(text::surtGravantLesModificacionsEfectuades);
    followEnter();
    followArrows();
}

void FormEntradaDades::addStepButtons()
{
    const struct {
        const char* name;
        const char* face;
        platform::Text explanation;
        Step step;
    } buttons[] = {
        {"boto1", "l<<", text::vaAlPrimerRegistreGravantActual, Step::first},
        {"boto2", "<", text::vaAlRegistreAnteriorGravantActual, Step::previous},
        {"boto3", ">", text::vaAlSeguentRegistreGravantActual, Step::next},
        {"boto4", ">>l", text::vaAUtimRegistreGravantActual, Step::last},
    };
    for (const auto& button : buttons) {
        auto* control = named(new QPushButton(button.face), button.name);
        control->setToolTip(button.explanation);
        control->setDisabled(others_.empty());
        identity_->addCommand(control);
        on(control, &QPushButton::clicked, this, [this, step = button.step] { go(step); });
    }
}

void FormEntradaDades::addMasterButtons()
{
    if (entry_.masters().empty())
        return;
    using Master = RiderEntry::BibMaster;
    const std::tuple<platform::Text, platform::Text, Master> masters[]
        = {{text::masterPrincipal, text::vuscaElDorsalAlMasterPrincipal, Master::principal},
            {text::masterChallenge, text::vuscaDorsalMasterChallenge, Master::challenge}};
    for (const auto& [caption, explanation, master] : masters) {
        auto* button = named(new QPushButton(caption.trimmed()), "Command4", int(master));
        button->setToolTip(explanation);
        button->setEnabled(master == Master::principal || entry_.offer().inSeries);
        identity_->addCommand(button);
        on(button, &QPushButton::clicked, this, [this, which = master] { takeByBib(which); });
    }
    if (!entry_.table().isRace())
        return;
    auto* quick = named(new QPushButton(text::entradaRapida.trimmed()), "Command3");
    quick->setToolTip(text::entraDadesFicticiesDistingidesDorsal);
    identity_->addCommand(quick);
    on(quick, &QPushButton::clicked, this, [this] {
        const auto& categories = entry_.offer().categories;
        const QString first = categories.empty() ? QString() : categories.front().categoria;
        edit([&](Rider& rider) { fillForNow(rider, first); });
    });
}

void FormEntradaDades::followEnter()
{
    const auto box = [this](const char* column) { return boxes_[column]; };
    route_ = {box("dorsal"), box("nom"), box("cognom1"), box("cognom2"), box("llicencia"), box("DNI"),
        identity_->nation(), box("codiUCI"), identity_->category(), box("club"), box("publicitat"), box("abrClub"),
        club_->federation(), box("eMail"), box("mobil"), box("difTemps"), box("idOCI"), box("codiPagament"),
        box("puntsUCI"), box("nTransponder"), box("caducitat"), box("nCurtTransponder"), continue_};
    for (QWidget* control : route_)
        control->installEventFilter(this);
    const std::pair<const char*, void (FormEntradaDades::*)()> actions[] = {
        {"dorsal", &FormEntradaDades::enterBib},
        {"llicencia", &FormEntradaDades::enterLicence},
        {"DNI", &FormEntradaDades::enterDNI},
        {"codiUCI", &FormEntradaDades::enterUCI},
        {"publicitat", &FormEntradaDades::enterSponsor},
    };
    for (const auto& [column, action] : actions)
        on(boxes_[column], &EntryBox::entered, this, [this, act = action] { (this->*act)(); });
    on(identity_->dniButton(), &QPushButton::clicked, this, [this] {
        collect();
        if (entry_.takeDNI())
            display();
        else
            say(text::corredorNoTrobat, boxes_["llicencia"]);
    });
    on(club_->clubButton(), &QPushButton::clicked, this, [this] { pickClub("club", true); });
    on(club_->sponsorButton(), &QPushButton::clicked, this, [this] { pickClub("publicitat", true); });
}

/// They go round among the boxes that every rider needs, and among the others.
void FormEntradaDades::followArrows()
{
    auto* arrows = new platform::ArrowKeys(this);
    for (QWidget* control : route_) {
        if (qobject_cast<EntryBox*>(control) && (control != boxes_["dorsal"] || entry_.offer().proposesBib))
            arrows->add(control);
        if (control == boxes_["abrClub"])
            arrows = new platform::ArrowKeys(this);
    }
}

void FormEntradaDades::display()
{
    boxes_.display(entry_.typed);
    for (EntryPanel* panel : panels_)
        panel->display(entry_);
    showChanges();
    showOrigin();
    findChild<QPushButton*>("botoRestaurar")->setDisabled(entry_.isNew());
}

void FormEntradaDades::collect()
{
    boxes_.collect(entry_.typed);
    for (EntryPanel* panel : panels_)
        panel->collect(entry_.typed);
}

void FormEntradaDades::edit(const std::function<void(Rider&)>& rule)
{
    collect();
    rule(entry_.typed);
    display();
}

void FormEntradaDades::showChanges()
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

void FormEntradaDades::showOrigin()
{
    const Rider& rider = entry_.typed;
    const RiderTable& table = entry_.table();
    const QString race = entry_.offer().races.value(rider.numCursa - 1);
    const platform::Text& what = entry_.isNew() ? text::formatEntradaDadesNoves : text::formatEdicioDeDades;
    setTitle(table.isRace() ? text::entryOfRace.with(table.race()->record().titolCursa.trimmed()) : table.title(),
        race.isEmpty() ? what.trimmed() : what.trimmed() + "  ·  " + race);
    const QString origins[] = {text::esteCorredorNoVeCapMaster, text::esteCorredorVeMasterTorv,
        text::esteCorredorVeMaster + text::regionalFederation, text::esteCorredorVeMasterZkrPero};
    const bool known = !entry_.isNew() && rider.tarvenca >= 0 && rider.tarvenca < int(std::size(origins));
    if (entry_.takenFrom())
        setBandNote((foundBy_ + u'\n' + text::takenFromMaster.with(entry_.takenFrom()->title())).trimmed());
    else
        setBandNote(known ? origins[rider.tarvenca] : QString());
    const auto end = entry_.sanctionEnd();
    sanction_->setText(end ? text::sanctionedUntil.with(end->toString("dd/MM/yyyy")) : QString());
    sanction_->setVisible(end.has_value());
}

bool FormEntradaDades::eventFilter(QObject* control, QEvent* event)
{
    const bool ofClub = control == boxes_["club"] || control == boxes_["publicitat"];
    const auto isShift = [event] {
        const int key = static_cast<QKeyEvent*>(event)->key();
        return key == Qt::Key_Shift || key == Qt::Key_Control;
    };
    const auto pick = [&](bool thenEnter) {
        platform::guarded(this, [&] { pickClub(control == boxes_["club"] ? "club" : "publicitat", thenEnter); });
    };
    switch (event->type()) {
    case QEvent::FocusIn:
        platform::guarded(this, [&] { propose(control); });
        // Only the bib is typed over; in the other boxes one goes on where the text ends.
        if (auto* box = qobject_cast<EntryBox*>(control); box && box != boxes_["dorsal"])
            return takeFocusAtEnd(box, static_cast<QFocusEvent*>(event));
        break;
    case QEvent::FocusOut:
        platform::guarded(this, [&] { leaveBox(control); });
        break;
    case QEvent::KeyPress:
        alone_ = isShift();
        stays_ = false;
        break;
    case QEvent::KeyRelease:
        if (ofClub && isShift() && std::exchange(alone_, false))
            pick(false);
        break;
    case QEvent::MouseButtonPress:
        alone_ = false;
        break;
    case QEvent::MouseButtonDblClick:
        if (!qobject_cast<EntryBox*>(control))
            break;
        ofClub ? pick(true) : pressEnter(static_cast<QWidget*>(control));
        return true;
    default:
        break;
    }
    return Window::eventFilter(control, event);
}

void FormEntradaDades::propose(const QObject* control)
{
    if (!entry_.isNew())
        return;
    if (control == identity_->nation() && entry_.typed.nacio.isEmpty())
        edit([](Rider& rider) { chooseNation(rider, "ESP"); });
    if (control == identity_->category() && entry_.typed.categoria.isEmpty())
        edit([this](Rider& rider) {
            chooseCategory(
                rider, categoryByBirthYear(entry_.offer().categories, rider.codiUCI, QDate::currentDate().year()));
        });
}

void FormEntradaDades::leaveBox(QObject* control)
{
    collect();
    if (control == boxes_["club"] || control == boxes_["publicitat"])
        entry_.followSponsor();
    boxes_.display(entry_.typed);
    showChanges();
}

void FormEntradaDades::keyPressEvent(QKeyEvent* event)
{
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (enter && std::exchange(stays_, false))
        return;
    QWidget* focus = focusWidget();
    if (enter && focus != continue_ && std::find(route_.begin(), route_.end(), focus) != route_.end())
        leadOn(focus);
    else
        Window::keyPressEvent(event);
}

void FormEntradaDades::leave()
{
    collect();
    if (!entry_.isTouched() || platform::agrees(this, {text::dropTypedRider}))
        close();
}

void FormEntradaDades::leadOn(const QWidget* from)
{
    // The boxes behind the sponsor are rarely needed; Tab reaches them.
    if (from == boxes_["publicitat"])
        return continue_->setFocus(Qt::TabFocusReason);
    auto next = std::find(route_.begin(), route_.end(), from);
    do
        ++next;
    while (!(*next)->isEnabled());
    (*next)->setFocus(Qt::TabFocusReason);
}

}
