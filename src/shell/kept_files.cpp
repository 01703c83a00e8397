#include "shell/kept_files.h"

#include "common/texts.h"
#include "platform/attempted.h"
#include "platform/files/paths.h"
#include "printing/report_set.h"
#include "shell/texts.h"

namespace shell {

using platform::joined;

std::vector<KeptFolder> keptFolders(const common::Installation& installation)
{
    const common::Folders& folders = installation.folders();
    return {
        {folders.impresio, text::printedReports, text::fitxersTxtCreeProgramaAutomaticament, "*.txt", true},
        {folders.copies, text::keptCopies, text::fitxersDocPdfHemGuardatNosaltres, "*", false, true},
        {folders.reglaments, text::reglaments, text::fitxersDocPdfAmbReglaments},
        {printing::mailFolder(folders), text::keptMails, text::fitxersDocPdfHemGuardatNosaltres, "*", false, true},
    };
}

void withEach(const QStringList& names, const std::function<void(const QString& name)>& work)
{
    QStringList failed, reasons;
    for (const QString& name : names)
        if (!platform::attempted(reasons, [&] { work(name); }))
            failed.append(name);
    if (!failed.isEmpty())
        throw platform::Failure(text::filesThatFailed.with(failed.join(", ")) + u'\n' + reasons.front());
}

void emptyFolder(const QString& folder)
{
    withEach(platform::fileNames(folder), [&](const QString& name) { platform::removeFile(joined(folder, name)); });
}

QString bareName(const QString& name)
{
    const qsizetype dot = name.lastIndexOf(u'.');
    return dot > 0 ? name.left(dot) : name;
}

QString renameFile(const QString& folder, const QString& name, const QString& wanted)
{
    const QString newName = QString(wanted.trimmed() + name.mid(bareName(name).size())).replace(u' ', u'_');
    if (const QString fault = platform::faultOfFileName(newName); !fault.isEmpty())
        throw platform::Failure(fault);
    if (newName != name)
        platform::move(joined(folder, name), joined(folder, newName));
    return newName;
}

void copyFiles(const QString& folder, const QStringList& names, const QString& target)
{
    platform::makeFolder(target);
    withEach(names, [&](const QString& name) { platform::copyFile(joined(folder, name), joined(target, name)); });
}

}
