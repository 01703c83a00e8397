#pragma once
#include "common/office/installation.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "tools/upload/ftp_client.h"

class QLineEdit;
class QSlider;

namespace tools {

/// Puts documents on the race's web site by hand, or its live pages every few seconds.
class FormFTP : public platform::Window {
public:
    /// `terms` gives the certificates to trust and the patience; the rest of the account is typed here.
    explicit FormFTP(const common::Folders& folders, platform::FtpAccount terms = {});

protected:
    /// A slip of the hand must not end the uploads.
    void leave() override { }
    bool mayClose() override;

private:
    void layOutAccount(QBoxLayout* into);
    void layOutMode(QBoxLayout* into);
    void layOutFolder(QBoxLayout* into);
    void showClient();

    bool hasServer() const;
    void connectServer(bool byOperator);
    void setAutomatic(bool on);
    void uploadChosen();
    void uploadPages();
    /// The general page goes with every upload, where that is wanted.
    QStringList andGeneral(const QString& path) const;
    void upload(const QStringList& paths);
    void storeAndClose();

    common::Folders folders_;
    platform::FtpAccount account_;
    bool isAutomatic_ = false;
    bool withGeneral_ = false;
    bool tellsRefusal_ = false;

    QLineEdit* server_;
    QLineEdit* user_;
    QLineEdit* password_;
    QLabel* linkLamp_;
    QLabel* uploadLamp_;
    QLabel* status_;
    QLabel* mode_;
    QLabel* interval_;
    QSlider* seconds_;
    QLabel* folder_;
    platform::Grid* list_;
    platform::Rows<platform::RemoteFile>* rows_;
    QTimer* timer_;

    Class1 client_;
};

}
