#pragma once
#include "tools/stopwatch/stopwatch.h"

#include <QWidget>

class QLabel;
class QProgressBar;

namespace tools {

/// The stopwatch's running time, with its fraction and a bar for the seconds.
class Dial : public QWidget {
public:
    Dial();
    void display(const Stopwatch& watch, const QDateTime& now);

private:
    QLabel* time_;
    QLabel* fraction_;
    QProgressBar* seconds_;
};

/// The first and the last recorded time, their gaps, and how many there are.
class Splits : public QWidget {
public:
    Splits();
    void display(const Stopwatch& watch, const QDateTime& now);

private:
    QLabel* first_;
    QLabel* runningGap_;
    QLabel* last_;
    QLabel* lastGap_;
    QLabel* count_;
};

}
