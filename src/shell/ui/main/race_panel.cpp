#include "shell/ui/main/race_panel.h"

#include "capture/texts.h"
#include "mtb/texts.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "platform/ui/windows/window.h"
#include "printing/texts.h"
#include "racedata/event_race.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "setup/texts.h"
#include "shell/race_picture.h"
#include "shell/series.h"
#include "shell/texts.h"
#include "tools/texts.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QImageReader>
#include <QLabel>
#include <QPushButton>

namespace shell {

using platform::as;
using platform::named;

namespace {

constexpr QSize pictureSize(192, 120);
constexpr int jobColumns = 3;

QLabel* value(const char* name)
{
    auto* label = named(new QLabel, name);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse);
    return label;
}

}

RacePanel::RacePanel(const common::Installation& installation)
    : installation_(installation)
    , picture_(named(new QLabel, "Picture1"))
    , title_(as("figure", named(new QLabel, "Label5")))
    , date_(value("Label10"))
    , type_(value("Label9"))
    , category_(value("Label2"))
    , distance_(value("distance"))
    , riders_(value("riders"))
    , numberCaption_(as("quiet", new platform::Label(text::raceNumber)))
    , number_(value("Label39"))
{
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(8);
    buildSummary();
    raceJobs_ = buildJobs();
    seriesJobs_ = buildJobs();
    for (const JobRules& rules : jobs()) {
        auto* button = as("job", named(new platform::Button(rules.caption, this), "CommandTria", rules.index));
        platform::on(button, &QPushButton::clicked, this, [this, job = rules.job] { Q_EMIT jobChosen(job); });
        buttons_[rules.job] = button;
    }
    layout->addStretch(1);
}

void RacePanel::buildSummary()
{
    QGridLayout* sheet = platform::Window::sheet(qobject_cast<QBoxLayout*>(layout()), text::dadesDeLaCursa1937);
    picture_->setFixedSize(pictureSize);
    sheet->addWidget(picture_, 0, 0, 5, 1);
    title_->setWordWrap(true);
    title_->setTextFormat(Qt::PlainText);
    sheet->addWidget(title_, 0, 1, 1, 4);
    const struct {
        QLabel* caption;
        QLabel* value;
        int row;
        int column;
    } values[] = {
        {as("quiet", new platform::Label(text::data)), date_, 1, 1},
        {as("quiet", new platform::Label(text::categoria)), category_, 1, 3},
        {as("quiet", new platform::Label(text::modalitat)), type_, 2, 1},
        {as("quiet", new platform::Label(text::distancia.caption())), distance_, 2, 3},
        {as("quiet", new platform::Label(text::classificats)), riders_, 3, 1},
        {numberCaption_, number_, 3, 3},
    };
    for (const auto& [caption, value, row, column] : values) {
        sheet->addWidget(caption, row, column);
        sheet->addWidget(value, row, column + 1);
    }
    sheet->setHorizontalSpacing(16);
    sheet->setColumnStretch(2, 1);
    sheet->setColumnStretch(4, 1);
    sheet->setRowStretch(4, 1);
}

QGridLayout* RacePanel::buildJobs()
{
    QGridLayout* sheet = platform::Window::sheet(qobject_cast<QBoxLayout*>(layout()), text::raceJobs);
    for (int column = 0; column < jobColumns; ++column)
        sheet->setColumnStretch(column, 1);
    return sheet;
}

void RacePanel::show(const common::Race& race, const RaceState& state)
{
    const common::RegistreCursa& record = race.record();
    title_->setText(record.titolCursa);
    date_->setText(record.dataCursa);
    category_->setText(record.categoriaCursa);
    // Of an event with several races it is the first one that is described.
    const common::Grup& first = record.grup(1);
    const bool hasOwnType = common::rules::racesHaveOwnTypes.holdsFor(race.kind()) && !first.titol.isEmpty();
    type_->setText(race.isTrackMeeting() ? text::reunioDePista : hasOwnType ? first.titol : record.modalitat);
    const double km = first.km;
    distance_->setText(km > 0 ? platform::decimalText(km, u',') + u' ' + text::kms.trimmed() : "-");
    // Counted by the last classification.
    riders_->setText(record.inscrits > 0 ? text::countOf.with(record.classificats, record.inscrits) : "-");
    number_->setText(QString::number(state.position));
    number_->setVisible(state.place.isInSeries());
    numberCaption_->setVisible(state.place.isInSeries());
    auto* series = qobject_cast<QGroupBox*>(seriesJobs_->parentWidget());
    series->setTitle(nameOfSeries(platform::nameOf(state.place.folder)));
    series->setVisible(state.place.isInSeries());
    showPicture(racePicture(hasOwnType ? racedata::kindOfRace(race, 1) : race.kind()));
    showJobs(state);
}

void RacePanel::showPicture(const QString& name)
{
    if (name == pictureShown_)
        return;
    QImageReader reader(platform::realPath(platform::joined(installation_.folders().imatges, name)));
    const qreal ratio = devicePixelRatioF();
    reader.setScaledSize(pictureSize * ratio);
    QPixmap picture = QPixmap::fromImageReader(&reader);
    picture.setDevicePixelRatio(ratio);
    picture_->setPixmap(picture);
    pictureShown_ = name;
}

/// Only the jobs that such a race has stand there, without gaps.
void RacePanel::showJobs(const RaceState& state)
{
    for (const auto& [job, button] : buttons_) {
        raceJobs_->removeWidget(button);
        seriesJobs_->removeWidget(button);
    }
    for (const JobRules& rules : jobs()) {
        QPushButton* button = buttons_[rules.job];
        const bool offered = isOffered(rules, state.place);
        if (offered) {
            QGridLayout* sheet = rules.isOfSeries() ? seriesJobs_ : raceJobs_;
            const int place = sheet->count();
            sheet->addWidget(button, place / jobColumns, place % jobColumns);
        }
        button->setVisible(offered);
        button->setEnabled(offered && isOpen(rules, state));
        button->setToolTip(tipOf(rules, state));
    }
}

void RacePanel::takeFocus()
{
    for (const JobRules& rules : jobs())
        if (QPushButton* button = buttons_[rules.job]; button->isEnabled() && button->isVisible()) {
            button->setFocus();
            return;
        }
}

}
