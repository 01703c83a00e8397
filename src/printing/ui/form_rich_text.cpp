#include "printing/ui/form_rich_text.h"

#include "common/texts.h"
#include "common/values/typed_over.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/own_files.h"
#include "platform/files/paths.h"
#include "platform/text/codepage.h"
#include "platform/text/rich_text.h"
#include "platform/text/text_type.h"
#include "platform/ui/operator/documents.h"
#include "platform/ui/operator/paper.h"
#include "printing/pages.h"
#include "printing/texts.h"
#include "printing/ui/open_report.h"

#include <QApplication>
#include <QClipboard>
#include <QColorDialog>
#include <QTextEdit>

namespace printing {

using platform::named;
using namespace std::chrono_literals;

namespace {

enum class Kind { plain, rich };

/// By the ending of its name, in any letter case.
Kind kindOf(const QString& path)
{
    const QString ending = path.section(u'.', -1).toLower();
    if (ending != "txt" && ending != "rtf")
        throw platform::Failure(text::onlyTextFiles.with(platform::nameOf(path)));
    return ending == "txt" ? Kind::plain : Kind::rich;
}

/// The programs write it anew after each computation, and clear it away when another race is chosen.
bool isReport(const common::Folders& folders, const QString& chosen)
{
    const QStringList own = platform::ownFiles(folders.impresio);
    const QString real = platform::realPath(chosen);
    return std::any_of(own.begin(), own.end(), [&](const QString& path) { return platform::realPath(path) == real; });
}

/// Reports are columns of a fixed-pitch type, which no line may break.
void setInColumns(QTextEdit& box, double size)
{
    QTextCharFormat type;
    type.setFontFamilies({"Liberation Mono", "Courier New"});
    type.setFontPointSize(size);
    QTextCursor all(box.document());
    all.select(QTextCursor::Document);
    all.mergeCharFormat(type);
    box.document()->clearUndoRedoStacks();
}

/// The selected text, or all of it, on sheets wide enough for its lines.
std::unique_ptr<QTextDocument> forPaper(const QTextEdit& box)
{
    std::unique_ptr<QTextDocument> document(box.document()->clone());
    if (box.textCursor().hasSelection()) {
        const QTextDocumentFragment selected = box.textCursor().selection();
        document->clear();
        QTextCursor(document.get()).insertFragment(selected);
    }
    constexpr double margin = 38; // dots of a screen: 10 mm
    const QSizeF sheet = sheetSize(false) * (96 / 25.4);
    document->setDocumentMargin(margin);
    document->setTextWidth(box.lineWrapMode() == QTextEdit::NoWrap ? -1 : sheet.width());
    const double width = std::max(document->idealWidth() + 1, sheet.width());
    document->setPageSize(sheet * (width / sheet.width()));
    return document;
}

}

FormRichText::FormRichText(const common::Folders& folders, const TextFile& file, QWidget* opener)
    : Window("formRichText", opener)
    , folders_(folders)
    , file_(file)
    , stored_(platform::readBytes(file.path).value_or(QByteArray()))
    , text_(named(new QTextEdit, "RichTextBox1"))
{
    setTitle(file.title, file.about);
    text_->setAcceptRichText(false);
    text_->setReadOnly(file.path.startsWith(folders.ajuda)); // a page of help or a rule book
    buildCommands();
    body()->addWidget(text_, 1);
    for (const platform::Command& command : file.commands)
        addButton(command, Role::aside);
    addButton(
        "Command2", file.storedOnClosing ? text::storeAndClose : text::continuar, Role::main, [this] { finish(); });
    showFile(file.path);
    if (file.storedOnClosing)
        goOnWithDraft();
    text_->setFocus();
    resize(1080, 700);
}

void FormRichText::buildCommands()
{
    const auto merge = [this](QTextCharFormat (*toggled)(const QTextCursor&)) {
        return [this, toggled] { text_->mergeCurrentCharFormat(toggled(text_->textCursor())); };
    };
    const auto align = [this](Qt::Alignment side) { return [this, side] { text_->setAlignment(side); }; };
    const auto enlarge = [this](double points) {
        return [this, points] {
            QTextCursor selection = text_->textCursor();
            platform::enlarge(selection, points);
            text_->setTextCursor(selection);
        };
    };

    std::vector<platform::Command> fileMenu, editMenu, tools;

    // By their places in the toolbar; a place left out parts two groups.
    enum Use { reads, writes };
    const struct {
        int place;
        Use use;
        const char* picture;
        platform::Text caption;
        std::function<void()> run;
        std::vector<platform::Command>* menu = nullptr;
        const char* name = nullptr;
        bool needsSelection = false;
    } rows[] = {
        {1, writes, "folder", text::carregarFitxer, [this] { carregaFitxer(); }, &fileMenu, "A33"},
        {2, reads, "save", text::desar, [this] { desaFitxer(); }, &fileMenu, "a5"},
        {3, reads, "mail", text::sendByMail, [this] { correu(); }},
        {5, reads, "print", text::imprimir, [this] { imprimeixText(); }, &fileMenu, "a2"},
        {7, writes, "cut", text::tallar, [this] { text_->cut(); }, &editMenu, "ed2", true},
        {8, reads, "copy", text::copiar, [this] { text_->copy(); }, &editMenu, "ed3", true},
        {9, writes, "paste", text::enganxar, [this] { text_->insertPlainText(QApplication::clipboard()->text()); },
            &editMenu, "ed4"},
        {10, writes, "delete", text::eliminar, [this] { text_->textCursor().removeSelectedText(); }, &editMenu, "ed8",
            true},
        {12, writes, "bold", text::boldType, merge(&platform::boldToggled)},
        {13, writes, "italic", text::italicType, merge(&platform::italicToggled)},
        {14, writes, "underline", text::underlinedType, merge(&platform::underlineToggled)},
        {16, writes, "left", text::alignedLeft, align(Qt::AlignLeft)},
        {17, writes, "centre", text::centred, align(Qt::AlignHCenter)},
        {18, writes, "right", text::alignedRight, align(Qt::AlignRight)},
        {20, writes, "larger", text::largerType, enlarge(1)},
        {21, writes, "smaller", text::smallerType, enlarge(-1)},
        {22, writes, "colour", text::typeColour, [this] { chooseColour(); }},
        {24, reads, "edit", text::openElsewhere, [this] { obreAlProcessador(); }},
        {26, reads, "close", text::sortida, [this] { close(); }, &fileMenu, "A3"},
    };
    int before = 1;
    for (const auto& row : rows) {
        if (row.use == writes && text_->isReadOnly())
            continue;
        const auto command = [&](const QString& name, const QString& caption) {
            return platform::Command(name, caption, row.run).when([this, needs = row.needsSelection] {
                return !needs || text_->textCursor().hasSelection();
            });
        };
        if (row.place > std::exchange(before, row.place) + 1)
            tools.push_back(platform::Command::separator());
        tools.push_back(
            command(platform::indexed("Toolbar1", row.place), {}).withPicture(row.picture).withTip(row.caption));
        if (row.menu)
            row.menu->push_back(command(row.name, row.caption));
    }
    commands().setMenus({platform::Command::menu("a1", text::fitxer, fileMenu),
        platform::Command::menu("ed1", text::edicio, editMenu)});
    commands().addToolBar("Toolbar1", tools);
    commands().setContextMenu(text_, "ed1");
    platform::on(text_, &QTextEdit::copyAvailable, this, [this] { commands().refresh(); });
}

void FormRichText::goOnWithDraft()
{
    draft_.emplace(file_.path);
    stored_ = draft_->before();
    if (draft_->leftBehind()) {
        showText(*draft_->leftBehind());
        text_->document()->setModified(true);
        say(text::unstoredTextIsBack);
    }
    every(1s,
        [this] { draft_->keep(isTouched() ? std::optional(platform::richText(*text_->document())) : std::nullopt); });
}

void FormRichText::showFile(const QString& path)
{
    showText(platform::readBytes(path).value_or(QByteArray()));
    shown_ = path;
}

void FormRichText::showText(const QByteArray& bytes)
{
    platform::readText(bytes, *text_->document());
    const bool inColumns = !bytes.isEmpty() && !platform::isRichText(bytes);
    text_->setLineWrapMode(inColumns ? QTextEdit::NoWrap : QTextEdit::WidgetWidth);
    if (inColumns)
        setInColumns(*text_, file_.size);
    text_->moveCursor(QTextCursor::Start);
    text_->document()->setModified(false);
}

void FormRichText::carregaFitxer()
{
    const auto path = platform::askForFile(
        this, {.text = text::carregarFitxer, .folder = platform::folderOf(shown_), .filter = text::textFiles});
    if (!path)
        return;
    kindOf(*path);
    if (mayDrop(text::loadOverUnstored))
        showFile(*path);
}

void FormRichText::desaFitxer()
{
    const auto path = platform::askForFile(this,
        {.text = text::desar,
            .folder = folders_.copies,
            .filter = text::textFiles,
            .name = (file_.savedAs.isEmpty() ? "Sin Titulo" : platform::asFileName(file_.savedAs)) + ".txt",
            .toWrite = true});
    if (!path)
        return;
    const QTextDocument& document = *text_->document();
    if (kindOf(*path) == Kind::plain && !platform::fitsWindows1252(document.toPlainText()))
        throw platform::Failure(text::lettersNeedFormat);
    const QByteArray bytes
        = kindOf(*path) == Kind::plain ? platform::plainText(document) : platform::richText(document);
    platform::writeBytes(*path, bytes);
    kept_ = document.revision();
    if (!isReport(folders_, *path))
        return;
    const QString copy = platform::joined(
        folders_.copies, platform::nameOf(pdf()).section(u'.', 0, -2) + " - " + platform::nameOf(*path));
    platform::writeBytes(copy, bytes);
    report(text::reportIsKeptAs.with(platform::realPath(copy)));
}

QString FormRichText::pdf() const
{
    if (!file_.pdf.isEmpty())
        return file_.pdf;
    // The notes of two races have one title, but never one folder.
    const QString folder = platform::folderOf(file_.path);
    const QString event = folder == folders_.impresio ? QString() : platform::nameOf(folder) + " - ";
    return pdfNamed(folders_, event + title());
}

void FormRichText::imprimeixText()
{
    platform::Paper paper(pdf());
    if (const auto copies = paper.choose(this)) {
        const auto document = forPaper(*text_);
        paper.print(false, *copies, [&](QPagedPaintDevice& device) { document->print(&device); });
        if (!text_->textCursor().hasSelection())
            kept_ = text_->document()->revision();
    }
}

QString FormRichText::fileAsShown() const
{
    const QTextDocument& document = *text_->document();
    if (!document.isModified())
        return shown_;
    const bool isPlain
        = text_->lineWrapMode() == QTextEdit::NoWrap && platform::fitsWindows1252(document.toPlainText());
    const QString copy = pdf().chopped(int(qstrlen(".pdf"))) + (isPlain ? ".txt" : ".rtf");
    platform::writeRenewable(copy, isPlain ? platform::plainText(document) : platform::richText(document));
    return copy;
}

void FormRichText::correu()
{
    platform::writeMail(
        {.subject = text::tenvioElFitxerAdjunt, .text = text::fitxerAdjunt, .attachment = fileAsShown()});
}

void FormRichText::obreAlProcessador()
{
    // What is written there into notes must reach their own file.
    const QString path = file_.storedOnClosing ? shown_ : fileAsShown();
    if (!path.isEmpty())
        obrirDocument(folders_, path, file_.format);
}

void FormRichText::chooseColour()
{
    auto* dialog = new QColorDialog(colour_, this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setOption(QColorDialog::DontUseNativeDialog);
    platform::on(dialog, &QColorDialog::colorSelected, this, [this](const QColor& colour) {
        colour_ = colour;
        text_->setTextColor(colour);
    });
    dialog->open();
}

bool FormRichText::mayClose()
{
    return mayDrop(text::leaveUnstored);
}

bool FormRichText::mayDrop(const platform::Text& question)
{
    const QTextDocument& document = *text_->document();
    const bool isKept = !file_.storedOnClosing && document.revision() == kept_;
    return !document.isModified() || isKept || platform::agrees(this, {question});
}

bool FormRichText::takeOthersLines()
{
    const QByteArray now = platform::readBytes(file_.path).value_or(QByteArray());
    if (now == stored_)
        return false;
    QTextDocument there, before;
    platform::readText(now, there);
    platform::readText(std::exchange(stored_, now), before);
    for (const QString& line :
        common::linesAdded(there.toPlainText(), text_->document()->toPlainText(), before.toPlainText()))
        text_->append(line);
    return true;
}

bool FormRichText::isTouched() const
{
    return text_->document()->isModified() || shown_ != file_.path;
}

void FormRichText::finish()
{
    if (file_.storedOnClosing && isTouched()) {
        if (takeOthersLines())
            return say(text::writtenByBoth);
        platform::writeBytes(file_.path, platform::richText(*text_->document()));
        text_->document()->setModified(false);
    }
    close();
}

}
