#include "riders/ui/list/quick_entry_panel.h"

#include "capture/texts.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/windows/window.h"
#include "printing/texts.h"
#include "racedata/texts.h"
#include "riders/texts.h"

#include <QButtonGroup>
#include <QClipboard>
#include <QFocusEvent>
#include <QGridLayout>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QRadioButton>
#include <QToolButton>

namespace riders {

using platform::as;
using platform::named;

namespace {

struct Choice {
    const char* name;
    int index;
    platform::Text caption;
    platform::Text tip;
};

QButtonGroup* radioButtons(QWidget* parent, QLayout* into, const std::vector<Choice>& choices)
{
    auto* group = new QButtonGroup(parent);
    for (const Choice& choice : choices) {
        auto* button = named(new QRadioButton(choice.caption.caption()), choice.name, choice.index);
        button->setToolTip(choice.tip);
        button->setFocusPolicy(Qt::TabFocus);
        group->addButton(button, int(group->buttons().size()));
        into->addWidget(button);
    }
    group->button(0)->setChecked(true);
    return group;
}

}

QuickEntryPanel::QuickEntryPanel(const platform::Clock& clock)
    : entry_(as("big", new platform::EntryBox("TexteEntrada")))
    , prompt_(as("prompt", named(new QLabel, "LabelEntrada")))
    , count_(as("figure", named(new QLabel, "count")))
    , underWay_(clock)
    , enter_(clock)
{
    entry_->setToolTip(text::entradaDadesSegonsSeleccioEnterDobleclic);
    auto* paste = as("choice", named(new QToolButton, "Command11"));
    paste->setText(text::enganxar.caption());
    paste->setToolTip(text::pasteFirstLineTip);
    paste->setFocusPolicy(Qt::TabFocus);
    entry_->setWayForLists(text::rowsArePastedBy.with(paste->text()));

    // One low row, so that the list has the room.
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(16);
    row->addWidget(entry_, 1);
    row->addWidget(paste);
    row->addLayout(choices());
    row->addWidget(as("quiet", new QLabel(text::corredorsInscrits.caption())));
    row->addWidget(count_);

    putPromptIntoBox();
    showPrompt();
    connect(entry_, &platform::EntryBox::entered, this, &QuickEntryPanel::submit);
    // Card readers end with this character instead of Enter.
    connect(entry_, &QLineEdit::textEdited, this, [this](const QString& keys) {
        underWay_.goOn();
        if (keys.size() > 1 && (keys.endsWith(u'?') || keys.endsWith(u'_')))
            submit();
    });
    entry_->installEventFilter(this);
    connect(paste, &QToolButton::clicked, this, &QuickEntryPanel::paste);
}

/// By what riders are entered, and whose bibs they get.
QLayout* QuickEntryPanel::choices()
{
    auto* byRow = new QHBoxLayout;
    by_ = radioButtons(this, byRow,
        {{"Option1", -1, text::corredor, text::entraDorsalLlicenciaDniCodiUci},
            {"Option2", -1, text::club, text::entraQualsevolGrupLletresClub},
            {"Option3", -1, text::publicitat, text::entraQualsevolGrupLletresPublicitat}});
    auto* sourceRow = new QHBoxLayout;
    source_ = radioButtons(this, sourceRow,
        {{"Option4", 0, text::dorsalsDelMaster, text::posaDorsalsHaMaster},
            {"Option4", 1, text::dorsalsDeOrganitzador, text::potsCridarlosDorsalsMasterPeroPregunta}});
    connect(by_, &QButtonGroup::idClicked, this, [this] {
        showPrompt();
        entry_->clear();
        takeFocus();
        Q_EMIT byChosen(by());
    });
    connect(source_, &QButtonGroup::idClicked, this, [this](int id) {
        Q_EMIT sourceChosen(BibSource(id));
        takeFocus();
    });
    auto* choices = new QVBoxLayout;
    choices->setSpacing(0);
    for (QHBoxLayout* row : {byRow, sourceRow}) {
        row->setSpacing(12);
        row->addStretch(1);
        choices->addLayout(row);
    }
    return choices;
}

/// While that is empty, in smaller type than a placeholder would have.
void QuickEntryPanel::putPromptIntoBox()
{
    auto* inBox = new QHBoxLayout(entry_);
    inBox->setContentsMargins(20, 0, 8, 0);
    inBox->addWidget(prompt_);
    prompt_->setAttribute(Qt::WA_TransparentForMouseEvents);
    prompt_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    connect(
        entry_, &QLineEdit::textChanged, this, [this](const QString& keys) { prompt_->setVisible(keys.isEmpty()); });
}

bool QuickEntryPanel::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut)
        platform::setState(prompt_, "on", event->type() == QEvent::FocusIn);
    if (event->type() == QEvent::FocusIn) {
        if (static_cast<QFocusEvent*>(event)->reason() == Qt::ActiveWindowFocusReason)
            enter_.goOn(); // what comes now may still be for the form that has just closed
        Q_EMIT focused();
    }
    // From the empty box Enter would first take away what there is to read.
    const bool submits = event->type() == QEvent::MouseButtonDblClick
        || (event->type() == QEvent::KeyPress && platform::isEnter(*static_cast<QKeyEvent*>(event))
            && typed().isEmpty());
    if (submits)
        submit();
    return submits;
}

void QuickEntryPanel::setBibSource(BibSource source, const common::RaceKind& kind)
{
    static const std::map<common::RaceType, platform::Text> sharedBibs = {
        {common::RaceType::teamRelay, text::bttTeamRelay},
        {common::RaceType::resistencia, text::endurance},
        {common::RaceType::skySpeed, text::skySpeed},
    };
    const auto shared = sharedBibs.find(kind.type);
    source_->button(int(source))->setChecked(true);
    source_->button(int(BibSource::master))->setVisible(shared == sharedBibs.end());
    source_->button(int(BibSource::organiser))
        ->setText((shared == sharedBibs.end() ? text::dorsalsDeOrganitzador : shared->second).caption());
}

void QuickEntryPanel::setCount(const QString& riders)
{
    count_->setText(riders);
}

void QuickEntryPanel::setHint(const QString& hint)
{
    hint_ = hint;
    showPrompt();
}

void QuickEntryPanel::showPrompt()
{
    const platform::Text* prompts[] = {&text::entraDorsalLlicenciaDniCodiuciIncial,
        &text::entraQualsevolTextEstiguiClub, &text::entraQualsevolTextEstiguiPublicitat};
    prompt_->setText(hint_.isEmpty() ? prompts[int(by())]->caption() : hint_);
}

EntryBy QuickEntryPanel::by() const
{
    return EntryBy(by_->checkedId());
}

QString QuickEntryPanel::typed() const
{
    return entry_->text();
}

void QuickEntryPanel::setText(const QString& text)
{
    entry_->setText(text);
}

void QuickEntryPanel::enter(const QString& text)
{
    entry_->setText(text);
    submit();
}

void QuickEntryPanel::takeFocus()
{
    entry_->setFocus();
    entry_->selectAll();
}

void QuickEntryPanel::typeOn(const QString& figures)
{
    const bool goesOn = underWay_.isTyped();
    takeFocus();
    if (goesOn)
        entry_->end(false);
    entry_->insert(figures);
    underWay_.goOn();
}

bool QuickEntryPanel::boxHasFocus() const
{
    return window()->focusWidget() == entry_;
}

void QuickEntryPanel::submit()
{
    underWay_.end();
    if (!typed().isEmpty() || !enter_.isTyped()) // only an Enter of its own asks for a new rider
        Q_EMIT submitted(by(), typed());
    enter_.goOn();
}

void QuickEntryPanel::paste()
{
    const QString copied = QGuiApplication::clipboard()->text();
    if (copied.contains(u'\t') || copied.contains(u';'))
        return Q_EMIT rowsCopied();
    const QString line = copied.section(u'\n', 0, 0).trimmed();
    if (line.isEmpty())
        return Q_EMIT nothingToPaste();
    enter(line);
}

}
