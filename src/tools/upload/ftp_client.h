#pragma once
#include "platform/machine/worker.h"
#include "platform/net/ftp.h"

namespace tools {

/// The FTP client of the upload program. Every command returns at once, is carried out in its turn
/// beside the windows, and ends in a status line.
class Class1 : public QObject {
    Q_OBJECT

public:
    enum class State {
        disconnected,
        connecting,
        connected,
        lost, ///< the server went away; the next command connects again, to the same folder
    };

    ~Class1() override;

    /// The same account comes back to the folder that it was in.
    void ConectarFtp(const platform::FtpAccount& account);
    /// Where that account was when the program was last left.
    void remember(const platform::FtpAccount& account, const QString& folder);
    /// Breaks off what is under way.
    void Desconectar();
    /// To a folder of the list; ".." leads up.
    void CambiarDirectorio(const QString& name);
    /// Into the current folder, under its own name.
    void SubirArchivo(const QString& path);

    State state() const { return state_; }
    bool isUploading() const { return uploads_ > 0; }
    const QString& GetDirectorioActual() const { return folder_; }
    /// Of the current folder, by name.
    const std::vector<platform::RemoteFile>& files() const { return files_; }

    const QString& status() const { return status_; }
    bool hasFailed() const { return hasFailed_; }

Q_SIGNALS:
    void changed();
    void refused();
    void uploaded(const QString& name);

private:
    void run(std::function<void(platform::FtpSession&)> work, std::function<void(const QString& failure)> done);
    void ListarArchivos(const QString& folder, std::vector<platform::RemoteFile> files);
    void MostrarEstado(const QString& status, const QString& failure = {});
    void dropLink();

    std::shared_ptr<platform::FtpSession> link_;
    State state_ = State::disconnected;
    QString server_;
    QString user_;
    QString folder_;
    std::vector<platform::RemoteFile> files_;
    int uploads_ = 0;
    QStringList failedUploads_; ///< of those that were ordered together
    QString status_;
    bool hasFailed_ = false;
    platform::Worker worker_;
};

}
