#pragma once
#include "common/office/installation.h"
#include "platform/machine/clock.h"
#include "platform/machine/key_delay.h"
#include "platform/ui/windows/window.h"
#include "tools/stopwatch/stopwatch.h"

class QComboBox;
class QListWidget;

namespace tools {

class BibBox;
class Dial;
class Splits;

/// The stopwatch: takes times, bibs, or both.
class FormZadidaroza : public platform::Window {
public:
    explicit FormZadidaroza(const common::Folders& folders, const platform::Clock& clock = platform::computerClock());

protected:
    bool mayClose() override;
    bool eventFilter(QObject* receiver, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    /// Only out of the correction of a bib: a slip of the hand must not close the stopwatch.
    void leave() override { focusCapture(); }

private:
    void buildMenus();
    void layOutClock(QBoxLayout* into);
    void layOutCapture(QBoxLayout* into);
    void layOutRecords(QBoxLayout* into);
    void layOutStartOrder(QBoxLayout* into);
    void addButtons();

    CaptureMode mode() const { return watch_.state().modeCaptura; }
    /// When the key was pressed that is being handled; it may have waited while the last time was stored.
    QDateTime momentOfKey() const { return clock_.now().addMSecs(-keyDelay_.count()); }
    /// Shows the stopwatch as it is afterwards, also when it could not be stored.
    void change(const std::function<void()>& work);
    platform::Command changing(const QString& name, const QString& caption, std::function<void()> work);
    void startClock();
    void record();
    void correctBib();
    void chooseFormat(TimeFormat format);
    void toggleMode(CaptureMode toggled);
    bool confirmsClearing();
    void takeFromStartOrder(int row);
    void exportFiles();
    void loadStartOrder();

    void arrange();
    void showLists();
    void tick();
    void followComputersHour();
    void focusCapture();

    common::Folders folders_;
    const platform::Clock& computer_;
    platform::SteadyClock clock_; ///< the decoder link or the network may set the computer's hour during the race
    platform::KeyDelay keys_;
    std::chrono::milliseconds keyDelay_{0};
    Stopwatch watch_;
    bool isMinimised_ = false;
    int correctedRow_ = -1;

    Dial* dial_;
    Splits* splits_;
    QPushButton* start_ = nullptr;
    QPushButton* export_ = nullptr;
    QPushButton* lap_ = nullptr;
    BibBox* bib_;
    QComboBox* times_;
    QListWidget* records_;
    BibBox* correctedBib_;
    QListWidget* startOrder_;
    QLabel* countdown_;
    QLabel* hour_;
    QWidget* clockSheet_ = nullptr;
    QWidget* recordsSheet_ = nullptr;
    QWidget* startOrderSheet_ = nullptr;
    QString saved_; ///< says which files there are, and where
    QTimer* notice_;
};

}
