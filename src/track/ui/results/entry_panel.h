#pragma once
#include "common/ui/time_box.h"
#include "common/ui/typed_ahead.h"
#include "platform/ui/windows/window.h"
#include "track/results/result_entry.h"

#include <QGroupBox>

#include <map>

namespace track {

/// The boxes for bib, time, laps and points. Only the one that `ResultEntry` waits for takes keys.
class EntryPanel : public QGroupBox {
public:
    /// `entered` is called after every Enter, and when the operator has ticked other boxes.
    EntryPanel(platform::Window& window, const Meeting& meeting, ResultEntry& entry, std::function<void()> entered);

    /// The boxes and the precision of the event in work.
    void takeEvent();
    /// Fills the box that is waited for, and gives it the focus.
    void display();
    /// Whom the boxes are about, or where the next finisher goes.
    void displayRider();
    /// This finisher was chosen in the list: an insertion or a correction that is awaited is about him from now on, and
    /// goes on in its box.
    void choose(int id);
    /// Work on a row, which leads back to the bib box: a bib that was begun there stays.
    void keepBegunBib(const std::function<void()>& work);
    void offerBib(int dorsal);
    /// What was typed under a question goes on behind what stands in the boxes.
    void enterUnseen(const QString& typed);
    /// What was typed counts without Enter, too, when the official goes on with the mouse.
    void enterWhatStands();
    /// But no bib: whoever turns to another row may have begun one.
    void finishRider();
    /// A bib lacks its Enter and was typed a moment ago: a touch of something else does not replace it.
    bool isTypingBib() const;
    /// A key that came to a control which has no use for it.
    void typeOn(QKeyEvent* key);
    bool isBox(const QWidget* control) const;
    QWidget* awaitedBox() const { return fields_.at(entry_.box()).box; }
    /// Where the last Enter was refused, if it was.
    QWidget* refusedBox() const { return entry_.refusedBox() ? fields_.at(*entry_.refusedBox()).box : nullptr; }

protected:
    bool eventFilter(QObject* box, QEvent* event) override;

private:
    struct Field {
        QWidget* caption;
        platform::EntryBox* box;
    };
    void addField(QGridLayout* grid, ResultPart part, QWidget* caption, platform::EntryBox* box, int width);
    void enter();
    QString begunBib() const;
    qsizetype fraction() const;
    bool leadsOn() const;
    bool endsTime(QEvent* figure);
    QWidget* tickFor(ResultPart part, const QString& caption);
    QWidget* precisionChoice();

    platform::Window& window_;
    const Meeting& meeting_;
    ResultEntry& entry_;
    std::function<void()> entered_;
    std::map<ResultPart, Field> fields_;
    QString event_; ///< in work
    common::TimeBox::Precision precision_ = common::TimeBox::Precision::thousandths;
    common::TimeBox* time_;
    QWidget* precisions_;
    QLabel* rider_;
    QLabel* hint_;
    QLabel* inserting_;
    common::BibUnderWay underWay_;
};

}
