#pragma once
#include "platform/ui/boxes/arrow_keys.h"
#include "platform/ui/boxes/number_box.h"
#include "setup/scales/scale_task.h"

class QGridLayout;
class QLabel;

namespace setup {

/// A numbered box for what each place gives. No place has more than the one before it.
class PlaceBoxes : public QWidget {
    Q_OBJECT

public:
    explicit PlaceBoxes(const ScaleTask& task);

    void show(const std::vector<double>& places);
    /// Shows so many boxes; what stands in the others is kept while the window is open.
    void setCount(int count);
    std::vector<double> places() const;
    /// The box whose text cannot be stored.
    platform::NumberBox* wrong() const;
    platform::NumberBox* first() const { return count_ ? boxes_.front() : nullptr; }
    std::vector<platform::NumberBox*> boxes() const { return {boxes_.begin(), boxes_.begin() + count_}; }

Q_SIGNALS:
    void changed(); ///< what they give, or their number
    void lastEntered();

private:
    void addBox();

    QGridLayout* grid_;
    platform::ArrowKeys* arrows_;
    std::vector<platform::NumberBox*> boxes_;
    std::vector<QLabel*> numbers_;
    int count_ = 0;
    int numberWidth_ = 0;
    int boxWidth_ = 0;
    double most_;
    platform::NumberBox::Kind kind_;
    int columns_;
};

}
