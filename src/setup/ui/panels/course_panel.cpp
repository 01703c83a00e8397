#include "setup/ui/panels/course_panel.h"

#include "platform/text/numbers.h"
#include "platform/ui/windows/window.h"
#include "setup/texts.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>

namespace setup {

using platform::EntryBox;
using platform::EntryKind;
using platform::named;

namespace {

EntryBox* numberBox(const QString& name, Field field)
{
    auto* box = new EntryBox(name, EntryKind::decimal, 8);
    box->setLimits(limitsOf(field).minimum, limitsOf(field).maximum);
    box->setAlignment(Qt::AlignRight);
    box->setMaximumWidth(110);
    return box;
}

}

CoursePanel::CoursePanel()
    : Panel(text::recorregut)
    , boxes_{numberBox("Text1(7)", Field::distancia1), numberBox("Text1(8)", Field::distancia2),
          numberBox("Text1(9)", Field::distancia3)}
    , total_(named(new QLabel, "Label13"))
    , secondRace_(platform::as("quiet", named(new QLabel, "secondRace")))
    , takings_(new platform::Options("Option4", 0, {text::tresPresesDeTemps, text::unaPresaDeTemps}, 2))
    , together_(numberBox("Text1(11)", Field::corredorsPerSortida))
    , circuit_(named(new QPushButton, "Command6"))
    , events_(named(new platform::Button(text::pruovesACellebrar), "events"))
    , passes_(new QWidget)
    , track_(numberBox("Text1(10)", Field::llargadaPista))
    , kilometre_(named(new QLabel, "Label10"))
    , limit_(numberBox("Text2", Field::foraControl))
{
    addLine(text::numeroDeVoltes, boxes_[0]);
    addLine(text::kmsPerVolta, boxes_[1]);
    addLine(text::kmsTotals, boxes_[2]);
    addLine(text::kmsTotals2667, total_);
    secondRace_->setWordWrap(true);
    addLine(secondRace_);
    addLine(takings_);
    addLine(circuit_);
    addLine(text::sortenJunts, together_);
    addLine(text::llargadaDeLaPista, track_);
    addLine(text::unKilometre, kilometre_);
    addLine(events_);
    addLine(text::foraDeControl, limit_);
    setCaption(limit_, text::foraDeControl + " %");

    auto* grid = new QGridLayout(passes_);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setVerticalSpacing(4);
    for (int pass = 0; pass < int(pass_.size()); ++pass) {
        auto* box = named(new platform::CheckBox(text::pasIntermedi.with(pass + 1)), "Check3", pass);
        pass_[size_t(pass)] = box;
        grid->addWidget(box, pass / 2, pass % 2, Qt::AlignLeft);
        platform::on(box, &QCheckBox::clicked, this, [this] { keepPassesInOrder(); });
    }
    addLine(passes_);

    for (EntryBox* box : boxes_)
        platform::on(box, &QLineEdit::textEdited, this, [this] { showTotal(); });
    platform::on(track_, &QLineEdit::textChanged, this, [this] { showKilometre(); });
}

void CoursePanel::nameDistances(Distances distances)
{
    const bool legs = distances == Distances::twoLegs || distances == Distances::threeLegs;
    const std::array<platform::Text, 3> captions = legs
        ? std::array{text::kmsPrimerTram, text::kmsSegonTram, text::kmsTercerTram}
        : std::array{text::numeroDeVoltes, text::kmsPerVolta, text::kmsTotals};
    const std::array shown = boxesOf(distances);
    for (size_t i = 0; i < boxes_.size(); ++i) {
        setCaption(boxes_[i], captions[i].trimmed());
        showLine(boxes_[i], shown[i]);
    }
    showLine(total_, legs);
    const auto many = distances == Distances::twoLegs ? text::dosPresesDeTemps : text::tresPresesDeTemps;
    takings_->setCaption(0, many.trimmed());
}

void CoursePanel::display(const RaceEntries& entries, const Offer& offer)
{
    distances_ = offer.distancies;
    nameDistances(distances_);
    for (size_t i = 0; i < boxes_.size(); ++i)
        boxes_[i]->setText(entries.distancies[i]);
    const QString way = wayOfSecondRace(entries.record, distances_);
    secondRace_->setText(text::secondRaceHasItsWay.with(way));
    secondRace_->setVisible(!way.isEmpty());
    const int takings = int(entries.record.grup(1).voltes);
    takings_->choose(takings == 1);
    if (takings > 1 && takings != entries.presesUsuals)
        takings_->setCaption(0, text::moreTakings.with(takings));
    takings_->setVisible(offer.presesDeTemps);
    circuit_->setVisible(distances_ == Distances::lapGroups || distances_ == Distances::severalRaces);
    together_->setText(entries.corredorsPerSortida);
    showLine(together_, offer.corredorsPerSortida);
    track_->setText(entries.llargadaPista);
    showLine(track_, offer.llargadaPista);
    showLine(kilometre_, offer.llargadaPista);
    events_->setVisible(offer.llargadaPista);
    limit_->setText(entries.foraControl);
    showLine(limit_, offer.foraControl);
    for (int pass = 0; pass < int(pass_.size()); ++pass)
        pass_[size_t(pass)]->setChecked(pass < entries.record.passosIntermedis);
    keepPassesInOrder();
    passes_->setVisible(offer.passosIntermedis);
    if (distances_ != Distances::laps)
        showTotal();
}

void CoursePanel::collect(RaceEntries& entries) const
{
    for (size_t i = 0; i < boxes_.size(); ++i)
        entries.distancies[i] = boxes_[i]->text();
    const bool isTakenOnce = takings_->chosen() == 1;
    if (double& takings = entries.record.grup(1).voltes; takings_->isVisibleTo(this) && isTakenOnce != (takings == 1))
        takings = isTakenOnce ? 1 : entries.presesUsuals;
    entries.corredorsPerSortida = together_->text();
    entries.llargadaPista = track_->text();
    entries.foraControl = limit_->text();
    entries.record.passosIntermedis
        = int(std::count_if(pass_.begin(), pass_.end(), [](const QCheckBox* box) { return box->isChecked(); }));
}

QWidget* CoursePanel::boxOf(Field field) const
{
    switch (field) {
    case Field::distancia1:
        return boxes_[0];
    case Field::distancia2:
        return boxes_[1];
    case Field::distancia3:
        return boxes_[2];
    case Field::corredorsPerSortida:
        return together_;
    case Field::foraControl:
        return limit_;
    case Field::llargadaPista:
        return track_;
    default:
        return nullptr;
    }
}

/// Laps times kilometres gives the total, which can still be typed over; legs are added up.
void CoursePanel::showTotal()
{
    if (distances_ == Distances::laps) {
        const auto total = totalOfLaps(boxes_[0]->text(), boxes_[1]->text());
        if (total && !boxes_[2]->hasFocus())
            boxes_[2]->setText(platform::decimalText(*total, u','));
        return;
    }
    const std::array legs = {boxes_[0]->text(), boxes_[1]->text(), boxes_[2]->text()};
    total_->setText(platform::decimalText(totalOfLegs(legs, distances_), u','));
}

void CoursePanel::showKilometre()
{
    if (const auto kilometre = voltesKilometre(platform::parseDecimal(track_->text()).value_or(0)))
        kilometre_->setText(QString("%1 %2, %3 %4")
                                .arg(kilometre->voltes)
                                .arg(text::voltes.trimmed())
                                .arg(kilometre->metres)
                                .arg(text::metres.trimmed()));
}

/// Nobody passes the third point who has not passed the second.
void CoursePanel::keepPassesInOrder()
{
    bool reached = true;
    for (QCheckBox* box : pass_) {
        box->setEnabled(reached);
        if (!reached)
            box->setChecked(false);
        reached = box->isChecked();
    }
}

}
