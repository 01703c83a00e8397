#pragma once
#include <QObject>
#include <QPointer>
#include <QWidget>

#include <vector>

namespace platform {

/// Up and Down lead from one box of a column to the next that is shown, and round at its ends.
class ArrowKeys : public QObject {
public:
    explicit ArrowKeys(QObject* parent)
        : QObject(parent)
    {
    }
    void add(QWidget* box);

    bool eventFilter(QObject* box, QEvent* event) override;

private:
    std::vector<QPointer<QWidget>> boxes_;
};

}
