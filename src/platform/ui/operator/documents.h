#pragma once
#include "platform/machine/mail.h"

class QRect;
class QUrl;

/// Files, pages and mails go to the computer's own programs. Whatever cannot be handed over
/// reaches the operator as a Failure.
namespace platform {

/// Shows a file of any kind, in `program` if that one starts, else in the one that the
/// computer has for such files.
void openDocument(const QString& path, const QString& program = {});

/// Shows an address of the web.
void openPage(const QString& address);

/// Starts one of the system's own programs, by its name, or another one by its path, and leaves it to itself.
void startProgram(const QString& program);

/// Opens a new message in the mail program, where the operator looks at it and sends it. A Failure when none opens.
void writeMail(const Mail& mail);
/// The same for one message of several: false when it has opened without its attachment, which the operator must add.
bool openMail(const Mail& mail);

/// The computer's own programs, printers and monitors, as far as this system calls them. False when there is none.
class Desktop {
public:
    virtual ~Desktop() = default;
    virtual bool open(const QUrl& what);
    virtual bool openWith(const QString& program, const QString& realPath);
    /// One of the system's own programs by its name, another one by its path.
    virtual bool start(const QString& program);
    /// A sound as `platform/machine/sound.h` makes it, in place of the one that still sounds; silent without a device.
    virtual void play(const QByteArray& samples);
    /// True when the message has the attachment too.
    virtual bool write(const Mail& mail);
    /// The name of the usual printer; empty when none is installed.
    virtual QString printer();
    /// Their places beside each other.
    virtual QList<QRect> monitors();
};

/// The real one unless a test has put its own in its place.
Desktop& theDesktop();
/// Gives back the one before.
Desktop* useDesktop(Desktop* other);

}
