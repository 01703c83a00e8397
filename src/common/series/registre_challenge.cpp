#include "common/series/registre_challenge.h"

#include "platform/files/record.h"
#include "platform/text/numbers.h"

#include <algorithm>

namespace common {

namespace {

using R = RegistreChallenge;

/// Keeps the place of texts that nobody uses: blanks in a new record.
QString& unused(R&)
{
    static thread_local QString nothing;
    return nothing = QString();
}

const std::vector<platform::Field<R>>& fields()
{
    static const std::vector<platform::Field<R>> table = {
        {"tipus", 0, 6, [](R& r) -> QString& { return r.tipus; }},
        {"acabar", 6, 11, [](R& r) -> QString& { return r.acabar; }},
        {"desempatGeneral", 17, 10, [](R& r) -> QString& { return r.desempatGeneral; }},
        {"desempatEquips", 27, 1, [](R& r) -> QString& { return r.desempatEquips; }},
        {"repartiment", 28, 8, [](R& r) -> QString& { return r.repartiment; }},
        {"perGeneral", 36, 2, [](R& r) -> QString& { return r.perGeneral; }},
        {"perGrups", 38, 2, [](R& r) -> QString& { return r.perGrups; }},
        {"perCategories", 40, 2, [](R& r) -> QString& { return r.perCategories; }},
        {"categoriaChallenge", 42, 25, [](R& r) -> QString& { return r.categoriaChallenge; }},
        {"perVoltes", 67, 2, [](R& r) -> QString& { return r.perVoltes; }},
        {"ordreGeneral", 69, 75, [](R& r) -> QString& { return r.ordreGeneral; }},
        {"ordreEquips", 144, 75, [](R& r) -> QString& { return r.ordreEquips; }},
        {"desempatPassos", 219, 75, [](R& r) -> QString& { return r.desempatPassos; }},
        {"", 294, 75, unused},
        {"", 369, 75, unused},
        {"", 444, 75, unused},
        {"desempatMuntanya", 519, 75, [](R& r) -> QString& { return r.desempatMuntanya; }},
        {"nomChallenge", 594, 75, [](R& r) -> QString& { return r.nomChallenge; }},
        {"marcaRegularitat", 669, 1, [](R& r) -> QString& { return r.marcaRegularitat; }},
        {"marcaMuntanya", 670, 1, [](R& r) -> QString& { return r.marcaMuntanya; }},
        {"marcaMetesVolants", 671, 1, [](R& r) -> QString& { return r.marcaMetesVolants; }},
        {"marcaEsprints", 672, 1, [](R& r) -> QString& { return r.marcaEsprints; }},
        {"marcaInterVolta", 673, 1, [](R& r) -> QString& { return r.marcaInterVolta; }},
        {"marcaEspecial", 674, 1, [](R& r) -> QString& { return r.marcaEspecial; }},
        {"marcaPrimer1", 675, 1, [](R& r) -> QString& { return r.marcaPrimer1; }},
        {"marcaPrimer2", 676, 1, [](R& r) -> QString& { return r.marcaPrimer2; }},
        {"", 677, 16, unused},
        {"", 693, 16, unused},
        {"maillotGeneral", 709, 45, [](R& r) -> QString& { return r.maillotGeneral; }},
        {"maillotRegularitat", 754, 45, [](R& r) -> QString& { return r.maillotRegularitat; }},
        {"maillotMuntanya", 799, 45, [](R& r) -> QString& { return r.maillotMuntanya; }},
        {"", 844, 45, unused},
        {"maillotMetesVolants", 889, 45, [](R& r) -> QString& { return r.maillotMetesVolants; }},
        {"maillotEsprints", 934, 45, [](R& r) -> QString& { return r.maillotEsprints; }},
        {"maillotInterVolta", 979, 45, [](R& r) -> QString& { return r.maillotInterVolta; }},
        {"maillotEspecial", 1024, 45, [](R& r) -> QString& { return r.maillotEspecial; }},
        {"bonifArribada", 1069, 15, [](R& r) -> QString& { return r.bonifArribada; }},
        {"bonifMuntanya", 1084, 15, [](R& r) -> QString& { return r.bonifMuntanya; }},
        {"bonifMetesVolants", 1099, 15, [](R& r) -> QString& { return r.bonifMetesVolants; }},
        {"bonifEsprints", 1114, 15, [](R& r) -> QString& { return r.bonifEsprints; }},
        {"maillotPrimer1", 1129, 45, [](R& r) -> QString& { return r.maillotPrimer1; }},
        {"maillotPrimer2", 1174, 45, [](R& r) -> QString& { return r.maillotPrimer2; }},
        {"", 1221, 10, unused},
        {"ordreRegularitat", 1235, 75, [](R& r) -> QString& { return r.ordreRegularitat; }},
        {"historial1", 1310, 240, [](R& r) -> QString& { return r.historial1; }},
        {"historial2", 1550, 240, [](R& r) -> QString& { return r.historial2; }},
        {"historial3", 1790, 240, [](R& r) -> QString& { return r.historial3; }},
        {"historial4", 2030, 240, [](R& r) -> QString& { return r.historial4; }},
        {"historial5", 2270, 240, [](R& r) -> QString& { return r.historial5; }},
        {"historial6", 2510, 240, [](R& r) -> QString& { return r.historial6; }},
        {"copiaCursa1", 2750, 10, [](R& r) -> QString& { return r.copiaCursa1; }},
        {"copiaCursa2", 2760, 12, [](R& r) -> QString& { return r.copiaCursa2; }},
        {"copiaCursa3", 2772, 25, [](R& r) -> QString& { return r.copiaCursa3; }},
        {"", 2797, 15, unused},
        {"copiaCursa4", 2812, 6, [](R& r) -> QString& { return r.copiaCursa4; }},
        {"copiaCursa5", 2818, 8, [](R& r) -> QString& { return r.copiaCursa5; }},
        {"copiaCursa6", 2826, 8, [](R& r) -> QString& { return r.copiaCursa6; }},
        {"copiaCursa7", 2834, 20, [](R& r) -> QString& { return r.copiaCursa7; }},
        {"copiaCursa8", 2854, 15, [](R& r) -> QString& { return r.copiaCursa8; }},
        {"senseClasEquips", 2869, 2, [](R& r) -> int& { return r.senseClasEquips; }},
        {"nomesMarcats", 2871, 2, [](R& r) -> int& { return r.nomesMarcats; }},
        {"nomEspecial", 2873, 25, [](R& r) -> QString& { return r.nomEspecial; }},
        {"nomPrimer1", 2898, 16, [](R& r) -> QString& { return r.nomPrimer1; }},
        {"nomPrimer2", 2914, 16, [](R& r) -> QString& { return r.nomPrimer2; }},
        {"normativaVoltes", 2930, 2, [](R& r) -> int& { return r.normativaVoltes; }},
        {"puntsPerCategoria", 2932, 2, [](R& r) -> int& { return r.puntsPerCategoria; }},
        {"llistaEquips", 2936, 240, [](R& r) -> QString& { return r.llistaEquips; }},
        {"", 3176, 240, unused},
        {"", 3416, 1, unused},
        {"totsCorredors", 3417, 1, [](R& r) -> QString& { return r.totsCorredors; }},
        {"maxCorredorsEquip", 3418, 2, [](R& r) -> int& { return r.maxCorredorsEquip; }},
        {"penalMaxim", 3420, 2, [](R& r) -> int& { return r.penalMaxim; }},
        {"minCorredorsEquip", 3422, 2, [](R& r) -> int& { return r.minCorredorsEquip; }},
        {"penalMinim", 3424, 2, [](R& r) -> int& { return r.penalMinim; }},
        {"equipsDada1", 3426, 2, [](R& r) -> int& { return r.equipsDada1; }},
        {"copiaCursa9", 3428, 50, [](R& r) -> QString& { return r.copiaCursa9; }},
        {"metesARegularitat", 3478, 2, [](R& r) -> int& { return r.metesARegularitat; }},
        {"muntanyaARegularitat", 3480, 2, [](R& r) -> int& { return r.muntanyaARegularitat; }},
        {"maillotEquips", 3482, 45, [](R& r) -> QString& { return r.maillotEquips; }},
        {"maillotCategoria", 3527, 45, [](R& r) -> QString& { return r.maillotCategoria; }},
        {"maillotGuanyador", 3572, 45, [](R& r) -> QString& { return r.maillotGuanyador; }},
        {"marcaCategoria", 3617, 1, [](R& r) -> QString& { return r.marcaCategoria; }},
        {"marcaGuanyador", 3618, 1, [](R& r) -> QString& { return r.marcaGuanyador; }},
        {"maxMaillots", 3619, 2, [](R& r) -> int& { return r.maxMaillots; }},
        {"nombreClasEquips", 3621, 2, [](R& r) -> int& { return r.nombreClasEquips; }},
        {"equipsDada2", 3623, 2, [](R& r) -> int& { return r.equipsDada2; }},
        {"equipsDada3", 3625, 2, [](R& r) -> int& { return r.equipsDada3; }},
        {"equipsDada4", 3627, 2, [](R& r) -> int& { return r.equipsDada4; }},
        {"puntuenInscrits", 3629, 2, [](R& r) -> int& { return r.puntuenInscrits; }},
    };
    return table;
}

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
