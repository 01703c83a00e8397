#include "tools/ui/calculator/rozuzozizev.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "common/ui/small_programs.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "platform/ui/controls/picture_view.h"
#include "tools/calculator/time_calculations.h"
#include "tools/texts.h"
#include "tools/ui/calculator/fields.h"

#include <QGridLayout>

namespace tools {

using namespace platform;
using common::RaceTime;

/// One calculation: its boxes from left to right, each below its caption. Once one of them changes the result is that
/// of other values, and goes.
class Rozuzozizev::Row {
public:
    Row(Rozuzozizev& window, const QString& frame, const QString& title)
        : window_(window)
        , grid_(sheet(window.body(), title))
    {
        grid_->parentWidget()->setObjectName(frame);
        grid_->setVerticalSpacing(2);
        grid_->setColumnStretch(roomAtTheRight, 1);
    }

    TimeField* time(int index, const QString& caption)
    {
        window_.forms_.push_back(as("quiet", named(new QLabel, "Label7", index - 1)));
        grid_->addWidget(window_.forms_.back(), 2, column_, Qt::AlignCenter);
        return window_.times_.emplace_back(add(new TimeField(indexed("Text1", index)), caption));
    }

    QLineEdit* number(const QString& name, const QString& caption, double maximum)
    {
        auto* box = new Emptied<EntryBox>(name, EntryKind::decimal);
        box->setLimits(0, maximum);
        return add(box, caption);
    }

    QLineEdit* result(const QString& name, const QString& caption)
    {
        auto* box = as("result", named(new QLineEdit, name));
        box->setReadOnly(true);
        box->setFocusPolicy(Qt::ClickFocus);
        for (const QLineEdit* input : grid_->parentWidget()->findChildren<QLineEdit*>())
            if (!input->isReadOnly())
                connect(input, &QLineEdit::textChanged, box, &QLineEdit::clear);
        return add(box, caption);
    }

    void word(const QString& words) { grid_->addWidget(new Label(words), 1, column_++); }

    QPushButton* button(const QString& name)
    {
        auto* calculate = named(new Button(text::calcular), name);
        grid_->addWidget(calculate, 1, column_++);
        return calculate;
    }

private:
    static constexpr int roomAtTheRight = 9, widthOfBox = 120;

    template <class Box>
    Box* add(Box* box, const QString& caption)
    {
        box->setFixedWidth(widthOfBox);
        box->setAlignment(Qt::AlignCenter);
        grid_->addWidget(new Label(caption), 0, column_, Qt::AlignCenter);
        grid_->addWidget(box, 1, column_++);
        return box;
    }

    Rozuzozizev& window_;
    QGridLayout* grid_;
    int column_ = 0;
};

Rozuzozizev::Rozuzozizev(const common::Folders& folders)
    : Window("Rozuzozizev")
{
    setTitle(text::zezavorur);
    auto* logo = new PictureView("Image1", {96, 40});
    logo->showFile(joined(folders.imatges, "logo petit.gif"));
    addToBand(logo);
    addAverage();
    addTimeLimit();
    addDifference();
    addSum();

    addToFooter(commands().checkBox(Command("Check1", text::inThousandths, [this] {
        setThousandths(!inThousandths_);
    }).ticked([this] { return inThousandths_; })));
    addButton(common::pocketCalculator("Command6", text::computersCalculator));
    addButton(Command("Command5", text::sortida, [this] { close(); }));
    setThousandths(false);
}

void Rozuzozizev::addAverage()
{
    Row row(*this, "Frame2", text::calculDelPromig);
    TimeField* time = row.time(1, text::temps);
    QLineEdit* distance = row.number("Text2", text::kms, 1000);
    QPushButton* calculate = row.button("Command1");
    QLineEdit* speed = row.result("Text3", text::promig);
    row.word(text::kmsH);
    on(calculate, &QPushButton::clicked, this, [=] {
        const auto ridden = time->checkedTime();
        speed->setText(ridden ? averageSpeed(*ridden, parseDecimal(distance->text())) : QString());
    });
}

void Rozuzozizev::addTimeLimit()
{
    Row row(*this, "Frame1", text::calculForaDeControl);
    TimeField* time = row.time(2, text::temps);
    QLineEdit* percent = row.number("Text4", "%", 100);
    QPushButton* calculate = row.button("Command2");
    QLineEdit* margin = row.result("Text5", text::tempsFc);
    QLineEdit* limit = row.result("Text6", text::tempsMaxFc);
    on(calculate, &QPushButton::clicked, this, [=, this] {
        margin->clear();
        limit->clear();
        if (const auto winner = time->checkedTime()) {
            const TimeLimit found = timeLimit(*winner, parseDecimal(percent->text()).value_or(0), inThousandths_);
            margin->setText(found.margin.text());
            limit->setText(shown(found.limit));
        }
    });
}

void Rozuzozizev::addDifference()
{
    Row row(*this, "Frame3", text::restaDeTemps);
    TimeField* first = row.time(3, text::temps1);
    row.word("-");
    TimeField* second = row.time(4, text::temps2);
    QPushButton* calculate = row.button("Command3");
    QLineEdit* difference = row.result("Text7", text::resultat);
    on(calculate, &QPushButton::clicked, this, [=, this] {
        const auto from = first->checkedTime();
        const auto less = from ? second->checkedTime() : std::nullopt;
        difference->setText(less ? shown(*from - *less) : QString());
    });
}

void Rozuzozizev::addSum()
{
    Row row(*this, "Frame4", text::sumaDeTemps);
    std::vector<TimeField*> terms = {row.time(5, text::temps1)};
    row.word("+");
    terms.push_back(row.time(6, text::temps2));
    row.word("+");
    terms.push_back(row.time(7, text::temps3));
    QPushButton* calculate = row.button("Command4");
    QLineEdit* result = row.result("Text8", text::resultat);
    on(calculate, &QPushButton::clicked, this, [=, this] {
        result->clear();
        RaceTime sum;
        for (TimeField* term : terms) {
            const auto time = term->checkedTime();
            if (!time)
                return;
            sum += *time;
        }
        result->setText(shown(sum));
    });
    on(terms.back(), &TimeField::entered, this, [=] { // two times are enough
        calculate->setFocus();
        calculate->click();
    });
}

void Rozuzozizev::setThousandths(bool on)
{
    using Precision = common::TimeBox::Precision;
    inThousandths_ = on;
    for (QLineEdit* box : findChildren<QLineEdit*>())
        box->clear();
    for (TimeField* time : times_)
        time->setPrecision(on ? Precision::thousandths : Precision::seconds);
    for (QLabel* form : forms_)
        form->setText(on ? text::hhMmSsMmm : text::hhMmSs);
    times_.front()->setFocus();
}

QString Rozuzozizev::shown(RaceTime time) const
{
    return inThousandths_ ? time.textWithThousandths() : time.text();
}

}
