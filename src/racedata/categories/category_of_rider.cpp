#include "racedata/categories/category_of_rider.h"

#include "common/values/names.h"
#include "racedata/categories/category_table.h"

#include <QRegularExpression>

#include <unordered_set>

namespace racedata {

std::optional<int> anyNaixement(const QString& codiUCI)
{
    static const QRegularExpression nationAndYear("^[^0-9]{3}((19|20)[0-9]{2})");
    const auto found = nationAndYear.match(codiUCI);
    return found.hasMatch() ? std::optional(found.captured(1).toInt()) : std::nullopt;
}

bool isBornFrom(int year, const Rider& rider)
{
    return year == 0 || anyNaixement(rider.codiUCI).value_or(year) >= year;
}

int replaceCategory(platform::Transaction& transaction, const QString& table, const QString& from, const QString& to)
{
    return posaCamp(transaction, table, "categoria", to, {"categoria=?", {from}});
}

bool isWomens(const QString& category)
{
    return category.startsWith(u'F') || category == "O-FEM" || category == "DONES";
}

void takeSexFromCategory(Rider& rider)
{
    if (rider.sexe.isEmpty() && isWomens(rider.categoria))
        rider.sexe = "F";
}

QString womensCategoryBeside(const QString& category)
{
    static const QHash<QString, QString> womens = {{"PRBEN", "FPRBE"}, {"BENJA", "FBENJ"}, {"PRINC", "FPRIN"},
        {"ALEVI", "FALEV"}, {"INFAN", "FINFA"}, {"BENJ1", "FBEN1"}, {"BENJ2", "FBEN2"}, {"PROM1", "FPRO1"},
        {"PROM2", "FPRO2"}, {"PRIN1", "FPRI1"}, {"PRIN2", "FPRI2"}, {"ALE-1", "FAL-1"}, {"ALE-2", "FAL-2"},
        {"INF-1", "FIN-1"}, {"INF-2", "FIN-2"}, {"CADET", "F-CAD"}, {"JUNIO", "F-JUN"}, {"SUB21", "F-S23"},
        {"SUB23", "F-S23"}, {"ELITE", "F-ELI"}, {"MA-30", "F-M30"}, {"MA-40", "F-M40"}, {"MA-50", "F-M50"},
        {"MA-60", "F-M60"}, {"CLTUR", "FCLTU"}, {"O-MAS", "O-FEM"}, {"HOMES", "DONES"}};
    return womens.value(category);
}

CategoryNames::CategoryNames(const platform::Database& database)
{
    for (const Category& category : categoriesOpenTo(database, {})) {
        codes_.insert(common::titleKey(category.titulo), category.categoria);
        codes_.insert(common::titleKey(category.categoria), category.categoria);
    }
    codes_.remove(QString()); // not every category has a title
}

QString CategoryNames::codeOf(const QString& written) const
{
    if (const auto code = codes_.constFind(common::titleKey(written)); code != codes_.cend())
        return *code;
    static const QRegularExpression women(R"(\b((FEM|DON[AE]|MUJER|CHICA|NOI[AE])\w*|F\b)\.?)");
    static const QRegularExpression master(R"(^M(ASTERS?)?[ -]*(?=\d0(?!\d)))");
    static const QRegularExpression separators("[ -]");
    constexpr int codeLength = 5;
    QString words = common::nameKey(written).toUpper();
    const bool isWomens = words.contains(women);
    words = words.remove(women).simplified();
    if (words.startsWith("ELIT") || (words.isEmpty() && common::titleKey(written).startsWith("fem")))
        words = "ELITE"; // "Elit", "Elits", and women without a category
    if (words.startsWith("PREB"))
        words.remove(2, 1); // "Prebenjamí" has the code PRBEN
    for (const QString& form : {words, QString(words).remove(separators), QString(words).replace(master, "MA-")}) {
        const QString code = form.left(codeLength);
        if (const QString womens = womensCategoryBeside(code); !womens.isEmpty())
            return isWomens ? womens : code;
        if (const QString known = codes_.value(common::titleKey(code)); !isWomens && !known.isEmpty())
            return known; // "Sènior", "Veterano"
    }
    return written;
}

int canviaCategoriaPerAnys(
    platform::Transaction& transaction, const QString& table, const std::vector<int>& ids, const AgeGroup& group)
{
    const std::unordered_set<int> shown(ids.begin(), ids.end());
    int changed = 0;
    for (const Rider& rider :
        readRows<Rider>(transaction, table, columnsNamed<Rider>({"codiUCI", "categoria", "sexe"}))) {
        const auto born = anyNaixement(rider.codiUCI);
        if (!shown.contains(rider.id) || !born || *born < group.firstYear || *born > group.lastYear)
            continue;
        const bool isWoman = rider.sexe == "F" || isWomens(rider.categoria);
        const QString& category = isWoman && !group.womensCategory.isEmpty() ? group.womensCategory : group.category;
        if (rider.categoria != category)
            changed += posaCamp(transaction, table, "categoria", category, Condition::rider(rider.id));
    }
    return changed;
}

QString ageGroupOf(const QString& category)
{
    static const QStringList masters = {"MA-", "F-M"},
                             young = {"PRB", "PRO", "BEN", "PRI", "ALE", "INF", "CADET", "JUNIO", "FPB", "FPR", "FBEN",
                                 "FAL", "FIN", "F-CAD", "F-JUN"};
    const auto begins = [&](const QString& beginning) { return category.startsWith(beginning); };
    return std::ranges::any_of(masters, begins) ? "master" : std::ranges::any_of(young, begins) ? "young" : "";
}

QString nomCategoria(const QString& code)
{
    struct Name {
        const char* code; ///< a "*" stands for any end
        const char* name;
    };
    static constexpr Name names[] = {
        {"PRB*", "PREBENJAMIN"},
        {"BEN*", "BENJAMIN"},
        {"PRO*", "PROMESA"},
        {"PRI*", "PRINCIPIANTE"},
        {"ALE*", "ALEVIN"},
        {"INF*", "INFANTIL"},
        {"JUNIO", "JUNIOR"},
        {"CADET", "CADETE"},
        {"SUB23", "SUB-23"},
        {"MA-30", "MASTER 30"},
        {"MA-40", "MASTER 40"},
        {"MA-50", "MASTER 50"},
        {"MA-60", "MASTER 60"},
        {"FPRB*", "PREBENJAMIN FEM."},
        {"FPRO*", "PROMESA FEM."},
        {"FPRI*", "PRINCIPIANTE FEM."},
        {"FAL*", "ALEVIN FEM."},
        {"FIN*", "INFANTIL FEM."},
        {"FBEN*", "BENJAMIN FEM."},
        {"F-CAD", "CADETE FEM."},
        {"F-JUN", "JUNIOR FEM."},
        {"F-ELI", "ELITE FEM."},
        {"F-S23", "ELITE FEM."}, // as the women's elite, with whom they are classified
        {"F-M30", "MASTER 30 FEM."},
        {"F-M40", "MASTER 40 FEM."},
        {"F-M50", "MASTER 50 FEM."},
        {"F-M60", "MASTER 60 FEM."},
        {"CLTUR", "CICLOTURISTA MASCULINO"},
        {"FCLTU", "CICLOTURISTA FEMENINA"},
        {"CTOPE", "CICLOTURISTA OPEN"},
    };
    for (const Name& name : names) {
        QString wanted = name.code;
        if (wanted.endsWith(u'*') ? code.startsWith(wanted.chopped(1)) : code == wanted)
            return name.name;
    }
    return code;
}

}
