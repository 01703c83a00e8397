#pragma once
#include "platform/ui/boxes/number_box.h"
#include "setup/scales/scale_task.h"

#include <QGroupBox>

class QGridLayout;

namespace setup {

/// A sheet of the scale window for what some scales have beside their places.
class ScalePart : public QGroupBox {
    Q_OBJECT

public:
    explicit ScalePart(const QString& title);

    virtual void show(const ScaleSheet& sheet) = 0;
    virtual void storeIn(ScaleSheet& sheet) const = 0;
    /// Those whose text must be a number.
    virtual std::vector<platform::NumberBox*> boxes() const { return {}; }

    /// There are so many places now: who clicks on at once must have seen what becomes of the rest.
    virtual void followPlaces(int /*count*/) { }
    /// What the places bring has changed.
    virtual void showPoints() { }

    using QGroupBox::show;

Q_SIGNALS:
    /// Why something cannot be done now.
    void refused(const QString& reason);

protected:
    QGridLayout* grid() const { return grid_; }

private:
    QGridLayout* grid_;
};

/// Four ranges behind the single places, each ticked once the one before it is complete.
/// `sheet` tells what stands in the window now.
ScalePart* rangePart(const ScaleTask& task, std::function<ScaleSheet()> sheet);
/// Those that the task asks for.
std::vector<ScalePart*> otherParts(const ScaleTask& task);

}
