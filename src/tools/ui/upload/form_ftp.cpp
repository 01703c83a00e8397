#include "tools/ui/upload/form_ftp.h"

#include "capture/texts.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/entry_box.h"
#include "tools/texts.h"
#include "tools/upload/upload_settings.h"

#include <QGridLayout>
#include <QSlider>
#include <QTimer>

#include <cmath>

namespace tools {

using namespace platform;
using State = Class1::State;

namespace {

const RemoteFile levelUp{"..", true};

QString sizeOf(const RemoteFile& file)
{
    return file.isFolder ? QString() : decimalText(std::nearbyint(double(file.size) * 100 / 1024) / 100, u',') + " Kb";
}

std::vector<Column<RemoteFile>> columns()
{
    return {
        {text::ftpFiles, -24, Qt::AlignLeft,
            [](const RemoteFile& file) { return file.name == levelUp.name ? text::ftpLevelUp : file.name; }},
        {text::fileSize, 12, Qt::AlignRight, sizeOf},
        {text::fileChanged, 18, Qt::AlignRight,
            [](const RemoteFile& file) { return file.changed.toString("dd/MM/yyyy HH:mm:ss"); }},
    };
}

}

FormFTP::FormFTP(const common::Folders& folders, FtpAccount terms)
    : Window("FormFTP")
    , folders_(folders)
    , account_(std::move(terms))
    , server_(new EntryBox("txtServidor", EntryKind::text))
    , user_(new EntryBox("txtUsuario", EntryKind::text))
    , password_(new EntryBox("txtPassword"))
    , linkLamp_(as("lamp", named(new QLabel, "linkLamp")))
    , uploadLamp_(as("lamp", named(new QLabel, "uploadLamp")))
    , status_(named(new QLabel, "status"))
    , mode_(as("figure", named(new QLabel, "mode")))
    , interval_(named(new QLabel, "interval"))
    , seconds_(named(new QSlider(Qt::Horizontal), "Slider1"))
    , folder_(as("heading", named(new QLabel, "folder")))
    , list_(new Grid("ListView1"))
    , rows_(new Rows<RemoteFile>(columns()))
    , timer_(named(new QTimer(this), "Timer1"))
{
    setTitle(text::ftpTitle);
    auto* halves = new QHBoxLayout;
    halves->setSpacing(16);
    auto* left = new QVBoxLayout;
    halves->addLayout(left, 2);
    body()->addLayout(halves, 1);
    layOutAccount(left);
    layOutMode(left);
    layOutFolder(halves);
    addButton(Command("Command2", text::ftpLeave, [this] { storeAndClose(); }));
    addButton(Command("Command3", text::ftpUploadFile, [this] { uploadChosen(); }).when([this] {
        return hasServer() && !isAutomatic_;
    }),
        Role::main);
    resize(980, 580);

    attempt([this] {
        const UploadSettings stored = UploadSettings::read(folders_.programa);
        server_->setText(stored.server);
        user_->setText(stored.user);
        password_->setText(stored.password);
        withGeneral_ = stored.withGeneral;
        client_.remember({.server = stored.server, .user = stored.user}, stored.folder);
    });
    on(timer_, &QTimer::timeout, this, [this] { uploadPages(); });
    on(&client_, &Class1::changed, this, [this] { showClient(); });
    on(&client_, &Class1::refused, this, [this] {
        if (!tellsRefusal_)
            return;
        say(text::ftpNotConnected);
        password_->setFocus();
        password_->selectAll();
    });
    on(&client_, &Class1::uploaded, this, [this](const QString& name) {
        const auto& shown = rows_->entries();
        list_->goTo(int(std::ranges::find(shown, name, &RemoteFile::name) - shown.begin()));
    });
    setAutomatic(false);
}

void FormFTP::layOutAccount(QBoxLayout* into)
{
    QGridLayout* account = sheet(into, text::ftpAccount);
    password_->setEchoMode(QLineEdit::Password);
    int row = 0;
    for (const auto& [caption, box] :
        {std::pair{text::ftpServer, server_}, {text::ftpUser, user_}, {text::ftpPassword, password_}}) {
        account->addWidget(new Label(caption), row, 0);
        account->addWidget(box, row++, 1, 1, 2);
    }
    const auto disconnectServer = [this] {
        setAutomatic(false);
        client_.Desconectar();
    };
    account->addWidget(linkLamp_, row, 0);
    account->addWidget(
        commands().button(Command("cmdConectar", text::conectar, [this] { connectServer(true); }).when([this] {
            return client_.state() == State::disconnected || client_.state() == State::lost;
        })),
        row, 1);
    account->addWidget(commands().button(Command("CmdDesconectar", text::desconectar, disconnectServer).when([this] {
        return client_.state() != State::disconnected;
    })),
        row, 2);

    status_->setWordWrap(true);
    status_->setTextFormat(Qt::PlainText);
    status_->setAlignment(Qt::AlignTop);
    sheet(into, text::ftpState, 1)->addWidget(status_, 0, 0);
}

void FormFTP::layOutMode(QBoxLayout* into)
{
    QGridLayout* mode = sheet(into, text::ftpMode);
    mode->setColumnStretch(0, 1);
    mode->setColumnStretch(1, 1);
    mode->addWidget(mode_, 0, 0);
    mode->addWidget(uploadLamp_, 0, 1, Qt::AlignRight);
    mode->addWidget(
        commands().button(Command("Command1(0)", text::ftpAutomatic, [this] { setAutomatic(true); }).when([this] {
            return hasServer() && !isAutomatic_;
        })),
        1, 0);
    mode->addWidget(
        commands().button(Command("Command1(1)", text::manual, [this] { setAutomatic(false); }).when([this] {
            return isAutomatic_;
        })),
        1, 1);
    mode->addWidget(interval_, 2, 0);
    mode->addWidget(seconds_, 2, 1);
    mode->addWidget(commands().checkBox(Command("withGeneral", text::ftpWithGeneral,
                        [this] {
                            withGeneral_ = !withGeneral_;
                        }).ticked([this] { return withGeneral_; })),
        3, 0, 1, 2);

    seconds_->setRange(15, 60);
    on(seconds_, &QSlider::valueChanged, this, [this](int seconds) {
        interval_->setText(text::ftpEvery.with(seconds));
        timer_->setInterval(std::chrono::seconds(seconds));
    });
    seconds_->setValue(30);
}

void FormFTP::layOutFolder(QBoxLayout* into)
{
    QGridLayout* remote = sheet(into, text::ftpRemoteFolder, 3);
    folder_->setTextFormat(Qt::PlainText);
    remote->addWidget(folder_, 0, 0);
    remote->addWidget(list_, 1, 0);
    rows_->setParent(list_);
    rows_->setLook([](const RemoteFile& file) { return CellLook{.bold = file.isFolder}; });
    list_->setRows(rows_);
    on(list_, &Grid::chosen, this, [this](int row) {
        if (const RemoteFile* file = rows_->at(row); file && file->isFolder)
            client_.CambiarDirectorio(file->name);
    });
}

void FormFTP::showClient()
{
    status_->setText(client_.status());
    setState(status_, "failed", client_.hasFailed());
    setState(linkLamp_, "on", client_.state() == State::connected);
    setState(linkLamp_, "waiting", client_.state() == State::connecting);
    setState(linkLamp_, "wrong", client_.state() == State::lost);
    setState(uploadLamp_, "on", client_.isUploading());
    std::vector<RemoteFile> shown = client_.files();
    if (hasServer())
        shown.insert(shown.begin(), levelUp);
    rows_->show(std::move(shown));
    folder_->setText(hasServer() ? client_.GetDirectorioActual() : QString());
    commands().refresh();
}

bool FormFTP::hasServer() const
{
    return client_.state() == State::connected || client_.state() == State::lost;
}

void FormFTP::connectServer(bool byOperator)
{
    for (QLineEdit* box : {server_, user_, password_})
        if (box->text().isEmpty())
            return say(text::ftpAccountIncomplete, box);
    account_.server = server_->text().trimmed();
    account_.user = user_->text().trimmed();
    account_.password = password_->text();
    tellsRefusal_ = byOperator;
    say({});
    client_.ConectarFtp(account_);
}

void FormFTP::setAutomatic(bool on)
{
    isAutomatic_ = on;
    mode_->setText(on ? text::ftpIsAutomatic : text::ftpIsManual);
    interval_->setVisible(on);
    seconds_->setEnabled(on);
    on ? timer_->start() : timer_->stop();
}

void FormFTP::uploadChosen()
{
    if (const auto path = askForFile(this, {text::ftpUploadFile, folders_.copies, "PDF (*.PDF *.pdf);;* (*)"}))
        upload(andGeneral(*path));
}

void FormFTP::uploadPages()
{
    if (client_.state() == State::disconnected)
        connectServer(false);
    if (client_.isUploading()) // a slow server is not handed more than it takes
        return;
    const QString page = joined(folders_.impresio, files::livePage);
    const QString general = joined(folders_.impresio, files::liveGeneralPage);
    // Most races write only one of them, a time trial the general one. When there is none, that must be told.
    if (exists(page) == exists(general))
        upload(andGeneral(page));
    else
        upload({exists(page) ? page : general});
}

QStringList FormFTP::andGeneral(const QString& path) const
{
    return withGeneral_ ? QStringList{path, joined(folders_.impresio, files::liveGeneralPage)} : QStringList(path);
}

void FormFTP::upload(const QStringList& paths)
{
    for (const QString& path : paths)
        client_.SubirArchivo(path);
}

bool FormFTP::mayClose()
{
    return !client_.isUploading() || confirmsLoss(this, text::ftpLeaveWhileUploading);
}

void FormFTP::storeAndClose()
{
    UploadSettings{server_->text(), user_->text(), password_->text(), withGeneral_, client_.GetDirectorioActual()}
        .write(folders_.programa);
    close();
}

}
