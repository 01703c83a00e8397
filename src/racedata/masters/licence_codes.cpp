#include "racedata/masters/licence_codes.h"

#include "platform/text/numbers.h"
#include "racedata/categories/category_of_rider.h"

#include <QHash>

#include <cmath>

namespace racedata {

namespace {

enum class Who { man, woman, popularMan, popularWoman, staff };

struct Ages {
    int first;
    int last;
    const char* categoria;
};

/// What a code means. Where ages are given they decide, and `categoria` is for all others.
struct Meaning {
    std::vector<int> codes;
    const char* categoria;
    Who who = Who::man;
    std::vector<Ages> ages = {};
};

const std::vector<Meaning>& staffOfBoth()
{
    static const std::vector<Meaning> staff = {
        {{43}, "CIUCI", Who::staff},
        {{44}, "CNUCI", Who::staff},
        {{51}, "CNELI", Who::staff},
        {{46}, "ARNAC", Who::staff},
        {{48}, "ASARB", Who::staff},
        {{33}, "DIROR", Who::staff},
        {{24, 200}, "DNACI", Who::staff},
        {{25}, "DREG2", Who::staff},
        {{26}, "DREG1", Who::staff},
        {{28, 201}, "MASAJ", Who::staff},
        {{29, 202}, "CUIDA", Who::staff},
        {{30, 203}, "MECAN", Who::staff},
        {{34}, "JEQUI", Who::staff},
        {{39}, "DIRIG", Who::staff},
        {{38}, "MANAG", Who::staff},
        {{40}, "MONIT", Who::staff},
        {{41}, "SERVI", Who::staff},
        {{37}, "MEDIC", Who::staff},
        {{42}, "FISIO", Who::staff},
        {{31}, "REPRE", Who::staff},
        {{27, 55, 56}, "PRACT", Who::staff},
        {{32}, "ORGAN", Who::staff},
    };
    return staff;
}

const std::vector<Meaning>& meanings(LicenceCodes codes)
{
    static const std::vector<Meaning> national = {
        {{1, 197, 199}, "E-UCI"},
        {{2, 195}, "ELITE"},
        {{3, 196, 198}, "SUB23"},
        {{263}, "ELITE", Who::man, {{19, 22, "SUB23"}}},
        {{80}, "SUB21"},
        {{4}, "JUNIO"},
        {{9}, "CADET"},
        {{5}, "MA-30"},
        {{6}, "MA-40"},
        {{7}, "MA-50"},
        {{8}, "MA-60"},
        {{22}, "SENIO"},
        {{16}, "F-CAD", Who::woman},
        {{17}, "F-JUN", Who::woman},
        {{18, 194, 205, 208}, "F-ELI", Who::woman},
        {{19}, "F-S23", Who::woman},
        {{58}, "F-M30", Who::woman},
        {{59}, "F-M40", Who::woman},
        {{60}, "F-M50", Who::woman},
        {{20}, "FCLTU", Who::popularWoman},
        {{21}, "CLTUR", Who::popularMan},
        {{11}, "ALE-2", Who::man, {{11, 11, "ALE-1"}}},
        {{12}, "INF-2", Who::man, {{13, 13, "INF-1"}}},
        {{14}, "FAL-2", Who::woman, {{11, 11, "FAL-1"}}},
        {{15}, "FIN-2", Who::woman, {{13, 13, "FIN-1"}}},
        {{10, 53333}, nullptr, Who::man,
            {{4, 4, "PRBEN"}, {5, 5, "BENJ1"}, {6, 6, "BENJ2"}, {7, 7, "PROM1"}, {8, 8, "PROM2"}, {9, 9, "PRIN1"},
                {10, 10, "PRIN2"}}},
        {{13}, nullptr, Who::woman,
            {{4, 4, "FPBEN"}, {5, 5, "FBEN1"}, {6, 6, "FBEN2"}, {7, 7, "FPRO1"}, {8, 8, "FPRO2"}, {9, 9, "FPRI1"},
                {10, 10, "FPRI2"}}},
        {{53}, nullptr, Who::man, {{5, 6, "PRBEN"}, {7, 8, "BENJ2"}}},
        {{54}, nullptr, Who::woman, {{5, 6, "FPRBE"}, {7, 8, "FBEN2"}}},
        {{49}, "ASJUV", Who::staff},
        {{47}, "ARAUT", Who::staff},
        {{45}, "ARNES", Who::staff},
        {{207}, "DIRIG", Who::staff},
        {{204}, "MEDIC", Who::staff},
        {{206}, "FISIO", Who::staff},
    };
    static const std::vector<Meaning> tarvenca = {
        {{53, 89, 91, 189, 191}, nullptr, Who::man, {{5, 6, "PRBEN"}, {7, 8, "BENJA"}}},
        {{54, 90, 190, 192}, nullptr, Who::woman, {{5, 6, "FPRBE"}, {7, 8, "FBENJ"}}},
        {{12, 83, 183}, nullptr, Who::man, {{11, 12, "ALEVI"}, {13, 14, "INFAN"}}},
        {{10, 87, 187}, "PRINC"},
        {{13, 88, 188}, "FPRIN", Who::woman},
        {{11, 85, 185}, "ALEVI"},
        {{14, 86, 186}, "FALEV", Who::woman},
        {{15, 84, 184}, "FINFA", Who::woman},
        {{9, 93, 193, 251}, "CADET"},
        {{16, 94, 194}, "F-CAD", Who::woman},
        {{4, 250}, "JUNIO"},
        {{17}, "F-JUN", Who::woman},
        {{1}, "E-UCI"},
        {{2, 204}, "ELITE"},
        {{3, 80}, "SUB23"},
        {{18, 205, 206}, "F-ELI", Who::woman},
        {{19}, "F-S23", Who::woman},
        {{5}, "MA-30"},
        {{6}, "MA-40"},
        {{7}, "MA-50"},
        {{8}, "MA-60"},
        {{58, 96, 196}, "F-M30", Who::woman},
        {{59, 97, 197}, "F-M40", Who::woman},
        {{60, 98, 198}, "F-M50", Who::woman},
        {{61, 99, 199}, "F-M60", Who::woman},
        {{22}, "SENIO"},
        {{247, 248}, "CTOPE"},
        {{20, 21, 81, 82, 182}, "CLTUR", Who::popularMan},
        {{207, 208}, "FCLTU", Who::popularWoman},
        {{45, 49}, "ARNES", Who::staff},
        {{47, 95}, "ARAUT", Who::staff},
        {{50}, "RAVOD", Who::staff},
    };
    return codes == LicenceCodes::national ? national : tarvenca;
}

using ByCode = QHash<int, const Meaning*>;

ByCode byCode(LicenceCodes codes)
{
    ByCode all;
    for (const auto* list : {&meanings(codes), &staffOfBoth()})
        for (const Meaning& meaning : *list)
            for (const int code : meaning.codes)
                all.insert(code, &meaning);
    return all;
}

const Meaning* find(double code, LicenceCodes codes)
{
    static const std::array<ByCode, 2> meaningsByCode
        = {byCode(LicenceCodes::national), byCode(LicenceCodes::tarvenca)};
    constexpr double most = 1e9;
    return std::abs(code) < most && code == int(code) ? meaningsByCode[size_t(codes)].value(int(code)) : nullptr;
}

QString categoryOf(const Meaning& meaning, int age)
{
    for (const Ages& ages : meaning.ages)
        if (age >= ages.first && age <= ages.last)
            return ages.categoria;
    return meaning.categoria;
}

}

void categoriaFederacio(Rider& rider, double code, LicenceCodes codes, int year)
{
    const Meaning* meaning = find(code, codes);
    const QString known = meaning ? categoryOf(*meaning, year - anyNaixement(rider.codiUCI).value_or(0)) : QString();
    const Who who = meaning ? meaning->who : Who::staff;

    constexpr int width = 5;
    rider.categoria = known.isEmpty() || rider.nom.isEmpty() ? ("X-" + platform::decimalText(code)).left(width) : known;
    rider.sexe = who == Who::woman || who == Who::popularWoman ? "F" : "M";
    if (!known.isEmpty())
        rider.competicion = who == Who::man || who == Who::woman ? "C" : "P";
    if (who == Who::staff)
        for (QString* number : {&rider.DNI, &rider.llicencia})
            if (!number->isEmpty())
                *number += u'.';
}

}
