#pragma once
#include "setup/scale_task.h"
#include "setup/ui/arrow_keys.h"
#include "setup/ui/number_box.h"

class QGridLayout;
class QLabel;

namespace setup {

/// A numbered box for what each place gives, ten in a row. No place has more than the one before it.
class PlaceBoxes : public QWidget {
    Q_OBJECT

public:
    explicit PlaceBoxes(const ScaleTask& task);

    void show(const std::vector<double>& places);
    /// Shows so many boxes; what stands in the others is kept while the window is open.
    void setCount(int count);
    std::vector<double> places() const;
    /// The box whose text cannot be stored.
    NumberBox* wrong() const;
    NumberBox* first() const { return count_ ? boxes_.front() : nullptr; }

Q_SIGNALS:
    void lastEntered();

private:
    void addBox();

    QGridLayout* grid_;
    ArrowKeys* arrows_;
    std::vector<NumberBox*> boxes_;
    std::vector<QLabel*> numbers_;
    int count_ = 0;
    int numberWidth_ = 0;
    int boxWidth_ = 0;
    double most_;
    bool whole_;
};

}
