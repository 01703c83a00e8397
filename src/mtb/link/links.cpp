#include "mtb/link/links.h"

#include "common/race/linked_race.h"

namespace mtb {

namespace {

QString fileOf(int target)
{
    return target == Links::secondComputer ? QString("zuzaziv.dat")
        : target == Links::msdos           ? QString("zuzaziv MSDOS.dat")
                                           : QString("zuzazivInt%1.dat").arg(target);
}

}

QStringList Links::files()
{
    QStringList names;
    for (int target = secondComputer; target <= msdos; ++target)
        names.append(fileOf(target));
    return names;
}

QString& Links::folder(int target)
{
    return target == secondComputer ? carpetaRemota
        : target == msdos           ? carpetaMSDOS
                                    : carpetaPasIntermig.at(size_t(target - 1));
}

Links Links::carregaConnexions(const common::Race& race)
{
    Links links;
    for (int target = secondComputer; target <= msdos; ++target) {
        links.folder(target) = common::linkedFolder(race, fileOf(target));
        const bool isPoint = target != secondComputer && target != msdos;
        if (isPoint && target > race.record().passosIntermedis && !links.folder(target).isEmpty())
            links.set(race, target, {});
    }
    return links;
}

void Links::set(const common::Race& race, int target, const QString& folder)
{
    common::storeLinkedFolder(race, fileOf(target), folder);
    this->folder(target) = folder;
}

}
