#pragma once
#include "common/race/race.h"
#include "platform/ui/operator/paper.h"
#include "platform/ui/windows/window.h"
#include "results/ui/diploma/diploma_painter.h"

class QAbstractButton;
class QButtonGroup;

namespace platform {
class ChoiceBox;
class EntryBox;
class Options;
}

namespace printing {
class CopiesBox;
class PagePreview;
}

namespace results {

/// Designs and prints the diploma of one rider. What it looks like stays with the race.
class Diploma : public platform::Window {
public:
    Diploma(const common::Race& race, DiplomaTexts texts, QWidget* opener);

protected:
    bool mayClose() override;

private:
    struct FieldControls {
        QAbstractButton* label;
        platform::EntryBox* x;
        platform::EntryBox* y;
    };
    void addFields(QBoxLayout* into);
    void addField(QGridLayout* into, DiplomaLayout::Field field, const std::vector<QCheckBox*>& ticks);
    QCheckBox* tick(int index, const QString& caption, bool DiplomaLayout::*state);
    void addSheet(QBoxLayout* into);
    void addRaceTimes(QBoxLayout* into);
    void addPrinter(QBoxLayout* into);

    DiplomaField& currentField() { return layout_.fields[size_t(current_)]; }
    void choose(DiplomaLayout::Field field);
    void listPictures();
    void choosePicture(const QString& path);
    void chooseFont();
    void chooseColour();
    void choosePrinter();
    void display();
    void showSample();

    DiplomaParts parts() const;
    /// False, and said at the box, where something is no number.
    bool takeEntries();
    void print();

    const common::Folders folders_;
    const QString raceFolder_;
    const DiplomaTexts texts_;
    DiplomaLayout layout_;
    DiplomaLayout stored_ = layout_;
    QImage picture_;
    DiplomaLayout::Field current_ = DiplomaLayout::name;
    platform::Paper paper_;

    QButtonGroup* labels_;
    std::vector<FieldControls> fields_;
    QLabel* sample_;
    platform::Options* background_;
    platform::ChoiceBox* pictures_;
    QCheckBox* pictureAlone_;
    QLabel* printer_;
    printing::CopiesBox* copies_;
    printing::PagePreview* preview_;
};

}
