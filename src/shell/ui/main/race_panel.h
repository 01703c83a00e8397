#pragma once
#include "common/race/job.h"
#include "common/race/race.h"
#include "shell/jobs.h"

#include <QWidget>

#include <map>

class QGridLayout;
class QLabel;
class QPushButton;

namespace shell {

/// The race in work: what it is, and its jobs with those of its challenge or stage race.
class RacePanel : public QWidget {
    Q_OBJECT

public:
    explicit RacePanel(const common::Installation& installation);

    void show(const common::Race& race, const RaceState& state);
    /// The first job that can be done.
    void takeFocus();

Q_SIGNALS:
    void jobChosen(common::Job job);

private:
    void buildSummary();
    QGridLayout* buildJobs();
    void showPicture(const QString& name);
    void showJobs(const RaceState& state);

    const common::Installation& installation_;
    QLabel* picture_;
    QString pictureShown_;
    QLabel* title_;
    QLabel* date_;
    QLabel* type_;
    QLabel* category_;
    QLabel* distance_;
    QLabel* riders_;
    QLabel* numberCaption_;
    QLabel* number_;
    QGridLayout* raceJobs_;
    QGridLayout* seriesJobs_;
    std::map<common::Job, QPushButton*> buttons_;
};

}
