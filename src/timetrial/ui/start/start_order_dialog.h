#pragma once
#include "common/ui/settings_window.h"
#include "racedata/timing/start_order_file.h"
#include "timetrial/ui/trial_dialog.h"

class QListWidget;

namespace platform {
class NumberBox;
class Options;
}

namespace timetrial {

/// The six ways to a new start order. It stores the bibs that are to start in a certain order.
class StartOrderDialog : public common::SettingsWindow<std::vector<int>, TrialDialog> {
public:
    /// `selected` is the current row of the start list, if there is one; `made` gets a word for the operator, and
    /// whether it is a warning.
    StartOrderDialog(Trial& trial, Row selected, platform::Reply<QString, bool> made, QWidget* opener);

protected:
    std::vector<int> stored() override;
    std::vector<int> entered() override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    enum class Way { draw, reversedBibs, predetermined, raceFile, classificationFile, none };

    QWidget* predeterminedPanel();
    Way way() const;
    void addTypedBib(int place);
    void takeBibsFromStartList();
    /// `path` is that of the file that some ways take. Gives what came of it.
    racedata::OrderImport makeOrder(const QString& path);
    void accept();
    std::optional<QString> askForOrderFile();

    Row selected_;
    platform::Reply<QString, bool> made_;
    platform::Options* ways_;
    platform::NumberBox* bib_;
    QListWidget* list_;
};

}
