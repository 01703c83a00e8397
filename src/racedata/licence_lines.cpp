#include "racedata/licence_lines.h"

#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "racedata/letters.h"
#include "racedata/licence_categories.h"
#include "racedata/transponders.h"

namespace racedata {

namespace {

constexpr int withoutPlace = 999;

/// The fields of a line, without blanks around them; those that a short line lacks are empty.
class Fields {
public:
    Fields(QStringView line, QChar separator)
    {
        for (qsizetype start = 0, end = 0; end >= 0; start = end + 1) {
            end = line.indexOf(separator, start);
            fields_.append(line.sliced(start, (end < 0 ? line.size() : end) - start));
        }
    }
    explicit Fields(const QStringList& items)
    {
        for (const QString& item : items)
            fields_.append(item);
    }

    QString text(int place) const { return view(place).toString(); }
    /// In the letters of an MS-DOS program.
    QString name(int place) const { return platform::fromMsDos(text(place)); }
    /// The number that the field begins with.
    double number(int place) const { return platform::leadingNumber(view(place)); }
    int bib(int place) const
    {
        constexpr int most = 32767;
        const double bib = number(place);
        return bib >= 0 && bib <= most ? int(bib + 0.5) : 0;
    }

    /// Without a name, or without any number, it is nobody.
    bool isSomebody(std::initializer_list<int> names, std::initializer_list<int> numbers) const
    {
        const auto filled = [&](int place) { return !view(place).isEmpty(); };
        return std::any_of(names.begin(), names.end(), filled) && std::any_of(numbers.begin(), numbers.end(), filled);
    }

private:
    QStringView view(int place) const { return place < fields_.size() ? fields_[place].trimmed() : QStringView(); }

    QVarLengthArray<QStringView, 24> fields_; // no memory of its own: it is made for each line
};

/// What all licence holders have in common, and the licence's kind.
Rider& begun(Licence& licence, QChar tipus)
{
    licence.tipus = tipus;
    Rider& rider = licence.rider;
    rider.retirat = "A";
    rider.federado = "F";
    rider.caducitat = inactiveTransponder;
    rider.llocsUCI = rider.llocsUCIM = withoutPlace;
    return rider;
}

void posaClub(Rider& rider, const QString& club, const QString& sponsor)
{
    rider.club = club;
    rider.publicitat = sponsor.isEmpty() ? club : sponsor;
    rider.abrClub = rider.publicitat.left(3);
}

QString orNoClub(const QString& club)
{
    return club.isEmpty() ? "NO CLUB" : club;
}

/// The number by which riders are told apart, and the identity number as the file gave it.
void posaDNI(Rider& rider, const LicenceContext& context)
{
    rider.copiaDNI = rider.DNI;
    if (context.tipusDNI == 1)
        rider.DNI = rider.llicencia;
}

}

bool liniaTORV(QStringView line, const LicenceContext& context, Licence* licence)
{
    enum {
        copa,
        estat,
        dorsal,
        nom,
        cognom1,
        cognom2,
        categoria,
        nacio,
        lliure,
        DNI,
        federacio,
        llicencia,
        club,
        abrClub,
        publicitat,
        naixement = 19
    };
    constexpr int beforeFields = 2;
    const Fields fields(line.mid(beforeFields), u',');
    if (!fields.isSomebody({nom, cognom1}, {DNI, llicencia}))
        return false;
    if (!licence)
        return true;

    Rider& rider = begun(*licence, line[0]);
    rider.copa = fields.text(copa).left(1);
    rider.dorsal = fields.bib(dorsal);
    rider.nom = fields.name(nom);
    rider.cognom1 = fields.name(cognom1);
    rider.cognom2 = fields.name(cognom2);
    rider.nacio = fields.text(nacio).toUpper().left(3);
    rider.DNI = fields.text(DNI);
    rider.llicencia = fields.text(llicencia);
    rider.federacio = nomProvincia(fields.text(federacio));
    posaClub(rider, orNoClub(fields.name(club)), fields.name(publicitat));
    const QString born = fields.text(naixement); // ddmmyyyy
    rider.codiUCI = rider.nacio.leftJustified(3) + born.right(4) + born.mid(2, 2) + born.left(2);
    categoriaFederacio(rider, fields.number(categoria), CategoryTable::national, context.year);
    posaDNI(rider, context);
    rider.tarvenca = 1;
    return true;
}

bool liniaTarvenca(QStringView line, const LicenceContext& context, Licence* licence)
{
    enum {
        lliure1,
        transponder,
        caducitat,
        nom,
        cognom1,
        cognom2,
        lliure2,
        categoria,
        federacio,
        llicencia,
        DNI,
        club,
        lliure3,
        publicitat,
        codiUCI,
        lliure4,
        eMail,
        mobil,
        regional
    };
    constexpr int beforeFields = 2, bibDigits = 3;
    const Fields fields(line.mid(beforeFields), u';');
    if (!fields.isSomebody({nom, cognom1, cognom2}, {DNI, llicencia}))
        return false;
    if (!licence)
        return true;

    Rider& rider = begun(*licence, line[0]);
    rider.dorsal = int(platform::leadingNumber(line.left(bibDigits)));
    rider.nTransponder = fields.text(transponder);
    if (const QString end = fields.text(caducitat); !end.isEmpty())
        rider.caducitat = end;
    rider.nom = fields.name(nom);
    rider.cognom1 = fields.name(cognom1);
    rider.cognom2 = fields.name(cognom2);
    if (rider.cognom1.isEmpty())
        std::swap(rider.cognom1, rider.cognom2);
    rider.federacio = nomProvincia(fields.text(federacio));
    rider.llicencia = fields.text(llicencia);
    rider.DNI = fields.text(DNI);
    rider.codiUCI = fields.text(codiUCI);
    rider.nacio = rider.codiUCI.left(3);
    for (QString* number : {&rider.DNI, &rider.codiUCI})
        if (number->isEmpty())
            *number = rider.llicencia;
    if (rider.llicencia.isEmpty())
        rider.llicencia = rider.DNI;
    posaClub(rider, orNoClub(fields.name(club)), fields.name(publicitat));
    rider.eMail = fields.text(eMail);
    rider.mobil = fields.text(mobil);
    const int flag = int(fields.number(regional)); // 0 of this federation, 1 of another one
    rider.tarvenca = flag == 0 || flag == 1 ? flag + 2 : flag;
    posaDNI(rider, context);
    categoriaFederacio(rider, fields.number(categoria), CategoryTable::tarvenca, context.year);
    return true;
}

bool liniaBalear(QStringView line, const LicenceContext&, Licence* licence)
{
    enum { tipus, copa, estat, dorsal, nom, cognom1, cognom2, categoria, llicencia, DNI, club, publicitat };
    const QStringList items = platform::itemsOf(line.toString());
    const Fields fields(items);
    if (!fields.isSomebody({nom, cognom1}, {DNI, llicencia}))
        return false;
    if (!licence)
        return true;

    struct Beginning {
        const char* text;
        const char* categoria;
        const char* sexe;
    };
    static constexpr Beginning beginnings[] = {{"AL", "ALE-1", "M"}, {"IN", "INF-1", "M"}, {"FA", "FAL-1", "F"},
        {"FI", "FIN-1", "F"}, {"PRIN", "PRIN1", "M"}, {"CS", "SENIO", "M"}};

    Rider& rider = begun(*licence, fields.text(tipus).isEmpty() ? u' ' : fields.text(tipus)[0]);
    rider.copa = fields.text(copa).left(1);
    rider.dorsal = fields.bib(dorsal);
    rider.nom = fields.name(nom);
    rider.cognom1 = fields.name(cognom1);
    rider.cognom2 = fields.name(cognom2);
    rider.categoria = fields.text(categoria).left(5);
    rider.sexe = "M";
    for (const Beginning& beginning : beginnings)
        if (rider.categoria.startsWith(QLatin1String(beginning.text))) {
            rider.categoria = beginning.categoria;
            rider.sexe = beginning.sexe;
            break;
        }
    rider.llicencia = fields.text(llicencia);
    rider.DNI = rider.codiUCI = fields.text(DNI);
    posaClub(rider, fields.name(club), fields.name(publicitat));
    rider.nacio = "ESP";
    rider.federacio = "BALEAR";
    rider.competicion = "C";
    return true;
}

bool liniaMadrid(QStringView line, const LicenceContext& context, Licence* licence)
{
    enum {
        tipus,
        copa,
        estat,
        dorsal,
        nom,
        cognom1,
        cognom2,
        categoria,
        nacio,
        naixement,
        DNI,
        club,
        abrClub,
        publicitat
    };
    const Fields fields(line.mid(1), u',');
    if (!fields.isSomebody({nom, cognom1}, {DNI}))
        return false;
    if (!licence)
        return true;

    Rider& rider = begun(*licence, line[0]);
    rider.copa = fields.text(copa).left(1);
    rider.dorsal = fields.bib(dorsal);
    rider.nom = fields.name(nom);
    rider.cognom1 = fields.name(cognom1);
    rider.cognom2 = fields.name(cognom2);
    rider.nacio = fields.text(nacio).toUpper().left(3);
    rider.codiUCI = rider.nacio.leftJustified(3) + fields.text(naixement);
    rider.DNI = rider.llicencia = fields.text(DNI);
    rider.federacio = "MADRID";
    posaClub(rider, orNoClub(fields.name(club)), fields.name(publicitat));
    categoriaFederacio(rider, fields.number(categoria), CategoryTable::national, context.year);
    posaDNI(rider, context);
    return true;
}

bool liniaGenerica(QStringView line, const LicenceContext& context, Licence* licence)
{
    enum { dorsal, nom, cognom1, cognom2, codi, categoria, DNI, codiUCI, club, publicitat };
    const Fields fields(line.mid(1), u',');
    if (!fields.isSomebody({nom, cognom1}, {DNI}))
        return false;
    if (!licence)
        return true;

    Rider& rider = begun(*licence, line[0]);
    rider.dorsal = fields.bib(dorsal);
    rider.nom = fields.name(nom);
    rider.cognom1 = fields.name(cognom1);
    rider.cognom2 = fields.name(cognom2);
    rider.categoria = fields.text(categoria).left(5);
    rider.DNI = rider.llicencia = fields.text(DNI);
    rider.codiUCI = fields.text(codiUCI);
    rider.nacio = rider.codiUCI.left(3);
    posaClub(rider, orNoClub(fields.name(club)), fields.name(publicitat));
    if (const double number = fields.number(codi); number != 0)
        categoriaFederacio(rider, number, CategoryTable::national, context.year);
    posaDNI(rider, context);
    return true;
}

}
