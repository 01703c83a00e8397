#include "results/exports/mail_out.h"

#include "capture/texts.h"
#include "common/office/chosen_file.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/race/lot_informes.h"
#include "printing/texts.h"
#include "racedata/event_race.h"
#include "results/texts.h"
#include "riders/exchange/export_files.h"
#include "setup/texts.h"

#include <QHash>

namespace results {

using common::RaceCategory;
using platform::joined;

namespace {

struct AddressList {
    RaceCategory category;
    const char* file;
};
constexpr auto usualList = "adreces.txt";
constexpr AddressList addressLists[] = {
    {RaceCategory::infantils, "adreces_INFANTILS.txt"},
    {RaceCategory::escoles, "adreces_INFANTILS.txt"},
    {RaceCategory::cadets, "adreces_CADETS.txt"},
    {RaceCategory::juniors, "adreces_JUNIORS.txt"},
    {RaceCategory::elitesSub23, "adreces_ELITS.txt"},
    {RaceCategory::elitesUci, "adreces_ELITES_UCI.txt"},
    {RaceCategory::mastersCs, "adreces_MASTERS.txt"},
    {RaceCategory::veterans, "adreces_VETERANS.txt"},
    {RaceCategory::feminas, "adreces_FEMINES.txt"},
    {RaceCategory::social, "adreces_SOCIAL.txt"},
    {RaceCategory::mountainBike, "adreces_BTT.txt"},
    {RaceCategory::cicloCross, "adreces_CICLOCROS.txt"},
    {RaceCategory::descens, "adreces_DESCENSO.txt"},
    {RaceCategory::atletisme, "adreces_FEDME.txt"},
};

QString listFor(RaceCategory category)
{
    const auto* own = std::ranges::find(addressLists, category, &AddressList::category);
    return own == std::end(addressLists) ? usualList : own->file;
}

bool isWebPage(const QString& path, const common::Folders& folders)
{
    return path.compare(printing::webPage(0, folders), Qt::CaseInsensitive) == 0;
}

/// What all messages have in common: the file to attach, two recipients, one copy, a line each.
platform::Mail letterOf(const common::Race& race, const QString& folder, const QString& settingsFile)
{
    const common::RegistreCursa& record = race.record();
    platform::Mail mail;
    mail.subject = record.titolCursa.trimmed();
    mail.text = text::classificacioGeneralDeLaCursa3003 + " : " + mail.subject + "  /  " + text::dataDeCelebracio
        + " : " + record.dataCursa.trimmed() + "  / " + text::llocDeCelebracio + " : " + record.llocCelebracio.trimmed()
        + "  /  " + text::categoria + " : " + record.categoriaCursa.trimmed() + "  /  " + text::entitatOrganitzadora
        + " : " + record.entitatOrganitzadora.trimmed();

    const auto list = platform::linesIn(settingsFile);
    if (list.isEmpty())
        return mail;
    mail.attachment = list.first().trimmed();
    mail.recipients = list.mid(1, 2);
    mail.copies = list.mid(3, 1);
    // Pairs of a file to attach and a picture for the web page; the last pair holds.
    const auto settings = platform::linesIn(joined(folder, files::mailSettings));
    if (settings.size() >= 2)
        mail.attachment = settings[settings.size() / 2 * 2 - 2].trimmed();
    // A list that came with the programs names the page on their usual drive.
    mail.attachment = common::onProgramsDrive(mail.attachment, race.installation().folders());
    return mail;
}

void noteAddresses(const QString& folder, const QList<QStringList>& batches)
{
    constexpr qsizetype linesExpected = 9;
    QStringList lines;
    for (qsizetype batch = 0; batch < std::max(batches.size(), linesExpected); ++batch) {
        if (batch > 0)
            lines.append(QString(62, u'-'));
        lines.append(batches.value(batch).join(u';'));
    }
    platform::writeLines(joined(folder, "adreça_cursa.txt"), lines);
}

}

MailOut prepareMailOut(const common::Race& race, int chosen)
{
    const common::Folders& folders = race.installation().folders();
    const QString folder = printing::mailFolder(folders);
    MailOut out;
    out.settings = joined(folder, listFor(race.kind().category));
    platform::Mail letter = letterOf(race, folder, out.settings);
    if (isWebPage(letter.attachment, folders)) {
        out.race = chosen;
        letter.attachment = printing::webPage(chosen, folders);
    }
    if (printing::WrittenReports::read(folders).isOthers(race.folder(), letter.attachment))
        throw platform::Failure(text::reportIsGone.with(letter.attachment));

    const auto reached = out.race > 0 ? racedata::EventRace::of(race, out.race).condition() : racedata::Condition();
    QHash<QString, int> ridersOf;
    race.database().each("SELECT eMail FROM " + tables::riders + reached.where(), reached.values,
        [&](const platform::Row& row) { ++ridersOf[row.text(0).trimmed().toLower()]; });
    const QList<QStringList> batches = riders::llistesCorreu(race.database(), reached);
    // The organisers of the list get the results even when no rider has an address.
    if (batches.isEmpty() && !(letter.recipients + letter.copies).filter("@").isEmpty())
        out.mails.push_back({letter});
    for (const QStringList& addresses : batches) {
        ResultMail& each = out.mails.emplace_back(ResultMail{letter});
        each.mail.hiddenCopies = addresses;
        for (const QString& address : addresses)
            each.riders += ridersOf.take(address.toLower());
    }
    for (const int riders : ridersOf)
        out.withoutAddress += riders;
    platform::makeFolder(folder);
    noteAddresses(folder, batches);
    return out;
}

MailOutcome sendOut(
    const MailOut& out, const common::Race& race, const std::function<bool(const platform::Mail& mail)>& open)
{
    const auto ofRace = [&](const QString& told) {
        return out.race == 0 ? told
                             : text::mailedRace.with(racedata::nameOfRace(race.record(), race.kind(), out.race), told);
    };
    if (out.mails.empty())
        return {ofRace(text::nobodyHasAddress), true};
    int written = 0, notWritten = out.withoutAddress;
    QStringList problems;
    if (out.mails.front().mail.attachment.isEmpty())
        problems.append(text::mailsCarryNoFile.with(out.settings));
    for (const auto& [mail, riders] : out.mails) {
        try {
            if (!open(mail))
                problems.append(text::mailsLackAttachment.with(mail.attachment));
            written += riders;
        } catch (const platform::Failure& failure) {
            notWritten += riders;
            problems.append(failure.message());
        }
    }
    problems.removeDuplicates();
    const QString told = ofRace(text::mailedRiders.with(written, notWritten));
    return problems.isEmpty() ? MailOutcome{told} : MailOutcome{told + ". " + problems.join(u' '), true};
}

}
