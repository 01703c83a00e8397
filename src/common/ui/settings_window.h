#pragma once
#include "common/texts.h"
#include "common/ui/leave_unstored.h"
#include "common/ui/side_window.h"
#include "common/values/shared_settings.h"

namespace common {

/// A window that shows settings and stores them as a whole. What another computer has stored meanwhile is not put back,
/// and what was changed here is dropped only when the operator agrees.
template <class Settings, class Frame = SideWindow>
class SettingsWindow : public Frame {
protected:
    using Frame::Frame;

    /// As they are stored now, by whatever computer.
    virtual Settings stored() = 0;
    /// As the window shows them.
    virtual Settings entered() = 0;

    /// Once the window shows what was read.
    void begin(Settings read)
    {
        opened_.read = std::move(read);
        opened_.shown = entered();
    }
    /// Nothing, and `refusal` said, when another computer has stored other settings since.
    std::optional<Settings> toStore(const QString& refusal = text::settingsChangedElsewhere)
    {
        const auto settled = opened_.toStore(entered(), stored());
        if (!settled)
            this->say(refusal);
        return settled;
    }
    /// The same for a command that stores them at once: false when there are others.
    bool showsWhatIsStored()
    {
        const bool isSame = stored() == opened_.read;
        if (!isSame)
            this->say(text::settingsChangedElsewhere);
        return isSame;
    }
    /// Once all is stored. `remark` is for the operator to look at.
    void closeStored(const QString& remark = {})
    {
        opened_.shown = entered();
        if (!remark.isEmpty())
            platform::tell(this, remark);
        this->close();
    }

    /// For a button that says that it stores nothing.
    void closeUnstored()
    {
        opened_.shown = entered();
        this->close();
    }

    bool mayClose() override { return entered() == opened_.shown || leavesUnstored(this); }

    SharedSettings<Settings> opened_;
};

}
