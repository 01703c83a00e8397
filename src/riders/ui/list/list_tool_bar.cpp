#include "riders/ui/list/list_tool_bar.h"

#include "platform/ui/window.h"
#include "riders/texts.h"

#include <QComboBox>
#include <QToolButton>

namespace riders {

using platform::named;

static QPoint below(const QWidget* button)
{
    return button->mapToGlobal(button->rect().bottomLeft());
}

ListToolBar::ListToolBar(const ListSetting& setting)
{
    setObjectName("Toolbar1");
    setMovable(false);
    setIconSize({20, 20});
    for (const ListTool& tool : listTools(setting))
        addTool(tool);
    addFilterButton();
    if (holds(When::raceOrSeriesMaster, setting))
        addMarks();
    if (holds(When::master, setting))
        addSanctionButton();
    offerMarks(setting);
}

QToolButton* ListToolBar::addButton(const ListTool& tool)
{
    auto* button = named(new QToolButton, tool.entry.name, tool.entry.index);
    button->setText(tool.entry.caption.trimmed());
    if (tool.picture) {
        button->setIcon(QIcon(QString(":/pictures/%1.svg").arg(tool.picture)));
        button->setIconSize(iconSize());
        button->setToolButtonStyle(button->text().isEmpty() ? Qt::ToolButtonIconOnly : Qt::ToolButtonTextBesideIcon);
    }
    button->setToolTip(tool.tip.trimmed());
    button->setFocusPolicy(Qt::NoFocus);
    button->setCheckable(tool.stays);
    addWidget(button);
    return button;
}

void ListToolBar::addTool(const ListTool& tool)
{
    if (tool.entry.isLine()) {
        addSeparator();
        return;
    }
    QToolButton* button = addButton(tool);
    tools_.emplace_back(tool.entry, button);
    connect(button, &QToolButton::clicked, this, [this, button, entry = tool.entry](bool pressed) {
        Q_EMIT modeChosen({pressed ? entry.command : Command::none});
        if (entry.command == Command::openMenu)
            Q_EMIT menuWanted(entry.about, below(button));
        else if (pressed || !button->isCheckable())
            Q_EMIT chosen(entry);
    });
}

void ListToolBar::addFilterButton()
{
    filter_ = addButton({{"Toolbar1", 17, text::startFilter}, text::ferUnaBusquedaDeterminada, "filter", true});
    connect(filter_, &QToolButton::clicked, this, [this](bool pressed) {
        // It stays pressed only once a filter was chosen.
        filter_->setChecked(false);
        if (pressed)
            Q_EMIT menuWanted("menuEdicio", below(filter_));
        else
            Q_EMIT filterEnded();
    });
}

void ListToolBar::addMarks()
{
    marks_ = named(new QComboBox, "Combo3");
    marks_->setToolTip(text::estableixModeComActuaraDobleclicRatoli.trimmed());
    marks_->setFocusPolicy(Qt::TabFocus);
    marks_->setFixedWidth(280);
    connect(marks_, &QComboBox::activated, this, [this](int entry) {
        Q_EMIT modeChosen(
            entry == 0 ? ListMode() : ListMode{Command::toggleMark, &listMarks()[marks_->itemData(entry).toUInt()]});
    });
    addWidget(marks_);
}

void ListToolBar::offerMarks(const ListSetting& setting)
{
    if (!marks_)
        return;
    marks_->clear();
    marks_->addItem(text::marcarClassificacions.caption());
    const std::vector<ListMark>& marks = listMarks();
    for (uint place = 0; place < marks.size(); ++place)
        if (holds(marks[place].when, setting))
            marks_->addItem(captionOf(marks[place], setting), place);
}

void ListToolBar::addSanctionButton()
{
    sanctions_
        = addButton({{"Command3", 1, text::toolSanctions}, text::activaBotoMarcarDblClicCorredors, nullptr, true});
    connect(sanctions_, &QToolButton::clicked, this,
        [this](bool pressed) { Q_EMIT modeChosen({pressed ? Command::sanction : Command::none}); });
}

void ListToolBar::display(const ListState& state, const ListMode& mode)
{
    for (const auto& [entry, button] : tools_) {
        button->setEnabled(entry.isOpen(state));
        button->setChecked(entry.command == mode.command);
    }
    filter_->setEnabled(state.isFiltered ? state.has(Needs::nothing) : state.has(Needs::chosenRace));
    filter_->setChecked(state.isFiltered);
    filter_->setText(state.isFiltered ? text::endFilter : text::startFilter);
    if (marks_) {
        marks_->setEnabled(state.has(Needs::nothing));
        marks_->setCurrentIndex(mode.mark ? marks_->findData(uint(mode.mark - listMarks().data())) : 0);
    }
    if (sanctions_)
        sanctions_->setChecked(state.marksSanctions);
}

}
