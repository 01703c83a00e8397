#include "setup/ui/scales/scale_parts.h"

#include "platform/text/captions.h"
#include "platform/ui/windows/window.h"
#include "setup/texts.h"

#include <QGridLayout>
#include <QLabel>
#include <QRadioButton>

namespace setup {

namespace {

using platform::named;
using platform::on;
using Kind = platform::NumberBox::Kind;

QLabel* wrapped(const QString& text)
{
    auto* label = new QLabel(platform::caption(text));
    label->setWordWrap(true);
    label->setMinimumWidth(180);
    return label;
}

class WhoScoresPart : public ScalePart {
public:
    WhoScoresPart()
        : ScalePart(text::whoScores)
        , classified_(named(new platform::RadioButton(text::onlyClassifiedRiders), "Option1", 0))
        , all_(named(new platform::RadioButton(text::allRegisteredRiders), "Option1", 1))
    {
        grid()->addWidget(classified_, 0, 0);
        grid()->addWidget(all_, 1, 0);
    }
    void show(const ScaleSheet& sheet) override { (sheet.totsInscrits ? all_ : classified_)->setChecked(true); }
    void storeIn(ScaleSheet& sheet) const override { sheet.totsInscrits = all_->isChecked(); }

private:
    QRadioButton* classified_;
    QRadioButton* all_;
};

/// Points for a team by its riders on the list; a row can be filled once the one before it is.
class SizePart : public ScalePart {
public:
    SizePart()
        : ScalePart(text::puntuacionsAdicionalsNombreCorredors)
    {
        for (int i = 0; i < int(rows_.size()); ++i) {
            auto* riders = new platform::NumberBox(QString("Text7(%1)").arg(i), Kind::whole, 99);
            auto* points = new platform::NumberBox(QString("Text8(%1)").arg(i), Kind::decimal, 99);
            rows_[size_t(i)] = {riders, points};
            int column = 0;
            for (QWidget* const cell : std::initializer_list<QWidget*>{new platform::Label(text::igualOMes), riders,
                     new platform::Label(text::inscrits), points, new platform::Label(text::punts)})
                grid()->addWidget(cell, i, column++);
            on(riders, &QLineEdit::textChanged, this, [this] { enableRows(); });
        }
        enableRows();
    }

    void show(const ScaleSheet& sheet) override
    {
        for (size_t i = 0; i < rows_.size(); ++i) {
            rows_[i].riders->setNumber(sheet.scale.bySize[i].riders);
            rows_[i].points->setNumber(sheet.scale.bySize[i].points);
        }
    }

    void storeIn(ScaleSheet& sheet) const override
    {
        for (size_t i = 0; i < rows_.size(); ++i)
            sheet.scale.bySize[i] = rows_[i].riders->isEnabled()
                ? Scale::BySize{rows_[i].riders->whole(), rows_[i].points->number()}
                : Scale::BySize();
    }

    std::vector<platform::NumberBox*> boxes() const override
    {
        std::vector<platform::NumberBox*> all;
        for (const Row& row : rows_)
            for (platform::NumberBox* const box : {row.riders, row.points})
                all.push_back(box);
        return all;
    }

private:
    struct Row {
        platform::NumberBox* riders = nullptr;
        platform::NumberBox* points = nullptr;
    };

    void enableRows()
    {
        bool open = true;
        for (const Row& row : rows_) {
            if (!row.riders)
                return;
            row.riders->setEnabled(open);
            row.points->setEnabled(open);
            open = open && row.riders->number() > 0;
        }
    }

    std::array<Row, 4> rows_;
};

/// Further points for each classified rider and for each one on the list.
class FurtherPointsPart : public ScalePart {
public:
    explicit FurtherPointsPart(const ScaleTask& task)
        : ScalePart(task.quiPuntua ? text::furtherPointsOfRiders : text::furtherPoints)
        , classified_(new platform::NumberBox("Text11(0)", Kind::decimal, 100))
        , registered_(new platform::NumberBox("Text11(1)", Kind::decimal, 100))
    {
        int row = 0;
        for (const auto& [caption, box] :
            {std::pair(task.perClassificat, classified_), {task.perInscrit, registered_}}) {
            QLabel* label = wrapped(caption);
            grid()->addWidget(label, row, 0);
            grid()->addWidget(box, row++, 1);
            label->setHidden(caption.isEmpty());
            box->setHidden(caption.isEmpty());
        }
        grid()->setColumnStretch(0, 3);
        grid()->setColumnStretch(1, 1);
    }
    void show(const ScaleSheet& sheet) override
    {
        classified_->setNumber(sheet.scale.perClassificat);
        registered_->setNumber(sheet.scale.perInscrit);
    }
    void storeIn(ScaleSheet& sheet) const override
    {
        sheet.scale.perClassificat = classified_->number();
        sheet.scale.perInscrit = registered_->number();
    }
    std::vector<platform::NumberBox*> boxes() const override { return {classified_, registered_}; }

private:
    platform::NumberBox* classified_;
    platform::NumberBox* registered_;
};

/// Allowances: so many riders get so much, for being classified and for being on the list.
class AllowancePart : public ScalePart {
public:
    AllowancePart()
        : ScalePart(text::allowances)
    {
        const platform::Text captions[]
            = {text::dietaAdicionalClassificarTeCursa, text::dietaAdicionalEstarInscritCursa};
        for (int i = 0; i < 2; ++i) {
            places_[size_t(i)] = new platform::NumberBox(QString("Text12(%1)").arg(i), Kind::whole, 9999);
            amounts_[size_t(i)] = new platform::NumberBox(QString("Text11(%1)").arg(i), Kind::money, 999999);
            QLabel* label = wrapped(captions[i]);
            int column = 0;
            for (QWidget* const cell : std::initializer_list<QWidget*>{label, places_[size_t(i)],
                     new platform::Label(text::ofEach), amounts_[size_t(i)], new platform::Label(text::euro)})
                grid()->addWidget(cell, i, column++);
        }
        grid()->setColumnStretch(0, 3);
        grid()->setColumnStretch(1, 1);
        grid()->setColumnStretch(3, 1);
    }
    void show(const ScaleSheet& sheet) override
    {
        for (size_t i = 0; i < 2; ++i) {
            places_[i]->setNumber(sheet.dietas.corredors[i].places);
            amounts_[i]->setNumber(sheet.dietas.corredors[i].amount);
        }
    }
    void storeIn(ScaleSheet& sheet) const override
    {
        for (size_t i = 0; i < 2; ++i)
            sheet.dietas.corredors[i] = {places_[i]->number(), amounts_[i]->number()};
    }
    std::vector<platform::NumberBox*> boxes() const override
    {
        return {places_[0], places_[1], amounts_[0], amounts_[1]};
    }

private:
    std::array<platform::NumberBox*, 2> places_;
    std::array<platform::NumberBox*, 2> amounts_;
};

/// The fund from which the teams of a challenge get allowances, and who shares in it.
class TeamFundPart : public ScalePart {
public:
    TeamFundPart()
        : ScalePart(text::teamAllowances)
    {
        for (int i = 0; i < int(boxes_.size()); ++i)
            boxes_[size_t(i)] = new platform::NumberBox(
                QString("Text13(%1)").arg(i), i ? Kind::decimal : Kind::money, i ? 100 : 9999999);
        const std::vector<std::vector<QWidget*>> lines = {
            {new platform::Label(text::allowanceFund), boxes_[0], new platform::Label(text::euro)},
            {boxes_[1], new platform::Label(text::shareOfFund)},
            {new platform::Label(text::amongTeamsInAtLeast), boxes_[2], new platform::Label(text::ofTheRaces)},
            {boxes_[3], new platform::Label(text::shareOfFund)},
            {new platform::Label(text::amongTeamsInAtLeast), boxes_[4], new platform::Label(text::ofTheRaces)},
        };
        for (int row = 0; const auto& line : lines) {
            auto* cells = new QHBoxLayout;
            for (QWidget* const cell : line)
                cells->addWidget(cell);
            cells->addStretch(1);
            grid()->addLayout(cells, row++, 0);
        }
    }
    void show(const ScaleSheet& sheet) override
    {
        for (size_t i = 0; i < boxes_.size(); ++i)
            boxes_[i]->setText(sheet.dietas.equips[i]);
    }
    void storeIn(ScaleSheet& sheet) const override
    {
        for (size_t i = 0; i < boxes_.size(); ++i)
            sheet.dietas.equips[i] = QString(boxes_[i]->text()).replace(u',', u'.');
    }
    std::vector<platform::NumberBox*> boxes() const override { return {boxes_.begin(), boxes_.end()}; }

private:
    std::array<platform::NumberBox*, 5> boxes_;
};

}

ScalePart::ScalePart(const QString& title)
    : QGroupBox(platform::caption(title))
    , grid_(new QGridLayout(this))
{
    grid_->setContentsMargins(12, 12, 12, 12);
    grid_->setSpacing(8);
}

std::vector<ScalePart*> otherParts(const ScaleTask& task)
{
    std::vector<ScalePart*> parts;
    if (task.quiPuntua)
        parts.push_back(new WhoScoresPart);
    if (!task.perClassificat.isEmpty() || !task.perInscrit.isEmpty())
        parts.push_back(new FurtherPointsPart(task));
    if (task.mides)
        parts.push_back(new SizePart);
    if (task.dietas)
        parts.push_back(new AllowancePart);
    if (task.fonsEquips)
        parts.push_back(new TeamFundPart);
    return parts;
}

}
