#pragma once
#include "common/ui/typed_ahead.h"
#include "riders/list/quick_entry.h"

#include <QWidget>

class QButtonGroup;
class QLabel;

namespace platform {
class EntryBox;
}

namespace riders {

/// The box into which riders are typed, large, with what it takes and whose bibs they get.
class QuickEntryPanel : public QWidget {
    Q_OBJECT

public:
    explicit QuickEntryPanel(const platform::Clock& clock);

    /// Where riders share bibs there is no choice, and the kind of race stands there.
    void setBibSource(BibSource source, const common::RaceKind& kind);
    void setCount(const QString& riders);
    /// Stands in the empty box.
    void setHint(const QString& hint);

    EntryBy by() const;
    QString typed() const;
    void setText(const QString& text);
    /// As if it had been typed, and Enter behind it.
    void enter(const QString& text);
    /// The box takes the focus, ready to be typed over.
    void takeFocus();
    /// Figures that were typed elsewhere in the window: behind what is being typed, else for a new rider.
    void typeOn(const QString& figures);
    bool boxHasFocus() const;

Q_SIGNALS:
    void submitted(riders::EntryBy by, const QString& typed);
    void nothingToPaste();
    void rowsCopied(); ///< from a spreadsheet: whole riders
    void byChosen(riders::EntryBy by);
    void sourceChosen(riders::BibSource source);
    void focused();

protected:
    bool eventFilter(QObject* box, QEvent* event) override;

private:
    QLayout* choices();
    void putPromptIntoBox();
    void showPrompt();
    void submit();
    void paste();

    platform::EntryBox* entry_;
    QLabel* prompt_;
    QLabel* count_;
    QString hint_; ///< in the place of the prompt
    QButtonGroup* by_;
    QButtonGroup* source_;
    common::BibUnderWay underWay_;
    common::EnterUnderWay enter_;
};

}
