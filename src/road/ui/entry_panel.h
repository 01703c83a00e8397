#pragma once
#include "road/finish_entry.h"

#include <QGroupBox>

class QBoxLayout;
class QButtonGroup;
class QGridLayout;
class QLabel;

namespace platform {
class EntryBox;
}

namespace road {

/// What is keyed when a rider crosses the line: bib, laps, time; and how riders are entered.
class EntryPanel : public QGroupBox {
    Q_OBJECT

public:
    /// `message` is the window's message line, which stands here at the boxes.
    explicit EntryPanel(QWidget* message);

    void display(const FinishEntry& entry);
    /// It also changes while somebody types here, by what another computer enters.
    void showCount(int arrived, int registered);
    /// The box that has the focus.
    platform::EntryBox* boxOf(FinishBox box) const;

    /// Two boxes side by side, and only what is needed, for the strip at the screen's edge.
    void setNarrow(bool narrow);

Q_SIGNALS:
    void entered(road::FinishBox box, const QString& text);
    /// The operator has gone to the box for bibs himself.
    void dorsalTaken();
    void tiesChosen(bool ties);
    void timesChosen(bool times);
    /// A bib that has been entered already is wanted.
    void searched(const QString& dorsal);

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    struct Field {
        FinishBox box;
        QLabel* caption;
        platform::EntryBox* edit;
    };
    void addField(FinishBox box, const platform::Text& caption, platform::EntryBox* edit, const platform::Text& tip,
        const QString& widest);
    QButtonGroup* addChoice(const QString& name, const std::vector<std::pair<platform::Text, platform::Text>>& choices);
    void layOut(bool narrow);

    std::vector<Field> fields_;
    QButtonGroup* ties_;
    QButtonGroup* times_;
    QLabel* timesCaption_;
    QLabel* searchCaption_;
    platform::EntryBox* search_;
    QLabel* countCaption_;
    QLabel* count_;
    QLabel* mode_;
    QLabel* rider_;
    QBoxLayout* notes_; ///< mode, rider and message
    QGridLayout* grid_;
};

}
