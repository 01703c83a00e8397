#include "setup/ui/panels/classifications_panel.h"

#include "platform/ui/operator/operator.h"
#include "platform/ui/windows/window.h"
#include "racedata/ranking/passes.h"
#include "setup/texts.h"
#include "stored/texts.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QPushButton>

namespace setup {

using common::RegistreCursa;
using platform::named;
using racedata::passFields;

namespace {

constexpr int ofTheRace = 4;

constexpr std::array names
    = {&RegistreCursa::nomClas1, &RegistreCursa::nomClas2, &RegistreCursa::nomClas3, &RegistreCursa::nomClas4};

/// As much as the record holds, so that nobody sees a longer name than is printed.
constexpr int longestOfTheRace = 25;
constexpr int longestOfMarks = 32;

/// "Clas1", the name of a classification that has none.
QString emptyName(int classification)
{
    return text::clas + QString::number(classification + 1);
}

}

ClassificationsPanel::ClassificationsPanel()
    : Panel(text::classificacionsEspecials)
    , passesBlock_(new QWidget)
    , selection_(named(new platform::Button(text::categoriesAClassificar), "Command10"))
{
    setToolTip(text::entrarDadesClassificacionsEspecials);
    auto* passes = new QGridLayout(passesBlock_);
    passes->setContentsMargins(0, 0, 0, 0);
    passes->setVerticalSpacing(4);
    passes->setColumnStretch(1, 1);
    const platform::Text captions[] = {text::muntanya, text::metesVolants556, text::esprintsEspecials557,
        text::interVolta534, text::classificacioEspecial};
    for (int i = 0; i < ofPasses; ++i) {
        passes_[size_t(i)] = named(new QCheckBox, "CheckClasEsp", i);
        passes_[size_t(i)]->setAccessibleName(captions[i].trimmed());
        passesButtons_[size_t(i)] = named(new platform::Button(captions[i]), "Command1", i);
        passes->addWidget(passes_[size_t(i)], i, 0);
        passes->addWidget(passesButtons_[size_t(i)], i, 1);
        platform::on(passes_[size_t(i)], &QCheckBox::clicked, this, [this, i] { switchPasses(i); });
    }
    addLine(withHint(passesBlock_, 4, text::marcaClassificacionsVolsUtilitzarHaCursa));

    auto* marksBlock = new QWidget;
    auto* marks = new QGridLayout(marksBlock);
    marks->setContentsMargins(0, 4, 0, 0);
    marks->setVerticalSpacing(4);
    for (int i = 0; i < ofMarks; ++i) {
        marks_[size_t(i)] = named(new QCheckBox, "CheckClas", i);
        marks->addWidget(marks_[size_t(i)], i / 2, i % 2, Qt::AlignLeft);
        platform::on(marks_[size_t(i)], &QCheckBox::clicked, this, [this, i] { switchMarks(i); });
    }
    addLine(withHint(marksBlock, 3, text::indicaClassificacionsVolsUtilizarHaCursa));
    selection_->setToolTip(text::predeterminaCategoriesSortiran);
    addLine(withHint(selection_, 2, text::triaGrupsCategoriesVolsSurtinLlistats));
}

void ClassificationsPanel::switchPasses(int classification)
{
    QCheckBox* box = passes_[size_t(classification)];
    QPushButton* button = passesButtons_[size_t(classification)];
    if (classification == ofTheRace) {
        QString name;
        if (box->isChecked())
            name
                = platform::askForText(this, {text::entraNomVolsTingui, {}, text::classificacioEspecialPuntsTipusMetes})
                      .value_or(QString())
                      .trimmed()
                      .left(longestOfTheRace)
                      .trimmed();
        box->setChecked(!name.isEmpty());
        button->setText(name.isEmpty() ? text::classificacioEspecial.trimmed() : name);
    }
    button->setEnabled(box->isChecked());
}

void ClassificationsPanel::switchMarks(int classification)
{
    QCheckBox* box = marks_[size_t(classification)];
    const platform::Text question
        = printsBasque() ? text::entraNomVolsTinguiPrimerAm : text::entraNomVolsTinguiLocalProvincial;
    QString name;
    if (box->isChecked())
        name = platform::askForText(this, {question, box->text(), text::classificacioEspecialSegonsOrdreGeneral})
                   .value_or(QString())
                   .trimmed()
                   .left(longestOfMarks)
                   .trimmed();
    showMarks(classification, name == emptyName(classification) ? QString() : name);
}

void ClassificationsPanel::showMarks(int classification, const QString& name)
{
    QCheckBox* box = marks_[size_t(classification)];
    box->setChecked(!name.isEmpty());
    box->setText(name.isEmpty() ? emptyName(classification) : name);
}

void ClassificationsPanel::display(const RaceEntries& entries, const Offer& offer)
{
    const RegistreCursa& record = entries.record;
    for (size_t i = 0; i < passFields.size(); ++i) {
        const bool held = isHeld(record, passFields[i].kind);
        passes_[i]->setChecked(held);
        passesButtons_[i]->setEnabled(held);
    }
    const bool isNamed = isHeld(record, racedata::Special::especial) && !record.nomClasEspecial.isEmpty();
    passesButtons_[ofTheRace]->setText(isNamed ? record.nomClasEspecial : text::classificacioEspecial.trimmed());
    passesBlock_->parentWidget()->setVisible(offer.clasPerPassos);
    for (int i = 0; i < ofMarks; ++i) {
        const QString& stored = record.*names[size_t(i)];
        showMarks(i, stored.startsWith(u'*') ? stored.mid(1) : QString());
        marks_[size_t(i)]->setVisible(i < offer.clasExtres);
    }
}

void ClassificationsPanel::collect(RaceEntries& entries) const
{
    RegistreCursa& record = entries.record;
    for (size_t i = 0; i < passFields.size(); ++i)
        record.*passFields[i].held = passes_[i]->isChecked() ? "S" : "";
    record.nomClasEspecial = passesButtons_[ofTheRace]->text();
    for (size_t i = 0; i < names.size(); ++i)
        record.*names[i] = marks_[i]->isChecked() ? u'*' + marks_[i]->text() : QString();
}

}
