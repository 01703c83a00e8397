#pragma once
#include "riders/list/list_mode.h"

#include <QToolBar>

class QComboBox;
class QToolButton;

namespace riders {

/// The buttons above the rider list, and the choice of what a double click marks.
class ListToolBar : public QToolBar {
    Q_OBJECT

public:
    explicit ListToolBar(const ListSetting& setting);

    /// The race's settings say which marks there are.
    void offerMarks(const ListSetting& setting);
    void display(const ListState& state, const ListMode& mode);

Q_SIGNALS:
    void chosen(const riders::MenuEntry& entry);
    void modeChosen(const riders::ListMode& mode);
    void menuWanted(const QString& name, QPoint at);
    void filterEnded();

private:
    QToolButton* addButton(const ListTool& tool);
    void addTool(const ListTool& tool);
    void addFilterButton();
    void addMarks();
    void addSanctionButton();

    std::vector<std::pair<MenuEntry, QToolButton*>> tools_;
    QToolButton* filter_ = nullptr;
    QToolButton* sanctions_ = nullptr; ///< only for licence holders
    QComboBox* marks_ = nullptr; ///< not for every master
};

}
