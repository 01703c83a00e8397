#include "riders/ui/entry/identity_panel.h"

#include "capture/texts.h"
#include "platform/ui/windows/window.h"
#include "racedata/entries/letters.h"
#include "racedata/entries/tidied.h"
#include "riders/entry/category_choice.h"
#include "riders/entry/uci_code.h"
#include "riders/texts.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>

namespace riders {

using platform::as;
using platform::named;
using platform::on;

namespace {

/// As `Option4` offers them.
const QStringList sexes = {"M", "F"};

QStringList categoryTexts(const EntryOffer& offer)
{
    QStringList texts;
    for (const auto& category : offer.categories)
        texts.append(offer.categoryText(category.categoria));
    return texts;
}

}

IdentityPanel::IdentityPanel(const EntryBoxes& boxes, const EntryOffer& offer)
    : EntryPanel(text::corredor)
    , boxes_(boxes)
    , year_(offer.day.year())
    , commands_(new QHBoxLayout)
    , dni_(named(new platform::Button(text::identityNumber), "Command5", 1))
    , licenceLength_(as("quiet", named(new QLabel, "Label8")))
    , age_(as("quiet", named(new QLabel, "Label3")))
    , nation_(new platform::ChoiceBox("ComboNacio", offer.nacions))
    , category_(new platform::ChoiceBox("ComboCategoria", categoryTexts(offer)))
    , sex_(new platform::Options("Option4", 0, {text::home, text::dona}, 2))
{
    auto* bib = as("big", boxes["dorsal"]);
    bib->setFixedWidth(96);
    bib->setAlignment(Qt::AlignRight);
    auto* first = new QWidget;
    first->setLayout(commands_);
    commands_->setContentsMargins(0, 0, 0, 0);
    commands_->setSpacing(6);
    commands_->addWidget(bib);
    commands_->addStretch(1);

    boxes["codiUCI"]->setToolTip(text::uciCodeExplained);
    boxes["codiUCI"]->setMinimumWidth(fontMetrics().horizontalAdvance(QString(14, u'0')));
    // What they say changes while somebody types, and must not move the boxes.
    licenceLength_->setMinimumWidth(licenceLength_->fontMetrics().horizontalAdvance("00"));
    age_->setMinimumWidth(age_->fontMetrics().horizontalAdvance(text::uciCodePattern + u' '));
    dni_->setToolTip(text::recuperarDniDesdeMasterPrincipal);
    auto* capitals = caseButton(0, "AA");
    capitals->setToolTip(text::posarElNomEnMajuscules);
    auto* surnames = besides({boxes["cognom1"], boxes["cognom2"]});
    static_cast<QBoxLayout*>(surnames->layout())->setStretch(1, 1);

    addWide(0, text::dorsal, first);
    addWide(1, text::nom, besides({boxes["nom"], capitals, caseButton(2, "Aa")}));
    addWide(2, text::cognoms, surnames);
    addField(3, text::uciId, besides({boxes["llicencia"], licenceLength_}));
    addField(3, text::numero, besides({boxes["DNI"], dni_}), 1);
    addField(4, text::nacionalitat, nation_);
    addField(4, text::codiUci, besides({boxes["codiUCI"], age_}), 1);
    auto* hint = as("quiet", new platform::Label(text::birthDateGoesHere));
    hint->setAlignment(Qt::AlignRight);
    hint->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed); // or it would widen the boxes above it
    grid()->addWidget(hint, 5, 0, 1, 4);
    addWide(6, text::categoria, besides({category_, sex_}));

    for (auto* option : sex_->findChildren<QRadioButton*>())
        option->setFocusPolicy(Qt::TabFocus); // behind a click the keys go on where they were

    // Tab leads from box to box, as Enter does, and to the buttons only behind them.
    const auto buttons = findChildren<QPushButton*>();
    QWidget* before = lastCommand_ = sex_->findChildren<QRadioButton*>().back();
    for (QPushButton* button : buttons)
        setTabOrder(std::exchange(before, button), button);

    for (const char* column : {"llicencia", "codiUCI"})
        on(boxes[column], &QLineEdit::textChanged, this, [this] { showLengthsAndAge(); });
    takeLonger(boxes["codiUCI"], [this](const QString& typed) { return withBirthInOrder(withOneNation(typed)); });
    takeLonger(boxes["llicencia"], racedata::withoutGroups);
    on(category_, &QComboBox::activated, this,
        [this] { edit([this](Rider& rider) { chooseCategory(rider, EntryOffer::categoryCode(category_->text())); }); });
}

/// What is copied may have more signs than are stored.
void IdentityPanel::takeLonger(QLineEdit* box, const std::function<QString(const QString& typed)>& shortened)
{
    constexpr int more = 3; // a nation, or the blanks of a number
    const int longest = box->maxLength();
    box->setMaxLength(longest + more);
    on(box, &QLineEdit::textEdited, this, [box, longest, shortened](const QString& typed) {
        if (const QString text = shortened(typed); text != typed)
            return box->setText(text.left(longest));
        const int tooMany = std::max(int(typed.size()) - longest, 0), caret = box->cursorPosition() - tooMany;
        if (tooMany == 0)
            return;
        box->setText(QString(typed).remove(caret, tooMany)); // the last to come in
        box->setCursorPosition(caret);
    });
}

/// The nation stands there already, but whoever copies a whole code types his own behind it.
QString IdentityPanel::withOneNation(const QString& code) const
{
    constexpr int nation = 3;
    const QString there = code.left(nation), again = code.mid(nation);
    const bool isCode
        = again.size() >= nation && std::ranges::all_of(again.first(nation), [](QChar c) { return c.isLetter(); });
    return isCode && (again.startsWith(there) || there == nation_->text().left(nation)) ? again : code;
}

QPushButton* IdentityPanel::caseButton(int index, const QString& face)
{
    auto* button = named(new QPushButton(face), "Command5", index);
    on(button, &QPushButton::clicked, this, [this, index] {
        edit([index](
                 Rider& rider) { rider.nom = index == 0 ? rider.nom.toUpper() : racedata::withCapitals(rider.nom); });
    });
    return button;
}

void IdentityPanel::addCommand(QPushButton* command)
{
    commands_->addWidget(command);
    setTabOrder(lastCommand_, command);
    lastCommand_ = command;
}

void IdentityPanel::showLengthsAndAge()
{
    licenceLength_->setText(QString::number(boxes_["llicencia"]->text().size()));
    const auto age = ageOf(boxes_["codiUCI"]->text(), year_);
    const bool awaitsDate = boxes_["codiUCI"]->text().size() == 3; // the nation alone
    age_->setText(age    ? QString("%1  %2").arg(*age).arg(text::anys.trimmed())
            : awaitsDate ? QString(text::uciCodePattern)
                         : QString());
}

void IdentityPanel::display(const RiderEntry& entry)
{
    const Rider& rider = entry.typed;
    nation_->setText(entry.offer().nationText(rider.nacio));
    category_->setText(entry.offer().categoryText(rider.categoria));
    sex_->choose(int(sexes.indexOf(rider.sexe)));
    showLengthsAndAge();
}

void IdentityPanel::collect(Rider& rider) const
{
    if (sex_->chosen() >= 0)
        rider.sexe = sexes[sex_->chosen()];
}

}
