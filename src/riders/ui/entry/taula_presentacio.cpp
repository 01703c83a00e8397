#include "riders/ui/entry/taula_presentacio.h"

#include "capture/texts.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/files/paths.h"
#include "platform/ui/windows/window.h"
#include "riders/texts.h"
#include "setup/texts.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

namespace riders {

using platform::named;
using racedata::TransferOptions;

namespace {

/// In the order of `comparedColumns`; both surnames share one.
QStringList captions()
{
    return {text::dorsal, text::nom, text::cognoms, {}, text::uciId, text::numero, text::codiUci, text::categoria,
        text::nacio, text::club, text::publicitat, text::abr, text::transponder, text::federacio};
}

bool isOfChallenge(const RiderTable& master)
{
    return platform::nameOf(master.database().path()).compare(files::seriesDatabase, Qt::CaseInsensitive) == 0;
}

QString shown(const racedata::Rider& rider, const racedata::ColumnOf<racedata::Rider>& column)
{
    const auto value = valueOf(rider, column);
    const QString* text = std::get_if<QString>(&value);
    return text ? text->trimmed() : QString::number(std::get<int>(value));
}

QLabel* cell(const QString& text, const char* name, int row)
{
    auto* label = named(new QLabel(text), name, row);
    label->setTextFormat(Qt::PlainText);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse);
    label->setFocusPolicy(Qt::NoFocus);
    if (row == 0) {
        QFont heading = label->font();
        heading.setBold(true);
        label->setFont(heading);
    }
    return label;
}

class TaulaPresentacio : public platform::Window {
public:
    TaulaPresentacio(QWidget* opener, const MasterDifference& difference, ComparedRiders riders,
        const TransferOptions& options, platform::Reply<ComparisonAnswer> answered)
        : Window("taulaPresentacio", opener)
        , answered_(std::move(answered))
        , bib_(box(text::canviarTambeElDorsal, 1, options.canviarDorsal))
        , category_(box(text::noCanviarLaCategoria, 2, options.noCanviarCategoria))
        , preRegistered_(box(text::marcarComAPreinscrit, 3, options.marcarPreinscrit))
        , transponder_(box(text::noMirarTransporter, 4, options.noMirarTransponder))
    {
        setTitle(isOfChallenge(difference.master) ? QString(text::actualitzacioDadesInscripcioMaster)
                                                  : text::entryComparedWith.with(difference.master.title()),
            text::corredorTeDiferentsDadesMasterInscripcio);
        // A single rider keeps the bib with which he was entered.
        if (riders == ComparedRiders::one || difference.delMaster.dorsal == difference.inscrit.dorsal) {
            bib_->setChecked(false);
            bib_->setEnabled(false);
        }
        showRows(difference);
        showOptions();
        auto* nothing = addButton("Command2", text::noTocarRes, Role::quiet, [this] { answer(TransferAnswer::none); });
        nothing->setToolTip(text::sortirSenseTocarRes);
        addButton("Command5", text::automatic, Role::aside, [this] {
            askForAll();
        })->setToolTip(text::cambiarTotesDiferenciesHaInscripcioSense);
        addButton("Command4", text::sortida, Role::quiet, [this] { close(); });
        nothing->setFocus();
    }

    ~TaulaPresentacio() override
    {
        if (!hasAnswered_)
            answered_({TransferAnswer::sortir, options()});
    }

private:
    static QCheckBox* box(const platform::Text& caption, int number, bool ticked)
    {
        auto* check = named(new platform::CheckBox(caption), "Check" + QString::number(number));
        check->setChecked(ticked);
        return check;
    }

    QPushButton* answerButton(
        const char* name, const platform::Text& caption, TransferAnswer answer, const platform::Text& explanation)
    {
        auto* button = named(new platform::Button(caption), name);
        button->setToolTip(explanation);
        platform::on(button, &QPushButton::clicked, this, [this, answer] { this->answer(answer); });
        return button;
    }

    void showRows(const MasterDifference& difference)
    {
        auto* grid = sheet(body(), text::corredor, 1);
        grid->setHorizontalSpacing(24);
        grid->setColumnStretch(1, 1);
        grid->setColumnStretch(2, 1);
        const QString ofMaster = isOfChallenge(difference.master) ? text::dadesDelMasterChallenge.trimmed()
                                                                  : text::dataOfMaster.with(difference.master.title());
        grid->addWidget(cell(ofMaster, "Label1", 0), 0, 1);
        grid->addWidget(cell(text::dadesDeLaInscripcio.trimmed(), "Label2", 0), 0, 2);
        int row = 0;
        for (const auto* column : racedata::comparedColumns()) {
            ++row;
            grid->addWidget(platform::as("quiet", new QLabel(captions()[row - 1])), row, 0);
            grid->addWidget(cell(shown(difference.delMaster, *column), "Label1", row), row, 1);
            auto* ofEntry = cell(shown(difference.inscrit, *column), "Label2", row);
            platform::setState(ofEntry, "changed", differs(difference.delMaster, difference.inscrit, *column));
            grid->addWidget(ofEntry, row, 2);
        }
        auto* toMaster = answerButton(
            "Command3", text::canviarAlMaster, TransferAnswer::canviarMaster, text::cambiaLesDadesDelMaster);
        auto* toEntry = answerButton(
            "Command1", text::canviarLaInscripcio, TransferAnswer::canviarInscripcio, text::cambiaLesDadesDeInscripcio);
        const auto direction = [&](const platform::Text& arrow, const char* name, int column) {
            grid->addWidget(platform::as("quiet", cell(arrow.trimmed(), name, -1)), row + 1, column,
                Qt::AlignHCenter | Qt::AlignBottom);
        };
        direction(text::inscripcioAMaster, "Label5", 1);
        direction(text::masterAInscripcio, "Label4", 2);
        grid->setRowMinimumHeight(row + 1, 32);
        grid->addWidget(toMaster, row + 2, 1);
        grid->addWidget(toEntry, row + 2, 2);
    }

    void showOptions()
    {
        auto* row = new QHBoxLayout;
        row->setSpacing(16);
        for (QCheckBox* option : {bib_, category_, preRegistered_, transponder_})
            row->addWidget(option);
        row->addStretch(1);
        body()->addLayout(row);
    }

    TransferOptions options() const
    {
        return {bib_->isChecked(), category_->isChecked(), transponder_->isChecked(), preRegistered_->isChecked()};
    }

    void askForAll()
    {
        if (platform::confirms(this, text::compteOpcioModificaraAutomaticamentTotes, text::cambiAutomatic))
            answer(TransferAnswer::automatic);
    }

    void answer(TransferAnswer answer)
    {
        close();
        hasAnswered_ = true;
        answered_({answer, options()});
    }

    platform::Reply<ComparisonAnswer> answered_;
    bool hasAnswered_ = false;
    QCheckBox* bib_;
    QCheckBox* category_;
    QCheckBox* preRegistered_;
    QCheckBox* transponder_;
};

}

void compareRider(QWidget* opener, const MasterDifference& difference, ComparedRiders riders,
    const TransferOptions& options, platform::Reply<ComparisonAnswer> answered)
{
    platform::Window::open(new TaulaPresentacio(opener, difference, riders, options, std::move(answered)));
}

}
