#include "setup/ui/race/form_dades_inicials.h"

#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "common/ui/leave_unstored.h"
#include "common/ui/loss_question.h"
#include "common/ui/move_race.h"
#include "common/ui/small_programs.h"
#include "common/values/dates.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/captions.h"
#include "platform/text/dotted.h"
#include "platform/ui/boxes/arrow_keys.h"
#include "platform/ui/boxes/enter_key.h"
#include "printing/ui/form_rich_text.h"
#include "racedata/categories/category_table.h"
#include "setup/office/race_classes.h"
#include "setup/race/damaged_files.h"
#include "setup/race/new_race.h"
#include "setup/race/pass_orders.h"
#include "setup/race/store_race.h"
#include "setup/texts.h"
#include "setup/ties/tie_break_preset.h"
#include "setup/ui/categories/form_categories.h"
#include "setup/ui/categories/form_fer_clas.h"
#include "setup/ui/laps/form_btt.h"
#include "setup/ui/panels/classifications_panel.h"
#include "setup/ui/panels/course_panel.h"
#include "setup/ui/panels/kind_panel.h"
#include "setup/ui/panels/organisation_panel.h"
#include "setup/ui/panels/print_panel.h"
#include "setup/ui/panels/prizes_panel.h"
#include "setup/ui/panels/riders_panel.h"
#include "setup/ui/race/datos_muntanya.h"
#include "setup/ui/race/formescuelas.h"
#include "setup/ui/race/proves_pista.h"
#include "setup/ui/scales/premis_cursa.h"
#include "setup/ui/ties/datos_desempates.h"

#include <QKeyEvent>
#include <QPushButton>
#include <QTimer>
#include <QVBoxLayout>

namespace setup {

namespace {

/// What the window of a race's settings is called outside series.
QString kindOfMeeting(const common::Race& race)
{
    if (race.isTrackMeeting())
        return text::reunioDePista;
    switch (race.installation().sport()) {
    case common::Sport::triathlon:
        return text::probesDeTriatlo;
    case common::Sport::duathlon:
        return text::probesDeDuatlo;
    case common::Sport::mountain:
        return text::carreresDeMuntanya;
    default:
        return text::tascorUnDia;
    }
}

}

FormDadesInicials::FormDadesInicials(
    std::shared_ptr<common::Race> shared, platform::Reply<common::NextJob> closed, QWidget* opener)
    : JobWindow("FormDadesInicials", std::move(shared), std::move(closed), opener)
    , isNew_(esCursaNova(race()))
    , wasDivided_(isDivided(race().kind()))
{
    setBandNote(text::dataActual + common::dayText(QDate::currentDate()));
    const auto add = [this](const QString& word) { say(said().isEmpty() ? word : said() + u'\n' + word); };
    if (isNew_)
        valorsCursaNova(race(), add);
    readSeries(add);
    if (!isNew_)
        for (const QString& fault : damagedFiles(race()) + damagedTieBreaks(race()))
            add(fault);
    opened_ = RaceEntries::of(race());
    layOut();
    restore();
    resize(1280, 700);
    // The races of a series begin with their rules.
    if (isNew_ && race().record().isInSeries() && !race().isTrackMeeting())
        QTimer::singleShot(
            0, this, [this] { platform::guarded(this, [this] { openSideWindow([this] { return tieBreaks(); }); }); });
}

void FormDadesInicials::readSeries(const std::function<void(const QString&)>& add)
{
    if (!race().record().isInSeries())
        return;
    try {
        series_ = common::readSeriesRecord(race().folderAround());
    } catch (const platform::Failure& failure) {
        if (!isNew_)
            add(failure.message());
    }
}

void FormDadesInicials::layOut()
{
    const bool inSeries = race().record().isInSeries();
    kind_ = new KindPanel(race().installation(),
        inSeries ? text::challengePor + series_.tipus : text::tipusDeCursa + race().record().nomCarpetaLlista);
    course_ = new CoursePanel;
    classifications_ = new ClassificationsPanel;
    auto* organisation = new OrganisationPanel(race().installation());
    auto* riders = new RidersPanel(race());
    auto* printing = new PrintPanel(race().installation());
    auto* prizes = new PrizesPanel(race());
    panels_ = {organisation, kind_, course_, classifications_, riders, printing, prizes};

    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    body()->addLayout(columns, 1);
    QVBoxLayout* column[3];
    for (QVBoxLayout*& one : column) {
        one = new QVBoxLayout;
        columns->addLayout(one, 1);
    }
    column[0]->addWidget(organisation);
    column[0]->addWidget(kind_);
    column[1]->addWidget(course_);
    column[1]->addWidget(classifications_);
    column[2]->addWidget(riders);
    column[2]->addWidget(prizes);
    column[2]->addWidget(printing);
    for (QVBoxLayout* one : column)
        one->addStretch(1);

    opens(kind_->tieBreaksButton(), [this] { return tieBreaks(); });
    opens(prizes->prizesButton(), [this, prizes] {
        return new PremisCursa(sharedRace(), {this, [prizes] { prizes->showTotal(); }}, this);
    });
    opens(riders->categoriesButton(), [this] { return categories(); });
    for (int i = 0; i < ClassificationsPanel::ofPasses; ++i)
        opens(classifications_->passesButton(i), [this, i] { return new Datos_Muntanya(sharedRace(), i, {}, this); });
    opens(course_->circuitButton(), [this] { return circuitData(); });
    opens(course_->eventsButton(), [this] { return new ProvesPista(sharedRace(), {}, this); });
    opens(classifications_->selectionButton(), [this] { return new FormFerClas(sharedRace(), {}, this); });

    for (auto* list : findChildren<platform::ChoiceBox*>())
        list->ignoreLetters();
    auto* arrows = new platform::ArrowKeys(this);
    for (const Panel* panel : panels_)
        for (auto* box : panel->findChildren<platform::EntryBox*>())
            // The class has a list of its own to go through.
            if (!qobject_cast<QComboBox*>(box->parentWidget()))
                arrows->add(box);

    classifications_->printsBasque = [this, printing] {
        printing->collect(entries_);
        return entries_.record.idiomaImpresio == u"euskera";
    };
    kind_->kindChanged = [this] { changeKind(); };
    kind_->prologueChanged = [this](bool prologue) { desaProleg(race(), prologue); };
    addButton("Image2", text::ruleBook, Role::quiet, [this] { openRuleBook(); });
    addButton(common::pocketCalculator("Image1", text::pocketCalculator));
    addButton("Command3", text::restaurar, Role::quiet, [this] {
        say({});
        restore();
    })->setToolTip(text::restauraDadesAnteriorsEntradaFormulari);
    continue_ = addButton("Command5", text::continuar, Role::main, [this] { close(); });
}

/// The one for the character of the race on screen.
void FormDadesInicials::openRuleBook()
{
    collect();
    const bool international = entries_.record.caracterProva == caracters[2];
    const QString name = international ? "UCI" : entries_.record.caracterProva;
    const common::Folders& folders = race().installation().folders();
    open(new printing::FormRichText(folders, {race().installation().helpFile(name + ".rtf"), text::ruleBook}, this));
}

void FormDadesInicials::opens(QPushButton* button, std::function<Window*()> make)
{
    platform::on(button, &QPushButton::clicked, this, [this, make = std::move(make)] { openSideWindow(make); });
}

void FormDadesInicials::openSideWindow(const std::function<Window*()>& make)
{
    storeKind();
    open(make());
}

platform::Window* FormDadesInicials::tieBreaks()
{
    sawTieBreaks_ = true;
    return new DatosDesempates(sharedRace(), {}, this);
}

bool FormDadesInicials::hasLapGroups() const
{
    return Offer::to(entries_.occasion(race())).distancies == Distances::lapGroups;
}

platform::Window* FormDadesInicials::circuitData()
{
    if (hasLapGroups())
        return new FormBTT(sharedRace(), {}, this);
    return new Formescuelas(sharedRace(), {}, this);
}

platform::Window* FormDadesInicials::categories()
{
    const auto stored
        = [this] { return racedata::readRows<racedata::Category>(race().database(), tables::categories); };
    const auto takeOver = [this, stored, before = stored()] {
        if (stored() != before)
            handOnCategories(race());
        const QString remark = actualitzaCategories(race());
        collect();
        display();
        if (!remark.isEmpty())
            platform::tell(this, remark);
    };
    return new FormCategories(race().database().path(), {this, takeOver}, this);
}

bool FormDadesInicials::lacksTieBreaks() const
{
    const bool isAsked = !race().isTrackMeeting() && race().installation().sport() == common::Sport::cycling;
    return isNew_ && isAsked && !sawTieBreaks_;
}

void FormDadesInicials::refresh(common::Changes)
{
    const bool inSeries = race().record().isInSeries();
    const QString meeting = inSeries ? series_.nomChallenge : kindOfMeeting(race());
    setTitle(race().record().titolCursa, platform::dotted({platform::caption(text::dadesDeLaCursa), meeting}));
}

void FormDadesInicials::display()
{
    const Occasion occasion = entries_.occasion(race());
    const Offer offer = Offer::to(occasion);
    for (Panel* panel : panels_)
        panel->display(entries_, offer);
    course_->circuitButton()->setText(circuitCaption(occasion.kind.category).trimmed());
}

void FormDadesInicials::collect()
{
    for (const Panel* panel : panels_)
        panel->collect(entries_);
}

/// What was entered here, on top of what others have stored meanwhile. Gives what of it was refused.
common::TypedOver FormDadesInicials::takeEntries()
{
    collect();
    race().lookForForeignChanges();
    const RaceEntries now = RaceEntries::of(race());
    common::TypedOver refused;
    entries_ = entries_.changesSince(stored_, now, race(), refused);
    entries_.settle(race());
    stored_ = now;
    display();
    return refused;
}

void FormDadesInicials::storeKind()
{
    if (const auto refused = takeEntries(); !refused.isEmpty())
        platform::tell(this, refused.words());
    const QString remark = desaTipus(race(), entries_);
    stored_ = RaceEntries::of(race());
    wasDivided_ = wasDivided_ || isDivided(race().kind());
    if (!remark.isEmpty())
        platform::tell(this, remark);
}

/// The type of race stays as it is stored: its tie-break rules are in force already.
void FormDadesInicials::restore()
{
    entries_ = stored_ = RaceEntries::of(race());
    entries_.takeChoicesOf(opened_, race());
    display();
    refresh(common::Change::settings);
}

/// Enter goes on: whoever chooses a type mostly sets up a new race.
bool FormDadesInicials::agreesToNewTieBreaks()
{
    return platform::agrees(this,
        {text::compteCanviarModalitatCursaCarreguen, {}, text::possibleModificacioDeDesempats,
            {platform::Answer::ok, platform::Answer::cancel}, platform::Answer::ok});
}

void FormDadesInicials::changeKind()
{
    const QString category = entries_.record.categoriaCursa;
    const QString type = entries_.record.modalitat;
    const bool hadLapGroups = hasLapGroups();
    collect();
    const bool isOtherTypeChosen = entries_.record.modalitat != type; // a category may bring one, too
    if (isOtherTypeChosen && !agreesToNewTieBreaks()) {
        entries_.record.modalitat = type;
        return display();
    }
    entries_.settle(race());
    display();
    if (isOtherTypeChosen) {
        const Occasion before = Occasion::of(race());
        storeKind();
        takeRulesOfType(race(), before);
        takeTeamRule(race());
    }
    if (hasLapGroups() && (!hadLapGroups || entries_.record.categoriaCursa != category))
        openSideWindow([this] { return circuitData(); });
}

void FormDadesInicials::keyPressEvent(QKeyEvent* event)
{
    const auto isOnButton = [this] { return qobject_cast<QPushButton*>(focusWidget()) != nullptr; };
    if (!platform::isEnter(*event) || isOnButton())
        return JobWindow::keyPressEvent(event);
    // On a button the next Enter would open its window, so Enter passes all but the last one.
    while (focusNextChild() && isOnButton() && focusWidget() != continue_) { }
}

bool FormDadesInicials::refuse(const QString& reason, QWidget* box)
{
    say(reason, box);
    if (box)
        box->setFocus();
    return false;
}

bool FormDadesInicials::accept()
{
    say({});
    if (const auto refused = takeEntries(); !refused.isEmpty())
        return refuse(refused.words(), nullptr);
    for (const Finding& finding : findings(entries_, Offer::to(entries_.occasion(race()))))
        for (const Panel* panel : panels_)
            if (QWidget* box = panel->boxOf(finding.field))
                return refuse(finding.message, box);
    const QDate date = common::parseDate(entries_.data).value();
    if (const QString fault = faultOfDate(race(), date); !fault.isEmpty())
        return refuse(fault, panels_.front()->boxOf(Field::data));
    if (folderOn(race(), date) != race().folder() && !common::mayMove(this, race().isOpenElsewhere()))
        return refuse({}, panels_.front()->boxOf(Field::data));
    const auto loss = [this] {
        const QStringList lost = enteredPassesLost(race(), entries_.record);
        return lost.isEmpty() ? common::Loss() : common::Loss{text::enteredPassesGo.with(lost.join("; ")), lost};
    };
    QString remark;
    if (!common::takesAway(this, race().database(), {text::enteredPassesGo, {}, loss},
            [&] { remark = desaDadesCursa(race(), entries_, wasDivided_); }))
        return false;
    // From here on everything is stored.
    platform::guarded(this, [this] { escriureCapcalera(race(), race().record()); });
    if (!remark.isEmpty())
        platform::tell(this, remark);
    const bool asksForLaps = !toldOfLaps_ && lacksLaps(race());
    if (!lacksTieBreaks() && !asksForLaps)
        return true;
    opened_ = RaceEntries::of(race());
    restore();
    if (lacksTieBreaks()) {
        openSideWindow([this] { return tieBreaks(); });
        return false;
    }
    toldOfLaps_ = true;
    QPushButton* laps = course_->circuitButton();
    return refuse(text::lapsNotEntered.with(laps->text()), laps);
}

bool FormDadesInicials::mayClose()
{
    try {
        accepted_ = accepted_ || accept();
        return accepted_;
    } catch (const platform::Failure& failure) {
        return common::leavesUnstored(this, failure.message());
    }
}

}
