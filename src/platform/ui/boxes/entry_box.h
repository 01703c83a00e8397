#pragma once
#include "platform/text/key_filter.h"

#include <QLineEdit>

#include <functional>
#include <limits>

namespace platform {

class EntryFilter;

/// A box to type in. It takes only what its kind admits, typed or pasted, and says
/// `entered()` when Enter finds the text in order; the window then leads on to the next box
/// unless somebody has put the focus elsewhere.
class EntryBox : public QLineEdit {
    Q_OBJECT

public:
    /// `width` is the greatest length, that of the field which the text goes to.
    explicit EntryBox(const QString& name, EntryKind kind = EntryKind::any, int width = 0);

    void setLimits(double minimum, double maximum);
    /// What else takes a list that somebody pastes here: a whole sentence.
    void setWayForLists(const QString& way);
    /// Which texts only stand in for one: a click selects them, so that they are typed over.
    void setStandIns(const std::function<bool(const QString& text)>& isStandIn);

    /// Why Enter would be refused; empty when the text is in order.
    QString fault() const;

Q_SIGNALS:
    void entered();

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    EntryFilter* filter_;
    double minimum_ = std::numeric_limits<double>::lowest();
    double maximum_ = std::numeric_limits<double>::max();
};

}
