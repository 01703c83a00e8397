#include "common/series/registre_challenge.h"

#include "platform/files/record.h"
#include "platform/text/numbers.h"

#include <QRegularExpression>

#include <algorithm>

namespace common {

namespace {

using R = RegistreChallenge;

const std::vector<platform::Field<R>>& fields()
{
    static const std::vector<platform::Field<R>> table = {
        {"tipus", 0, 6, &R::tipus},
        {"acabar", 6, 11, &R::acabar},
        {"desempatGeneral", 17, 10, &R::desempatGeneral},
        {"desempatEquips", 27, 1, &R::desempatEquips},
        {"repartiment", 28, 8, &R::repartiment},
        {"perGeneral", 36, 2, &R::perGeneral},
        {"perGrups", 38, 2, &R::perGrups},
        {"perCategories", 40, 2, &R::perCategories},
        {"categoriaChallenge", 42, 25, &R::categoriaChallenge},
        {"perVoltes", 67, 2, &R::perVoltes},
        {"ordreGeneral", 69, 75, &R::ordreGeneral},
        {"ordreEquips", 144, 75, &R::ordreEquips},
        {"desempatPassos", 219, 75, &R::desempatPassos},
        {"", 294, 75, platform::unused<R>},
        {"", 369, 75, platform::unused<R>},
        {"", 444, 75, platform::unused<R>},
        {"desempatMuntanya", 519, 75, &R::desempatMuntanya},
        {"nomChallenge", 594, 75, &R::nomChallenge},
        {"marcaRegularitat", 669, 1, &R::marcaRegularitat},
        {"marcaMuntanya", 670, 1, &R::marcaMuntanya},
        {"marcaMetesVolants", 671, 1, &R::marcaMetesVolants},
        {"marcaEsprints", 672, 1, &R::marcaEsprints},
        {"marcaInterVolta", 673, 1, &R::marcaInterVolta},
        {"marcaEspecial", 674, 1, &R::marcaEspecial},
        {"marcaPrimer1", 675, 1, &R::marcaPrimer1},
        {"marcaPrimer2", 676, 1, &R::marcaPrimer2},
        {"", 677, 16, platform::unused<R>},
        {"", 693, 16, platform::unused<R>},
        {"maillotGeneral", 709, 45, &R::maillotGeneral},
        {"maillotRegularitat", 754, 45, &R::maillotRegularitat},
        {"maillotMuntanya", 799, 45, &R::maillotMuntanya},
        {"", 844, 45, platform::unused<R>},
        {"maillotMetesVolants", 889, 45, &R::maillotMetesVolants},
        {"maillotEsprints", 934, 45, &R::maillotEsprints},
        {"maillotInterVolta", 979, 45, &R::maillotInterVolta},
        {"maillotEspecial", 1024, 45, &R::maillotEspecial},
        {"bonifArribada", 1069, 15, &R::bonifArribada},
        {"bonifMuntanya", 1084, 15, &R::bonifMuntanya},
        {"bonifMetesVolants", 1099, 15, &R::bonifMetesVolants},
        {"bonifEsprints", 1114, 15, &R::bonifEsprints},
        {"maillotPrimer1", 1129, 45, &R::maillotPrimer1},
        {"maillotPrimer2", 1174, 45, &R::maillotPrimer2},
        {"", 1221, 10, platform::unused<R>},
        {"ordreRegularitat", 1235, 75, &R::ordreRegularitat},
        {"historial1", 1310, 240, &R::historial1},
        {"historial2", 1550, 240, &R::historial2},
        {"historial3", 1790, 240, &R::historial3},
        {"historial4", 2030, 240, &R::historial4},
        {"historial5", 2270, 240, &R::historial5},
        {"historial6", 2510, 240, &R::historial6},
        {"copiaCursa1", 2750, 10, &R::copiaCursa1},
        {"copiaCursa2", 2760, 12, &R::copiaCursa2},
        {"copiaCursa3", 2772, 25, &R::copiaCursa3},
        {"", 2797, 15, platform::unused<R>},
        {"copiaCursa4", 2812, 6, &R::copiaCursa4},
        {"copiaCursa5", 2818, 8, &R::copiaCursa5},
        {"copiaCursa6", 2826, 8, &R::copiaCursa6},
        {"copiaCursa7", 2834, 20, &R::copiaCursa7},
        {"copiaCursa8", 2854, 15, &R::copiaCursa8},
        {"senseClasEquips", 2869, 2, &R::senseClasEquips},
        {"nomesMarcats", 2871, 2, &R::nomesMarcats},
        {"nomEspecial", 2873, 25, &R::nomEspecial},
        {"nomPrimer1", 2898, 16, &R::nomPrimer1},
        {"nomPrimer2", 2914, 16, &R::nomPrimer2},
        {"normativaVoltes", 2930, 2, &R::normativaVoltes},
        {"puntsPerCategoria", 2932, 2, &R::puntsPerCategoria},
        {"llistaEquips", 2936, 240, &R::llistaEquips},
        {"", 3176, 240, platform::unused<R>},
        {"", 3416, 1, platform::unused<R>},
        {"totsCorredors", 3417, 1, &R::totsCorredors},
        {"maxCorredorsEquip", 3418, 2, &R::maxCorredorsEquip},
        {"penalMaxim", 3420, 2, &R::penalMaxim},
        {"minCorredorsEquip", 3422, 2, &R::minCorredorsEquip},
        {"penalMinim", 3424, 2, &R::penalMinim},
        {"equipsDada1", 3426, 2, &R::equipsDada1},
        {"copiaCursa9", 3428, 50, &R::copiaCursa9},
        {"metesARegularitat", 3478, 2, &R::metesARegularitat},
        {"muntanyaARegularitat", 3480, 2, &R::muntanyaARegularitat},
        {"maillotEquips", 3482, 45, &R::maillotEquips},
        {"maillotCategoria", 3527, 45, &R::maillotCategoria},
        {"maillotGuanyador", 3572, 45, &R::maillotGuanyador},
        {"marcaCategoria", 3617, 1, &R::marcaCategoria},
        {"marcaGuanyador", 3618, 1, &R::marcaGuanyador},
        {"maxMaillots", 3619, 2, &R::maxMaillots},
        {"nombreClasEquips", 3621, 2, &R::nombreClasEquips},
        {"equipsDada2", 3623, 2, &R::equipsDada2},
        {"equipsDada3", 3625, 2, &R::equipsDada3},
        {"equipsDada4", 3627, 2, &R::equipsDada4},
        {"puntuenInscrits", 3629, 2, &R::puntuenInscrits},
    };
    return table;
}

}

QString RegistreChallenge::nameWithoutNumber() const
{
    static const QRegularExpression number(R"(^\d{3} )");
    return QString(nomChallenge).remove(number);
}

int RegistreChallenge::bestPlaces() const
{
    constexpr double most = 125;
    return int(std::clamp(platform::leadingNumber(desempatGeneral), 0.0, most));
}

Ordering RegistreChallenge::teamOrder() const
{
    return Ordering::parse(QString(ordreEquips).replace("puntometro", "puntometre", Qt::CaseInsensitive));
}

RegistreChallenge RegistreChallenge::read(const QByteArray& bytes)
{
    return platform::readRecord(bytes, fields());
}

QByteArray RegistreChallenge::writtenInto(const QByteArray& bytes) const
{
    return platform::writeRecord(*this, bytes, fields());
}

QByteArray RegistreChallenge::empty()
{
    return platform::emptyRecord(length, fields());
}

}
