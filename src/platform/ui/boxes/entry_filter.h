#pragma once
#include "platform/text/key_filter.h"

#include <QValidator>

#include <functional>

class QLineEdit;
class QMouseEvent;

namespace platform {

/// Passes all that the operator puts into a box through `comprovaTecla`, whichever way it comes: plain
/// keys, accent keys, an input method, the clipboard, a drop. What the program sets stays as it is.
class EntryFilter : public QValidator {
public:
    /// It becomes the box's validator.
    EntryFilter(QLineEdit* box, EntryKind kind);

    EntryKind kind() const { return kind_; }
    /// Said when a list was pasted, after the words that it has no place here.
    void setWayForLists(const QString& way) { wayForLists_ = way; }
    void setStandIns(const std::function<bool(const QString& text)>& isStandIn) { isStandIn_ = isStandIn; }

    State validate(QString& text, int& cursor) const override;
    bool eventFilter(QObject* box, QEvent* event) override;

private:
    void endClick(const QMouseEvent& click);
    void noteInsertionPoint();

    QLineEdit* box_;
    EntryKind kind_;
    QString wayForLists_;
    std::function<bool(const QString&)> isStandIn_;
    int insertionPoint_ = 0; ///< where the next input will begin; a validator is only told where it ends
    bool composing_ = false;
    bool isClickedInto_ = false; ///< by the mouse button that is still down
    bool isSelectedByClick_ = false;
};

}
