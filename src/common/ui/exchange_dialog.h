#pragma once
#include "common/office/installation.h"
#include "platform/machine/errands.h"
#include "platform/ui/windows/window.h"

namespace platform {
class ChoiceBox;
}

namespace common {

/// What travels between two computers by hand, and how it is told.
struct ExchangeRequest {
    /// False keeps the dialog open: the operator would rather not.
    using Apply = std::function<bool(QWidget* dialog)>;

    QString title;
    QString detail;
    /// Prepares what goes to that folder. What it returns writes it there, beside the windows.
    std::function<std::function<void()>(const QString& folder)> send;
    std::function<void()> mail;
    /// Returns what reads that folder, beside the windows, and hands back what then changes the race here.
    std::function<std::function<Apply()>(const QString& folder)> recover;
    QString recovering; ///< the title of the questions
    platform::Text fromCopies;
    platform::Text fromA;
    platform::Text fromF;
    platform::Text fromDrive;
};

/// Sends something of a race by mail or to the root of a drive, and takes what came so.
class ExchangeDialog : public platform::Window {
public:
    ExchangeDialog(const Folders& folders, ExchangeRequest request, platform::Window& opener);

private:
    using Work = std::function<void()>;

    void addSending();
    void addRecovering(const QString& copies);
    QPushButton* button(const QString& name, int index, const platform::Text& caption, Work work);
    static QString chosen(const platform::ChoiceBox& drives);
    void send(const QString& folder);
    void recover(const platform::Text& question, const QString& folder);
    void setWorking(bool on);

    platform::Window& opener_;
    ExchangeRequest request_;
    platform::ChoiceBox* targets_;
    platform::ChoiceBox* sources_;
    bool isWorking_ = false;
    platform::Errands errands_;
};

}
