#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/paths.h"
#include "platform/ui/background.h"
#include "racedata/backups.h"
#include "racedata/bibs.h"
#include "racedata/licence_files.h"
#include "racedata/marks.h"
#include "racedata/race_categories.h"
#include "racedata/team_table.h"
#include "racedata/texts.h"
#include "riders/bulk_changes.h"
#include "riders/texts.h"
#include "riders/ui/form_entrada_directors.h"
#include "riders/ui/form_llistat_master.h"
#include "riders/ui/list_grid.h"
#include "setup/ui/form_cabezal.h"

/// What the rider list does with many riders, or with the whole table.
namespace riders {

using platform::Transaction;

void FormLlistatMaster::run(const MenuEntry& entry)
{
    switch (entry.command) {
    case Command::none:
        return;
    case Command::showCategories:
        return showCategories(entry.about);
    case Command::chooseMaster:
        useMaster(racedata::masterNamed(race(), entry.about));
        list_->refreshSetting(master_);
        return buildMenus();
    case Command::search:
        return search(listSearches().at(size_t(entry.index)));
    case Command::filter:
        return startFilter(listFilter(entry.about.toInt()));
    case Command::directors:
        return editDirectors();
    case Command::pageHeader:
        open(new setup::FormCabezal(installation_, this));
        return;
    case Command::leave:
        close();
        return;
    case Command::newRider:
    case Command::editRider:
    case Command::deleteRiders:
    case Command::changeBib:
    case Command::changeCategory:
    case Command::changeTransponder:
        return doWith(entry.command);
    case Command::changeWholeCategory:
        return changeCategory(true);
    case Command::changeClub:
    case Command::changeSponsor:
        return askForClub(entry.command);
    case Command::bulkChange:
        return changeMany(entry);
    case Command::mark:
        return mark(entry);
    case Command::numberBibs:
        return numberBibs(entry.index);
    case Command::backup:
        return backUp();
    case Command::restore:
        return restore(racedata::manualBackup, text::compteOpcioBorraraTotaAnteriorment1733);
    case Command::restoreAutomatic:
        return restore(racedata::automaticBackup, text::compteOpcioBorraraTotaBorrarBase);
    case Command::empty:
        return empty();
    case Command::loadMaster:
        return loadMaster();
    }
}

void FormLlistatMaster::showCategories(const QString& kindOfRace)
{
    const auto& database = list_->table().database();
    const common::CategorySet categories = racedata::zuzazivCategories(database, kindOfRace);
    // Where every category is open, riders with an unknown one are listed too.
    const bool all = categories.codes().size() == database.number("SELECT count(*) FROM categorias");
    list_->showCategories(all ? common::CategorySet() : categories);
    categoriesShown_ = kindOfRace;
    display();
}

void FormLlistatMaster::askForClub(Command command)
{
    const ListRow rider = grid_->current();
    const bool ofClub = command == Command::changeClub;
    const auto typed = platform::askForText(this,
        {text::entraEquipModificarBeCadenaText, rider ? (ofClub ? rider->club : rider->publicitat) : QString(),
            text::modificacioEquips.trimmed()});
    if (typed && !typed->trimmed().isEmpty())
        changeClubs(ofClub ? ClubChange::nom : ClubChange::publicitat, typed->trimmed());
}

void FormLlistatMaster::editDirectors()
{
    {
        const platform::Busy busy(this);
        race().store(
            common::Change::riders, [this](Transaction& transaction) { racedata::gravaEquips(transaction, race()); });
    }
    open(new FormEntradaDirectors(sharedRace(), {}, this));
}

void FormLlistatMaster::changeMany(const MenuEntry& entry)
{
    const BulkChange* change = bulkChange(entry.name, entry.index);
    BulkTarget target{list_->table().name(), {}};
    if (const ListRow rider = grid_->current())
        target.rider = *rider;
    if (change->question && !agrees(*change->question, *change->title, questionText(*change, target)))
        return;
    const platform::Busy busy(this);
    list_->table().store([&](Transaction& transaction) { change->run(transaction, target); });
    changed();
}

void FormLlistatMaster::mark(const MenuEntry& entry)
{
    using Question = racedata::MarkQuestion;
    const auto marks = racedata::bulkMarks(entry.about);
    const auto& mark = *std::find_if(
        marks.begin(), marks.end(), [&](const racedata::BulkMark& one) { return one.index == entry.index; });
    racedata::MarkChoice choice;
    choice.categories = list_->categories();
    if (current_)
        choice.selected = stored(current_);
    const auto ask = [this](const platform::Text& question, const platform::Text& title, const QString& preset) {
        return platform::askForText(this, {question, preset, title.trimmed()}).value_or(QString()).trimmed();
    };
    switch (mark.question) {
    case Question::none:
        break;
    case Question::lletres:
        choice.text = ask(text::indica2PrimeresLletresLlicenciaVols, text::marcarCorredorsCopesSegonsLlicencia,
            choice.selected.llicencia.left(2));
        if (choice.text.isEmpty() || choice.text.size() > 2)
            return;
        break;
    case Question::club:
        choice.text = ask(text::entraEquipModificarBeCadenaText, text::modificacioEquips, choice.selected.club);
        if (choice.text.isEmpty())
            return;
        break;
    case Question::dorsals: {
        const auto bib = [&](const platform::Text& question) {
            return platform::parseWhole(ask(question, text::marcarCopesEntreDosDorsalsDos, {})).value_or(0);
        };
        choice.primerDorsal = bib(text::posarElPrimerDorsal);
        choice.ultimDorsal = choice.primerDorsal ? bib(text::posarElSegonDorsal) : 0;
        if (choice.ultimDorsal == 0)
            return;
        break;
    }
    case Question::equips: {
        const auto path = platform::askForFile(
            this, {text::marcarCorredorsPerUnLlistatEquips, installation_.folders().masters, "Publicidades (*.csv)"});
        choice.clubs = path ? platform::readLines(*path).value_or(QStringList()) : QStringList();
        break;
    }
    }
    list_->table().store([&](Transaction& transaction) {
        racedata::marcarCorredors(transaction, list_->table().name(), entry.about, mark, choice);
    });
    changed();
}

void FormLlistatMaster::numberBibs(int kind)
{
    using racedata::Numbering;
    constexpr int highestBib = 9999;
    struct Kind {
        Numbering numbering;
        bool fromHere; ///< from the current rider on, else all
        bool asksForFirst;
        platform::Text question;
    };
    static const Kind kinds[] = {
        {Numbering::consecutive, false, false, text::opcioPosaraCorrelatiusDesde1Tots},
        {Numbering::consecutive, true, true, text::opcioPosaraPartirPosicioNoPodra},
        {Numbering::none, true, false, text::posaraElsDorsalsA0},
        {Numbering::onlyWithout, true, true, text::opcioPosaraPartirPosicioNomesCanviara},
        {Numbering::none, false, false, text::opcioPosara0TotsDorsalsNo},
    };
    const Kind& chosen = kinds[kind - 1];
    const int row = chosen.fromHere ? std::max(grid_->currentRow(), 0) : 0;
    int first = 1;
    if (chosen.asksForFirst) {
        const auto typed = platform::askForText(this, {chosen.question, {}, text::canviarDorsalValors09999.trimmed()});
        const auto bib = typed ? platform::parseWhole(*typed) : std::nullopt;
        if (!bib || *bib > highestBib)
            return;
        first = *bib;
    } else {
        const QString from = QString("%1 %2 ").arg(text::aPartirDeLaPosicio.trimmed()).arg(row + 1);
        if (!agrees(chosen.question, text::modificarDorsals,
                chosen.fromHere ? from + chosen.question.trimmed() : QString()))
            return;
    }
    std::vector<int> ids;
    for (size_t place = size_t(row); place < list_->rows().size(); ++place)
        ids.push_back(list_->rows()[place]->id);
    list_->table().store([&](Transaction& transaction) {
        racedata::numeraDorsals(transaction, list_->table().name(), ids, chosen.numbering, first, rules());
    });
    changed();
}

void FormLlistatMaster::backUp()
{
    if (!agrees(text::compteCopiaseguridadmasterSubstituira, text::creacioUnaCopiaDeSeguretat))
        return;
    list_->table().store([&](Transaction& transaction) {
        racedata::copiaSeguretatTaula(transaction, list_->table().name(), racedata::manualBackup);
    });
}

void FormLlistatMaster::restore(const QString& backup, const platform::Text& warning)
{
    if (!agrees(warning, text::substitucioBaseDadesCopiaSeguretat))
        return;
    list_->table().store([&](Transaction& transaction) {
        racedata::recuperaCopiaSeguretat(transaction, list_->table().name(), backup);
    });
    changed();
}

void FormLlistatMaster::empty()
{
    const auto question = racedata::emptyingQuestion(list_->table().title());
    using platform::Answer;
    if (!platform::agrees(this,
            {text::opcioCrearaCopiaSeguretatBorraraTotes, question.text, question.title, {Answer::ok, Answer::cancel}}))
        return;
    list_->table().store([&](Transaction& transaction) {
        racedata::buidarTaula(transaction, list_->table().name(), racedata::automaticBackup);
        if (list_->table().isRace())
            racedata::buidarTaula(transaction, "equips");
    });
    changed();
}

void FormLlistatMaster::loadMaster()
{
    const racedata::LicenceSource& source = *racedata::licenceSource(list_->table().name());
    const auto path = platform::askForFile(
        this, {text::licenceFile, installation_.folders().masters, text::fitxerDeTextTxt.trimmed() + " (*.txt)"});
    if (!path)
        return;
    const racedata::LicenceContext context{QDate::currentDate().year(), installation_.tipusDNI()};
    const QString title = text::updateMaster.with(list_->table().title());
    platform::inBackground(
        this, title,
        [path = *path, &source, context](platform::Progress&) {
            return std::make_shared<racedata::LicenceFile>(racedata::LicenceFile::read(path, source, context));
        },
        [this](const std::shared_ptr<racedata::LicenceFile>& file) { replaceMaster(file); });
}

void FormLlistatMaster::replaceMaster(const std::shared_ptr<racedata::LicenceFile>& file)
{
    if (file->riders() == 0)
        return say(text::noLicencesInFile.trimmed());
    using platform::Answer;
    const auto question = racedata::emptyingQuestion(list_->table().title(), file->source().contingut.trimmed());
    const bool hasRiders
        = list_->table().database().number("SELECT count(*) FROM " + platform::quotedName(list_->table().name())) > 0;
    if (hasRiders
        && !platform::agrees(this,
            {text::opcioCrearaCopiaSeguretatBorraraTotes, question.text, question.title, {Answer::ok, Answer::cancel}}))
        return;
    platform::inBackground(
        this, text::updateMaster.with(list_->table().title()),
        [file, masters = master_.path](platform::Progress& progress) {
            return racedata::carregaFitxerLlicencies(masters, *file, [&](qint64 done, qint64 whole) {
                progress.reached(done, whole);
                return !progress.cancelled();
            });
        },
        [this, file](const racedata::LoadedMaster& loaded) {
            changed();
            QStringList told = loaded.avisos;
            told.prepend(text::licencesLoaded.with(loaded.riders, file->notUnderstood()));
            say(told.join('\n'));
        });
}

}
