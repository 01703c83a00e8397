#pragma once
#include "common/ui/typed_ahead.h"
#include "platform/ui/windows/window.h"
#include "riders/entry/rider_entry.h"

namespace riders {

class EntrySheets;

/// The registration form of one rider: a new one, or one of a list through which it can step.
/// When it closes it hands back the id of the rider it showed; 0 when a new one was not stored.
class FormEntradaDades : public platform::Window {
public:
    /// `others` are the riders of the list, in its order; without them there is only this one.
    FormEntradaDades(const RiderTable& table, const common::Installation& installation, const EntryRequest& request,
        platform::Reply<int> closed, QWidget* opener, std::vector<int> others = {});
    ~FormEntradaDades() override;

    /// Whoever enters riders one after the other may type on without looking: gets what
    /// is no bib in the box for it, and the next bib behind one that is typed already.
    std::function<void(const QString& typed)> nextRider;
    /// As long as the result lives, they are typed under what is told or asked about this one.
    std::function<std::unique_ptr<common::TypedAhead>()> ridersTypedAhead = [] { return nullptr; };

    /// Gets what can be read once the next rider is being entered.
    std::function<void(int dorsal, const QString& remark)> tellLater
        = [this](int, const QString& remark) { platform::tell(this, remark); };

    bool eventFilter(QObject* bib, QEvent* event) override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    bool mayClose() override;

private:
    // Layout
    void addButtons();
    void addStepButtons();
    void addMasterButtons();
    void followEnter();

    void showOrigin();

    /// What was typed into the box for the bib can be the rider's name, or whoever comes next. False when it is his
    /// bib.
    bool takeNoBib(const QString& typed);

    /// Who wears the bib that was typed, however its box was left; until another one stands there.
    QString whoseBib() const;

    // What Enter does in a box, before it leads on
    void enterBib();
    void enterName(const QString& column);
    /// True when another rider's number was typed there, and no other one has taken its place yet.
    bool keepsForNumber(const QString& column);
    void enterLicence();
    void enterDNI();
    void enterUCI();
    void enterSponsor();
    /// The rider took the data of a master.
    void taken(const QString& foundBy = {});

    /// Says it at its box, which takes the focus.
    void tellProblem(const EntryProblem& problem);
    void offerPreRegistration(const EntryProblem& repeatedLicence);
    void tellInBox(const EntryProblem& problem);
    /// Whatever else is typed on comes behind it, where it can be read and enters nobody.
    void keepInBox(const EntryProblem& problem);

    void takeByBib(RiderEntry::BibMaster master);
    void pickClub(const QString& column, bool thenEnter);

    /// Another table may have taken the bib that is only proposed: the next free one takes its place.
    void followNextBib();

    /// He cannot be stored yet, and whoever is typed on without looking is not taken for his data.
    void refuse(const EntryProblem& problem);
    /// What keeps him from being stored.
    std::optional<EntryProblem> refusal();
    /// What has not been said while his boxes were filled in.
    QStringList newWarnings() const;
    /// Unless something refuses him, `then` follows once the master is settled too.
    void store(std::function<void()> then = [] {});
    void settleWithMaster(std::function<void()> then);
    /// To another rider of the list.
    void go(int row);

    RiderEntry entry_;
    EntryRequest request_;
    std::vector<int> others_;
    platform::Reply<int> closed_;
    racedata::TransferOptions transfer_;
    EntrySheets* sheets_;
    QPushButton* continue_ = nullptr;
    bool asksBeforeClosing_ = true; ///< until all is stored, or given up with the button for it
    QString typedForBib_;
    QString bibBefore_; ///< what stood in its box
    std::unique_ptr<common::TypedAhead> untilBoxIsChosen_; ///< the next riders, behind one who was refused
    std::unique_ptr<common::TypedAhead> untilCompared_; ///< the next riders, while he is shown beside a master
    common::BibUnderWay behindNext_; ///< since the next rider was typed there
    bool isBehindNext_ = false; ///< what is being typed is the next one's, too
    int proposedBib_; ///< nobody has typed it
    int takenBib_ = 0; ///< refused before that, and nobody has confirmed the one that is proposed instead
    common::EnterUnderWay enter_;
    bool stays_ = false; ///< Enter has been answered in its box
    QString foundBy_; ///< which of his numbers a master knew, as the band says it
    QString warnedCode_; ///< UCI code whose second owner has been named
};

}
