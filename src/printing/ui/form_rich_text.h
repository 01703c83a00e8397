#pragma once
#include "platform/files/draft.h"
#include "platform/ui/windows/window.h"
#include "printing/report_document.h"

#include <QColor>

class QTextEdit;

namespace printing {

/// A file to read and edit.
struct TextFile {
    QString path;
    QString title;
    QString about = {}; ///< whose file it is, such as a race, where the title doesn't say it
    double size = 9.75; ///< of plain text, in points
    std::optional<DocumentFormat> format = {}; ///< for the word processor
    bool storedOnClosing = false; ///< by the close button, as rich text whatever its ending
    QString savedAs = {}; ///< proposed for a copy elsewhere, without its ending
    QString pdf = {}; ///< where a print goes without a printer; named by the title when empty
    std::vector<platform::Command> commands = {}; ///< what else can be done with it, beside the buttons
};

/// The small editor for notes, reports and lists. Help texts are only read.
class FormRichText : public platform::Window {
public:
    FormRichText(const common::Folders& folders, const TextFile& file, QWidget* opener);

protected:
    bool mayClose() override;

private:
    /// What was typed is not dropped without a question.
    bool mayDrop(const platform::Text& question);
    void buildCommands();
    void showFile(const QString& path);
    void showText(const QByteArray& bytes);
    /// Notes are stored on closing: until then what is typed is kept aside.
    void goOnWithDraft();

    void carregaFitxer();
    void desaFitxer();
    void imprimeixText();
    void correu();
    /// With what was typed: then it is a copy, whose name tells the race.
    QString fileAsShown() const;
    void obreAlProcessador();
    void chooseColour();
    /// True when another computer has written on meanwhile: its lines stand here now, to be looked at first.
    bool takeOthersLines();
    /// Other than the file holds.
    bool isTouched() const;
    /// Stores what is to be stored on closing.
    void finish();
    /// Where a print goes without a printer. Its name tells the race.
    QString pdf() const;

    const common::Folders folders_;
    const TextFile file_;
    std::optional<platform::Draft> draft_; ///< of what is stored on closing
    QByteArray stored_; ///< what the file held when it was read
    QString shown_; ///< path of the file loaded last
    int kept_ = -1; ///< revision of the text that was stored elsewhere or printed; notes must reach their own file
    QTextEdit* text_;
    QColor colour_ = Qt::black;
};

}
