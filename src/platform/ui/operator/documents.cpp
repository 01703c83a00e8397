#include "platform/ui/operator/documents.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/machine/programs.h"
#include "platform/machine/sound.h"
#include "platform/texts.h"
#include "platform/ui/operator/operator.h"
#include "platform/ui/windows/window.h"

#include <QApplication>
#include <QDesktopServices>
#include <QElapsedTimer>
#include <QPointer>
#include <QPrinterInfo>
#include <QProcess>
#include <QScreen>
#include <QStandardPaths>
#include <QTimer>
#include <QUrl>

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace platform {

namespace {

Desktop* used = nullptr;

/// In the line of the window in front, which may be taking times by now: a box would stop it, and what is wrong there
/// stays until somebody has read it. A program without windows has only a box.
void sayInFront(const QString& message)
{
    auto* front = dynamic_cast<Window*>(QApplication::activeWindow());
    const auto isShown = [](QWidget* each) { return each->isVisible() && dynamic_cast<Window*>(each); };
    if (front && !front->complains())
        front->say(message);
    else if (std::ranges::none_of(QApplication::topLevelWidgets(), isShown))
        tell(nullptr, message);
    else
        QTimer::singleShot(1s, qApp, [message] { sayInFront(message); });
}

/// Starts one of the freedesktop commands and goes on. That no program takes what it was
/// given shows only in how it ends, soon after; later it is the program's own affair.
bool handOver(const QString& command, const QStringList& arguments, const QString& failure)
{
    constexpr qint64 soon = 30000; // it tries one program after the other
    constexpr int lastOwnCode = 4;
    const QString program = QStandardPaths::findExecutable(command);
    if (program.isEmpty())
        return false;
    auto* process = new QProcess;
    process->setStandardOutputFile(QProcess::nullDevice());
    process->setStandardErrorFile(QProcess::nullDevice());
    QElapsedTimer since;
    since.start();
    QWidget* front = QApplication::activeWindow();
    const QPointer<Window> asker = dynamic_cast<Window*>(front);
    const QPointer<Window> opener = front ? dynamic_cast<Window*>(front->parentWidget()) : nullptr;
    QObject::connect(process, &QProcess::finished, qApp, [=](int code, QProcess::ExitStatus status) {
        process->deleteLater();
        if (status != QProcess::NormalExit || code <= 0 || code > lastOwnCode || since.elapsed() >= soon)
            return;
        // In place of what the window has said about its success.
        if (Window* window = asker ? asker : opener)
            window->say(failure);
        else
            sayInFront(failure);
    });
    process->start(program, arguments);
    return process->waitForStarted();
}

/// Lists of addresses come from files and riders: blanks and what is no address stay out.
QStringList addresses(const QStringList& entries)
{
    QStringList sound;
    for (const QString& entry : entries)
        if (entry.contains(u'@') && !entry.trimmed().startsWith(u'-'))
            sound.append(entry.trimmed());
    return sound;
}

QUrl mailAddress(const Mail& mail)
{
    QStringList fields;
    const auto add = [&](const char* name, const QString& value) {
        if (!value.isEmpty())
            fields.append(name + QString::fromLatin1(QUrl::toPercentEncoding(value)));
    };
    add("cc=", mail.copies.join(u','));
    add("bcc=", mail.hiddenCopies.join(u','));
    add("subject=", mail.subject);
    add("body=", QString(mail.text).replace('\n', "\r\n"));
    return QUrl("mailto:" + QString::fromLatin1(QUrl::toPercentEncoding(mail.recipients.join(u','), "@,"))
        + (fields.isEmpty() ? "" : "?" + fields.join(u'&')));
}

}

Desktop& theDesktop()
{
    static Desktop real;
    return used ? *used : real;
}

Desktop* useDesktop(Desktop* other)
{
    return std::exchange(used, other);
}

bool Desktop::open(const QUrl& what)
{
#ifdef Q_OS_LINUX
    const QString shown = what.isLocalFile() ? what.toLocalFile() : what.toString(QUrl::FullyEncoded);
    if (handOver("xdg-open", {shown}, (what.isLocalFile() ? text::fileIsKept : text::nothingOpensIt).with(shown)))
        return true;
#endif
    return QDesktopServices::openUrl(what);
}

bool Desktop::openWith(const QString& program, const QString& realPath)
{
    return QProcess::startDetached(program, {realPath});
}

bool Desktop::start(const QString& name)
{
    const QString program = ownProgram(name);
    return !program.isEmpty() && QProcess::startDetached(program, {});
}

void Desktop::play(const QByteArray& samples)
{
    playSamples(samples);
}

bool Desktop::write(const Mail& mail)
{
    QStringList arguments = {"--utf8", "--subject", mail.subject, "--body", mail.text};
    for (const QString& address : mail.copies)
        arguments << "--cc" << address;
    for (const QString& address : mail.hiddenCopies)
        arguments << "--bcc" << address;
    if (!mail.attachment.isEmpty())
        arguments << "--attach" << mail.attachment;
    return handOver("xdg-email", arguments + mail.recipients, text::noMailProgram);
}

QString Desktop::printer()
{
    const QString usual = QPrinterInfo::defaultPrinterName();
    return usual.isEmpty() ? QPrinterInfo::availablePrinterNames().value(0) : usual;
}

QList<QRect> Desktop::monitors()
{
    QList<QRect> places;
    for (const QScreen* screen : QGuiApplication::screens())
        places.append(screen->geometry());
    return places;
}

void openDocument(const QString& path, const QString& program)
{
    if (!exists(path))
        throw Failure(text::documentMissing.with(path));
    const QString real = realPath(path);
    if (!program.isEmpty() && theDesktop().openWith(realPath(program), real))
        return;
    if (!theDesktop().open(QUrl::fromLocalFile(real)))
        throw Failure(text::fileIsKept.with(real));
}

void openPage(const QString& address)
{
    const QUrl url = QUrl::fromUserInput(address.trimmed());
    if (!url.isValid() || !theDesktop().open(url))
        throw Failure(text::nothingOpensIt.with(address));
}

void startProgram(const QString& program)
{
    if (!theDesktop().start(program))
        throw Failure(text::programNotStarted.with(program));
}

void writeMail(const Mail& mail)
{
    if (!openMail(mail))
        throw Failure(text::attachItYourself.with(mail.attachment));
}

bool openMail(const Mail& wanted)
{
    Mail mail = wanted;
    mail.recipients = addresses(wanted.recipients);
    mail.copies = addresses(wanted.copies);
    mail.hiddenCopies = addresses(wanted.hiddenCopies);
    if (!mail.attachment.isEmpty()) {
        if (!exists(mail.attachment))
            throw Failure(text::documentMissing.with(mail.attachment));
        mail.attachment = realPath(mail.attachment);
    }
    if (theDesktop().write(mail))
        return true;
    if (!theDesktop().open(mailAddress(mail)))
        throw Failure(text::noMailProgram);
    return mail.attachment.isEmpty();
}

}
