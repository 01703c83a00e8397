#pragma once
#include "platform/text/text.h"

#include <QWidget>

#include <functional>
#include <vector>

class QButtonGroup;

namespace platform {

/// A choice of few: a row of radio buttons, named Option2(0), Option2(1) and so on.
class Options : public QWidget {
public:
    Options(const QString& name, int firstIndex, const std::vector<Text>& captions, int columns);

    /// By its place in the row; -1 when none is chosen.
    int chosen() const;
    void choose(int place);
    void setCaption(int place, const QString& caption);
    void setShown(int place, bool shown);

    std::function<void()> changed;

private:
    QButtonGroup* group_;
};

}
