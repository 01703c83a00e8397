#pragma once
#include "platform/ui/operator/documents.h"

#include <QRect>
#include <QUrl>

namespace test {

/// Keeps what would have been opened during a test. There is always one, so that no test
/// opens a program or prints on the paper of whoever runs it.
class Desktop : public platform::Desktop {
public:
    Desktop()
        : before_(platform::useDesktop(this))
    {
    }
    ~Desktop() override { platform::useDesktop(before_); }

    QStringList opened; ///< real paths and addresses
    QStringList started; ///< the system's own programs, by name
    QByteArrayList played;
    QList<platform::Mail> mails;
    QStringList programs = {}; ///< those that can be started by name
    bool hasMailProgram = true; ///< one that takes attachments
    QList<QRect> furtherMonitors;

    bool open(const QUrl& what) override
    {
        opened.append(what.isLocalFile() ? what.toLocalFile() : what.toString());
        return true;
    }
    bool openWith(const QString& program, const QString& realPath) override
    {
        if (!programs.contains(program))
            return false;
        opened.append(program + u' ' + realPath);
        return true;
    }
    bool start(const QString& name) override
    {
        started.append(name);
        return true;
    }
    void play(const QByteArray& samples) override { played.append(samples); }
    bool write(const platform::Mail& mail) override
    {
        if (hasMailProgram)
            mails.append(mail);
        return hasMailProgram;
    }
    QString printer() override { return {}; }
    QList<QRect> monitors() override { return platform::Desktop::monitors() + furtherMonitors; }

private:
    platform::Desktop* before_;
};

}
