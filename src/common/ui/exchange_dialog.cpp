#include "common/ui/exchange_dialog.h"

#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/drives.h"
#include "platform/ui/boxes/choice_box.h"

#include <QGridLayout>

namespace common {

using platform::Command;

namespace {

void addAll(QGridLayout* grid, std::initializer_list<QWidget*> controls)
{
    int place = 0;
    for (QWidget* control : controls) {
        grid->addWidget(control, place / 3, place % 3);
        ++place;
    }
    for (int column = 0; column < 3; ++column)
        grid->setColumnStretch(column, 1);
}

}

ExchangeDialog::ExchangeDialog(const Folders& folders, ExchangeRequest request, platform::Window& opener)
    : Window("Frame16", &opener)
    , opener_(opener)
    , request_(std::move(request))
    , targets_(new platform::ChoiceBox("Drive3"))
    , sources_(new platform::ChoiceBox("Drive4"))
{
    setTitle(request_.title, request_.detail);
    addSending();
    addRecovering(folders.copies);
    addButton(Command("Command233", text::sortida, [this] { close(); }), Role::main)->setFocus();
    // A drive that hangs must not hold the dialog up.
    errands_.run([] { return platform::drivesOfComputer(); },
        [this](const QStringList& drives) {
            for (platform::ChoiceBox* box : {targets_, sources_}) {
                box->setChoices(drives);
                box->setCurrentIndex(int(drives.size()) - 1);
            }
        },
        [](const QString&) {});
    setMinimumWidth(640);
}

QPushButton* ExchangeDialog::button(const QString& name, int index, const platform::Text& caption, Work work)
{
    return commands().button(
        Command(platform::indexed(name, index), caption, std::move(work)).when([this] { return !isWorking_; }));
}

void ExchangeDialog::addSending()
{
    const auto mail = [this] {
        request_.mail();
        close();
    };
    addAll(sheet(body(), text::enviar),
        {
            button("Command20", 2, text::exchangeByMail, mail),
            button("Command20", 1, text::exchangeToA, [this] { send("A:\\"); }),
            button("Command20", 4, text::exchangeToF, [this] { send("F:\\"); }),
            targets_,
            button("Command20", 3, text::exchangeToDrive, [this] { send(chosen(*targets_)); }),
        });
}

void ExchangeDialog::addRecovering(const QString& copies)
{
    addAll(sheet(body(), text::recuperar),
        {
            button("Command210", 2, text::exchangeFromCopies, [this, copies] { recover(request_.fromCopies, copies); }),
            button("Command210", 1, text::exchangeFromA, [this] { recover(request_.fromA, "A:\\"); }),
            button("Command210", 4, text::exchangeFromF, [this] { recover(request_.fromF, "F:\\"); }),
            sources_,
            button(
                "Command210", 3, text::exchangeFromDrive, [this] { recover(request_.fromDrive, chosen(*sources_)); }),
        });
}

QString ExchangeDialog::chosen(const platform::ChoiceBox& drives)
{
    if (drives.text().isEmpty())
        throw platform::Failure(text::noEsTrobaElDiscSeleccionat);
    return drives.text().left(2) + u'\\';
}

void ExchangeDialog::setWorking(bool on)
{
    isWorking_ = on;
    commands().refresh();
}

void ExchangeDialog::send(const QString& folder)
{
    const auto write = request_.send(folder);
    setWorking(true);
    report(text::exchangeIsWriting.with(folder));
    errands_.run(
        write,
        [this, folder] {
            opener_.report(text::exchangeIsWritten.with(folder));
            close();
        },
        [this](const QString& failure) {
            setWorking(false);
            say(failure);
        });
}

void ExchangeDialog::recover(const platform::Text& question, const QString& folder)
{
    if (!platform::confirmsLoss(this, question, request_.recovering))
        return;
    const auto read = request_.recover(folder);
    setWorking(true);
    report(text::linkReading.with(folder));
    errands_.run(
        read,
        [this](const ExchangeRequest::Apply& apply) {
            setWorking(false);
            bool isDone = false;
            if (attempt([&] { isDone = apply(this); }) && isDone)
                close();
        },
        [this](const QString& failure) {
            setWorking(false);
            say(failure);
        });
}

}
