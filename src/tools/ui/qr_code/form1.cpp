#include "tools/ui/qr_code/form1.h"

#include "capture/texts.h"
#include "platform/ui/boxes/entry_box.h"
#include "tools/qr_code/cls_qr_code.h"
#include "tools/texts.h"

#include <QGridLayout>
#include <QPlainTextEdit>

namespace tools::qubrix {

using namespace platform;

namespace {

constexpr int longestText = 700;
constexpr int sideOfPicture = 400;

}

Form1::Form1(const common::Folders& folders)
    : Window("Form1")
    , programFolder_(folders.programa)
    , content_(named(new QPlainTextEdit(text::qrWriteHere + u'\n'), "content"))
    , service_(new EntryBox("service", EntryKind::text))
    , picture_(named(new QLabel, "picture"))
{
    setTitle(text::qrTitle);
    auto* halves = new QHBoxLayout;
    halves->setSpacing(16);
    auto* left = new QVBoxLayout;
    halves->addLayout(left, 1);
    body()->addLayout(halves, 1);
    sheet(left, text::qrText, 1)->addWidget(content_, 0, 0);
    sheet(left, text::qrService)->addWidget(service_, 0, 0);
    sheet(halves, text::qrCode)->addWidget(picture_, 0, 0);
    content_->setTabChangesFocus(true);
    content_->setMinimumWidth(360);
    content_->selectAll();
    content_->setFocus();
    service_->setPlaceholderText(text::qrWithoutService);
    picture_->setMinimumSize(sideOfPicture, sideOfPicture);
    picture_->setAlignment(Qt::AlignCenter);
    on(content_, &QPlainTextEdit::textChanged, this, [this] { keepTextShort(); });

    addButton(Command("Command1", text::sortir, [this] { close(); }));
    addButton(
        Command("CmdCodificTxt", text::qrEncode, [this] { encode(); }).when([this] { return !isAsking_; }), Role::main);
    attempt([this] { service_->setText(ClsQrCode::read(programFolder_).service); });
}

/// What was typed or pasted last is what is too much.
void Form1::keepTextShort()
{
    const int excess = int(content_->toPlainText().size()) - longestText;
    if (excess <= 0)
        return;
    QTextCursor cursor = content_->textCursor();
    cursor.setPosition(std::max(cursor.position(), excess));
    cursor.setPosition(cursor.position() - excess, QTextCursor::KeepAnchor);
    cursor.removeSelectedText();
    say(text::qrTextWasCut.with(longestText));
}

void Form1::encode()
{
    picture_->clear(); // whatever comes of it, that code is not of this text
    const ClsQrCode generator{service_->text().trimmed()};
    if (generator.service != ClsQrCode::read(programFolder_).service)
        generator.write(programFolder_);
    const auto made = std::make_shared<QImage>();
    isAsking_ = true;
    worker_.run(
        [this, generator, made, content = content_->toPlainText()] {
            *made = generator.GetPictureQrCode(content, sideOfPicture, cancelled_);
        },
        [this, made](const QString& failure) {
            isAsking_ = false;
            commands().refresh();
            if (!failure.isEmpty())
                return say(text::qrFailed + u' ' + failure);
            picture_->setPixmap(QPixmap::fromImage(*made));
            picture_->setMinimumSize(made->size().expandedTo({sideOfPicture, sideOfPicture}));
        });
}

}
