#include "results/ui/official/form_acta.h"

#include "common/series/series_record.h"
#include "common/texts.h"
#include "common/ui/leave_unstored.h"
#include "common/values/typed_over.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "platform/ui/boxes/entry_box.h"
#include "printing/texts.h"
#include "results/reports/official_report.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "riders/ui/entry/pick_rider.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QPlainTextEdit>

namespace results {

using platform::EntryBox;
using platform::named;
using platform::on;
using printing::Official;
using namespace std::chrono_literals;

namespace {

constexpr platform::Text captions[] = {text::president, text::comissari1, text::comissari2, text::comissari3,
    text::comissari4, text::comissari5, text::comissari6, text::comissari7, text::comissari8, text::comissari9};

/// "Oriol,Vidal  Roca" would not be found again: a name that was chosen lists everybody.
constexpr int longestTyped = 15;

}

FormActa::FormActa(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener, Of of)
    : JobWindow("FormActa", std::move(race), std::move(closed), opener)
    , of_(of)
    , folder_(of == Of::race ? this->race().folder() : platform::folderOf(this->race().folder()))
    , draft_(printing::Acta::pathIn(folder_))
    , read_(printing::Acta::of(draft_.before()))
    , incidents_(named(new QPlainTextEdit, "Text4"))
{
    setTitle(of == Of::race ? this->race().record().titolCursa : common::readSeriesRecord(folder_).nomChallenge,
        of == Of::race ? text::dadesConfeccionarActaCursa : text::dadesConfeccionarActaChallenge);
    layOut();
    display(read_);
    stored_ = typed();
    // Without its masters the report can be written all the same.
    attempt([this] { masters().prepareSurnames(); });
    if (const auto& unfinished = draft_.leftBehind()) {
        display(printing::Acta::of(*unfinished));
        say(text::unstoredTextIsBack);
    }
    every(1s, [this] {
        const printing::Acta now = typed();
        draft_.keep(now == stored_ ? std::nullopt : std::optional(now.bytes()));
    });
    resize(1080, 700);
}

void FormActa::layOut()
{
    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    auto* officials = new QVBoxLayout;
    auto* remarks = new QVBoxLayout;
    columns->addLayout(officials, 3);
    columns->addLayout(remarks, 2);
    body()->addLayout(columns, 1);

    QGridLayout* panel = sheet(officials, text::collegiComissarisHaEstatFormat.caption());
    panel->addWidget(platform::as("quiet", new platform::Label(text::commissaireName)), 0, 1);
    panel->addWidget(platform::as("quiet", new platform::Label(text::commissaireIdentity)), 0, 2);
    for (int official = 0; official < int(read_.officials.size()); ++official)
        addRow(panel, official);
    panel->setColumnStretch(1, 3);
    panel->setColumnStretch(2, 1);
    officials->addStretch(1);

    QGridLayout* happened = sheet(remarks, text::incidencies.caption(), 1);
    incidents_->setTabChangesFocus(true);
    happened->addWidget(incidents_, 0, 0);

    addButton("BotoCancelar", text::cancelar, Role::quiet, [this] { close(); });
    addButton("botoImprimir", text::continuar, Role::main, [this] { finish(); });
    rows_.front().name->setFocus();
}

void FormActa::addRow(QGridLayout* into, int official)
{
    constexpr int longestName = 80, longestIdentity = 40;
    const Row row{new EntryBox(platform::indexed("Text2", official), platform::EntryKind::text, longestName),
        new EntryBox(platform::indexed("Text3", official), platform::EntryKind::text, longestIdentity)};
    rows_.push_back(row);

    const int line = official + 1;
    into->addWidget(new platform::Label(captions[official].caption().simplified()), line, 0);
    into->addWidget(row.name, line, 1);
    into->addWidget(row.identityNumber, line, 2);
    const platform::Command search(
        platform::indexed("Command1", official), text::withShift, [this, official] { this->search(official); });
    into->addWidget(commands().button(search.withTip(text::directorBySurname)), line, 3);
    // The cursor goes behind what is there already, as in all these boxes.
    on(row.name, &EntryBox::entered, this, [row] { row.identityNumber->setFocus(); });
    on(row.identityNumber, &EntryBox::entered, this, [this, next = size_t(official) + 1] {
        next < rows_.size() ? rows_[next].name->setFocus() : incidents_->setFocus();
    });
}

void FormActa::display(const printing::Acta& acta)
{
    incidents_->setPlainText(acta.incidents);
    for (size_t official = 0; official < rows_.size(); ++official) {
        rows_[official].name->setText(acta.officials[official].name);
        rows_[official].identityNumber->setText(acta.officials[official].identityNumber);
    }
}

void FormActa::search(int official)
{
    const Row& row = rows_[size_t(official)];
    const QString typed = row.name->text().trimmed();
    if (platform::leadingNumber(typed) != 0)
        return say(text::typeSurname, row.name);
    const QString surname = typed.size() > longestTyped || typed.contains(u',') ? QString() : typed;
    using By = riders::RiderSearch::By;
    const riders::RiderSearch search{.by = surname.isEmpty() ? By::all : By::cognom,
        .text = surname,
        .categories = common::CategorySet({"ASJUV", "ASARB", "ARAUT", "ARNAC", "ARNES", "CNUCI", "CIUCI", "CNELI"})};
    const auto picked = [row](const std::optional<riders::PickedRider>& found) {
        if (found) {
            const racedata::Rider& person = found->rider;
            row.name->setText(person.nom.trimmed() + u',' + person.cognom1.trimmed() + "  " + person.cognom2.trimmed());
            row.identityNumber->setText(person.DNI);
        }
        row.identityNumber->setFocus();
    };
    riders::pickRider(this, masters(), search, {this, picked});
}

const riders::RiderTable& FormActa::masters()
{
    if (!masters_)
        masters_.emplace(std::make_shared<racedata::Masters>(race().installation()));
    return *masters_;
}

printing::Acta FormActa::typed() const
{
    printing::Acta acta;
    acta.incidents = incidents_->toPlainText();
    for (size_t official = 0; official < rows_.size(); ++official)
        acta.officials[official]
            = {rows_[official].name->text().trimmed(), rows_[official].identityNumber->text().trimmed()};
    return acta;
}

/// What another computer has stored since stands in the boxes now, and its incidents behind those written here. Where
/// both have changed the same, gives what there is to look at.
QString FormActa::takeOthers(const printing::Acta& now)
{
    const printing::Acta here = typed();
    common::TypedOver refused;
    for (size_t official = 0; official < rows_.size(); ++official) {
        const Official &own = here.officials[official], &there = now.officials[official];
        if (there == read_.officials[official] || there == own)
            continue;
        if (own != stored_.officials[official])
            refused.add(
                (own.name + u' ' + own.identityNumber).trimmed(), (there.name + u' ' + there.identityNumber).trimmed());
        rows_[official].name->setText(there.name);
        rows_[official].identityNumber->setText(there.identityNumber);
        stored_.officials[official] = typed().officials[official];
    }
    QStringList told;
    if (!refused.isEmpty())
        told.append(refused.words());
    const bool hasNewIncidents = now.incidents != read_.incidents && now.incidents != here.incidents;
    if (hasNewIncidents && here.incidents == stored_.incidents) {
        incidents_->setPlainText(now.incidents);
        stored_.incidents = typed().incidents;
    } else if (hasNewIncidents) {
        for (const QString& line : common::linesAdded(now.incidents, here.incidents, read_.incidents))
            incidents_->appendPlainText(line);
        told.append(text::writtenByBoth);
    }
    read_ = now;
    return told.join(u'\n');
}

void FormActa::finish()
{
    if (const QString told = takeOthers(printing::Acta::read(folder_)); !told.isEmpty())
        return say(told);
    const printing::Acta acta = typed();
    if (of_ == Of::race)
        storeReportOfRace(race(), acta);
    else
        storeReportOfSeries(race(), acta);
    stored_ = acta;
    close();
}

bool FormActa::mayClose()
{
    return typed() == stored_ || common::leavesUnstored(this);
}

}
