#include "racedata/entries/letters.h"

#include "racedata/entries/tidied.h"

namespace racedata {

namespace {

QString withOneCapital(const QString& name)
{
    return name.left(1).toUpper() + name.mid(1).toLower();
}

void format(Rider& rider, Letters form)
{
    switch (form) {
    case Letters::majuscules:
    case Letters::nomsEnMinuscules:
        for (QString* text :
            {&rider.nom, &rider.cognom1, &rider.cognom2, &rider.nacio, &rider.club, &rider.publicitat, &rider.abrClub})
            *text = text->toUpper();
        if (form == Letters::nomsEnMinuscules)
            rider.nom = withCapitals(rider.nom);
        break;
    case Letters::minuscules:
        rider.nom = withCapitals(rider.nom);
        rider.cognom1 = withOneCapital(rider.cognom1);
        rider.cognom2 = withOneCapital(rider.cognom2);
        break;
    case Letters::abreviaturaPublicitat:
        rider.abrClub = tidied(rider.publicitat.left(3));
        break;
    case Letters::abreviaturaClub:
        rider.abrClub = tidied(rider.club.left(3));
        break;
    }
}

}

QString withCapitals(const QString& name)
{
    QString result = name.toLower();
    for (qsizetype i = 0; i < result.size(); ++i)
        if (i == 0 || result[i - 1] == u' ')
            result[i] = result[i].toUpper();
    return result;
}

void formataLletres(platform::Transaction& transaction, const QString& table, Letters form)
{
    const auto columns = columnsNamed<Rider>({"nom", "cognom1", "cognom2", "nacio", "club", "publicitat", "abrClub"});
    for (const Rider& before : readRows<Rider>(transaction, table, columns)) {
        Rider after = before;
        format(after, form);
        changeRow(transaction, table, before, after, columns);
    }
}

int posaNacioUCI(platform::Transaction& transaction, const QString& table)
{
    return transaction.run("UPDATE " + platform::quotedName(table)
        + " SET nacio=upper(substr(codiUCI,1,3)) WHERE codiUCI GLOB '[A-Za-z][A-Za-z][A-Za-z]*'");
}

void completaCodisAmbDNI(platform::Transaction& transaction, const QString& table)
{
    for (const QString column : {"codiUCI", "llicencia"})
        transaction.run(
            "UPDATE " + platform::quotedName(table) + " SET " + column + "=DNI WHERE " + column + "='' AND DNI<>''");
}

int posaDNIIgualLlicencia(platform::Transaction& transaction, const QString& table)
{
    return transaction.run("UPDATE " + platform::quotedName(table) + " SET DNI=llicencia WHERE llicencia<>''");
}

int copiaColumna(platform::Transaction& transaction, const QString& table, const QString& target, const QString& source)
{
    return transaction.run("UPDATE " + platform::quotedName(table) + " SET " + platform::quotedName(target) + u'='
        + platform::quotedName(source));
}

}
