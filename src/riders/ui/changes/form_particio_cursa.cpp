#include "riders/ui/changes/form_particio_cursa.h"

#include "common/texts.h"
#include "common/ui/leave_unstored.h"
#include "platform/text/in_lines.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/controls.h"
#include "racedata/arrivals/arrivals_by_race.h"
#include "riders/texts.h"
#include "setup/race/store_race.h"
#include "setup/texts.h"

#include <QGridLayout>
#include <QPushButton>

namespace riders {

using platform::Label;
using platform::NumberBox;

/// Their categories and courses.
static std::array<common::Grup, 2> racesOf(const common::RegistreCursa& record)
{
    return {record.grup(1), record.grup(2)};
}

FormParticioCursa::FormParticioCursa(
    std::shared_ptr<common::Race> race, const RaceSplit& split, platform::Reply<QString> stored, QWidget* opener)
    : Window("FormParticioCursa", opener)
    , race_(std::move(race))
    , stored_(std::move(stored))
    , split_(split)
    , read_(racesOf(race_->record()))
    , dividesAnew_(race_->record().numGrups != int(split.parts.size())
          || common::CategorySet::parse(read_.front().categories) != split.parts.front().categories)
{
    setTitle(text::particioDeCursa.caption(), text::opcioPartiraCursaDuesSegonsCategories.caption());
    for (const RaceSplit::Part& part : split_.parts) {
        auto* grid = sheet(body(), (boxes_.empty() ? text::cursa1 : text::cursa2).caption());
        auto* categories = platform::named(new Label(part.categories.codes().join(", ")), "Label4", int(boxes_.size()));
        categories->setWordWrap(true);
        grid->addWidget(new Label(text::categories), 0, 0);
        grid->addWidget(categories, 0, 1, 1, 4);
        grid->setColumnStretch(4, 1);
        for (int column = 0;
             const auto& [caption, value] : {std::pair(text::kms1679, part.km), std::pair(text::voltes, part.laps)}) {
            boxes_.push_back(
                new NumberBox(platform::indexed("Text1", int(boxes_.size())), NumberBox::Kind::decimal, 9999));
            boxes_.back()->setNumber(value);
            platform::enterAtDoubleClick(boxes_.back());
            grid->addWidget(new Label(caption), 1, column++);
            grid->addWidget(boxes_.back(), 1, column++);
        }
        boxes_.back()->setEnabled(race_->kind().circuit);
    }
    for (NumberBox* box : boxes_)
        box->setEnabled(box->isEnabled() && !split_.sharesCourse);
    body()->addWidget(halves_ = platform::named(new platform::CheckBox(text::dividirElsPremisPerDos), "Check1"));
    halves_->setChecked(split_.halvesPrizes);
    split_ = entered();

    addButton("Command1(1)", text::noPartirLaCursa.caption(), Role::aside, [this] { join(); });
    setTabOrder(boxes_.back(), addButton("Command1(0)", text::continuar.caption(), Role::main, [this] { accept(); }));
    boxes_.front()->selectAll();
    resize(680, sizeHint().height());
}

RaceSplit FormParticioCursa::entered() const
{
    RaceSplit split = split_;
    for (size_t box = 0; RaceSplit::Part & part : split.parts) {
        part.km = boxes_[box++]->number();
        part.laps = boxes_[box++]->number();
    }
    split.halvesPrizes = halves_->isChecked();
    return split;
}

void FormParticioCursa::accept()
{
    if (NumberBox* wrong = platform::firstWrong(boxes_))
        return say(wrong->problem(), wrong);
    race_->lookForForeignChanges();
    if (racesOf(race_->record()) != read_)
        return say(text::settingsChangedElsewhere);
    finish(racedata::changeRaces(*race_, [this](common::RegistreCursa& record) { entered().storeIn(record); }));
}

void FormParticioCursa::join()
{
    const bool wasSplit = race_->record().numGrups > 0 && !split_.sharesCourse;
    QStringList remarks = {racedata::changeRaces(
        *race_, [this](common::RegistreCursa& record) { setup::joinRaces(record, race_->kind()); })};
    if (wasSplit)
        remarks.append(text::joinedRaceHasCourseOfFirst.with(platform::decimalText(race_->record().grup(1).km, u',')));
    finish(platform::inLines(remarks));
}

void FormParticioCursa::finish(const QString& remark)
{
    split_ = entered();
    dividesAnew_ = false;
    stored_(remark);
    close();
}

bool FormParticioCursa::mayClose()
{
    return (entered() == split_ && !dividesAnew_) || common::leavesUnstored(this);
}

}
