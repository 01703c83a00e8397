#include "support/devices/ftp_server.h"

#include "support/reading/readers.h"

#include <stdexcept>

namespace test {

FtpServer::FtpServer(Kind kind)
{
    QDir().mkpath(file("web"));
    start(kind);
}

void FtpServer::start(Kind kind)
{
    const QString pem = folder_.filePath("server.pem");
    if (kind == Kind::encrypted)
        outputOf("openssl",
            {"req", "-x509", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:prime256v1", "-nodes", "-subj", "/CN=test",
                "-addext", "subjectAltName=IP:127.0.0.1", "-keyout", pem, "-out", pem});
    const QStringList options = {"plain", "tls=" + pem, "oldlist", "dies", "stalls"};
    process_.start(debianPython, {TESTS_FOLDER "/support/devices/ftp_server.py", file({}), port_, options[int(kind)]});
    while (!process_.canReadLine())
        if (!process_.waitForReadyRead())
            throw std::runtime_error("no FTP server: " + process_.readAllStandardError().toStdString());
    port_ = QString::fromLatin1(process_.readLine().trimmed());
}

void FtpServer::stop()
{
    process_.kill();
    process_.waitForFinished();
}

platform::FtpAccount FtpServer::account() const
{
    const QString pem = folder_.filePath("server.pem");
    return {"127.0.0.1:" + port_, "club", "s3:cr@t", QFile::exists(pem) ? pem : QString()};
}

}
