#include "timetrial/ui/board/form_ravod_pantalla.h"

#include "capture/texts.h"
#include "common/values/names.h"
#include "platform/ui/boxes/choice_box.h"
#include "results/texts.h"
#include "screens/texts.h"
#include "screens/ui/display/arrival_panel.h"
#include "screens/ui/frame/screen_list.h"
#include "screens/ui/frame/stage.h"
#include "timetrial/texts.h"

#include <QBoxLayout>

namespace timetrial {

using namespace std::chrono_literals;
using screens::ArrivalPanel;
using screens::ScreenList;

namespace {

constexpr auto pageTime = 10s;
constexpr double typeOfTwoRuns = 0.8; ///< or their times would leave the names no room

ArrivalPanel::Row rowOf(const Row& starter)
{
    if (!starter)
        return {};
    return {QString::number(starter->dorsal), common::shownName(*starter), {}, {}, {}};
}

}

FormRavodPantalla::FormRavodPantalla(QWidget* opener, const platform::Clock& clock)
    : PublicScreen("FormRavodPantalla", opener, clock)
    , general_(new ScreenList("DataGrid1"))
    , categories_(new QWidget)
    , ofCategory_(new ScreenList("DataGrid2", screens::colours::pale))
    , firsts_(new ScreenList("List1"))
    , arrived_(new ArrivalPanel("Frame1", text::dosUltimsCorredorsEnArribar, text::temps, text::clasif1402))
    , expected_(new ArrivalPanel("Frame2", text::propersCorredorsAArribar, text::temps, {}))
    , chooser_(new platform::ChoiceBox("Combo1"))
{
    const auto columns = [this](QWidget* left, int leftPart, QWidget* right, int rightPart, int stretch) {
        auto* row = new QHBoxLayout;
        stage().fit(row, 0, 24);
        row->addWidget(left, leftPart);
        row->addWidget(right, rightPart);
        contents()->addLayout(row, stretch);
    };
    auto* lists = new QVBoxLayout(categories_);
    stage().fit(lists, 0, 12);
    lists->addWidget(ofCategory_, 1);
    lists->addWidget(firsts_, 1);
    columns(general_, 11, categories_, 9, 1);
    columns(arrived_, 1, expected_, 1, 0);
    firsts_->setHeading(text::primerDeCadaCategoria);

    chooser_->setPlaceholderText(text::seleccioCategories.trimmed());
    strip()->addWidget(chooser_, 1);
    strip()->addWidget(commands().button({"Command1", text::closeScreen, [this] { close(); }}));
    platform::on(chooser_, &QComboBox::activated, this, [this](int index) { showCategory(index); });
    setForSpectators(true);
    setPageTime(pageTime);
}

void FormRavodPantalla::show(Board board)
{
    board_ = std::move(board);
    setHeadline(board_.title);
    setThousandths(board_.keepsThousandths);
    setRaceClock(board_.clock);
    for (ScreenList* list : {general_, ofCategory_})
        list->setTypeSize(board_.hasTwoRuns ? typeOfTwoRuns : 1);
    general_->setHeading(text::classificacioGeneral.trimmed(),
        QString("%1: %2   %3: %4")
            .arg(text::classificats.trimmed())
            .arg(board_.classified)
            .arg(text::falten.trimmed())
            .arg(board_.missing));
    general_->setTable(board_.general);
    firsts_->setTable(board_.firsts);
    firsts_->setVisible(!board_.firsts.rows.empty());
    categories_->setVisible(!board_.categories.empty() || !board_.firsts.rows.empty());

    QStringList titles;
    for (const Board::List& list : board_.categories)
        titles.append(list.title);
    chooser_->setChoices(titles);
    showCategory(std::min(category_, int(titles.size()) - 1));
    displayArrived();
    displayExpected();
}

void FormRavodPantalla::showCategory(int index)
{
    category_ = std::max(index, 0);
    ofCategory_->setVisible(!board_.categories.empty());
    chooser_->setCurrentIndex(index);
    if (index < 0)
        return;
    const Board::List& list = board_.categories[size_t(index)];
    ofCategory_->setHeading(list.title);
    ofCategory_->setTable(list.table);
}

/// A category that has shown all its pages makes way for the next one.
void FormRavodPantalla::turnPage()
{
    general_->turnPage();
    firsts_->turnPage();
    if (ofCategory_->turnPage() || board_.categories.empty())
        return;
    showCategory((category_ + 1) % int(board_.categories.size()));
}

void FormRavodPantalla::tick()
{
    PublicScreen::tick();
    displayExpected();
}

void FormRavodPantalla::displayArrived()
{
    std::vector<ArrivalPanel::Row> rows;
    for (const Board::Passage& passage : board_.arrived) {
        ArrivalPanel::Row row = rowOf(passage.starter);
        if (passage.time) {
            row.time = passage.time->text();
            row.fraction = passage.time->textWithThousandths().right(3).left(board_.keepsThousandths ? 3 : 2);
        }
        if (passage.place > 0)
            row.place = QString::number(passage.place);
        rows.push_back(row);
    }
    arrived_->setRows(rows);
}

void FormRavodPantalla::displayExpected()
{
    std::vector<ArrivalPanel::Row> rows;
    for (const Board::Passage& passage : board_.expected) {
        ArrivalPanel::Row row = rowOf(passage.starter);
        row.state = ArrivalPanel::Row::State::onTheRoad;
        if (const auto clock = raceTime(); clock && passage.start && *clock > *passage.start) {
            const RaceTime running = *clock - *passage.start;
            row.time = running.text();
            row.fraction = running.textWithThousandths().right(3).left(board_.keepsThousandths ? 3 : 2);
        }
        rows.push_back(row);
    }
    expected_->setRows(rows);
}

}
