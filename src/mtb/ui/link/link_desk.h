#pragma once
#include "mtb/link/exchange.h"
#include "mtb/ui/link/point_link.h"
#include "platform/failure.h"

namespace mtb {

/// What the console has to do with other computers. Their drives are read and written beside the window, so that bibs
/// can be typed meanwhile, and nothing here changes before everything there was read.
class LinkDesk : public QObject {
    Q_OBJECT

public:
    explicit LinkDesk(Desk& console);

    Desk& desk;

    const Links& links() const { return links_; }
    bool isLinked() const { return !links_.carpetaRemota.isEmpty(); }
    /// The link to the point that is shown.
    PointLink& point() { return point_; }
    /// An empty folder cuts it.
    void setLink(int target, const QString& folder);
    /// A Failure without a link.
    OtherComputer secondComputer() const;

    /// `read` gets values only; `use` has its result in the window, unless another race of the event is in work then.
    template <class Read, class Use>
    void fetch(Read read, Use use)
    {
        desk.window.report(waitingForOther());
        errands_.run(
            std::move(read),
            [this, race = desk.race.timed().number(), use = std::move(use)](auto&&... result) {
                desk.window.attempt([&] {
                    demandRace(race);
                    use(std::forward<decltype(result)>(result)...);
                });
            },
            [this](const QString& failure) { desk.window.say(failure); });
    }

    /// A Failure when another race of the event is in work by now.
    void demandRace(int number) const;

    // ---- What the tab of the second computer shows

    enum class Shown { passes, comparison, classifications };
    struct Classifications {
        std::vector<int> here; ///< bibs in their order
        std::vector<int> there;
        ArrivalsCompared compared;
    };

    void showPasses();
    void compare();
    void compareClassifications();
    /// A correction in the list there; the comparison follows.
    void correctThere(const std::function<void(const OtherComputer&)>& correct);
    ComparedPass selectedThere; ///< in the comparison; its number is 0 while nothing is
    const PassComparison& comparison() const { return comparison_; }
    /// Into the lap that is shown: the passes that are missing there, as they were compared.
    void insertMissing();
    /// Bibs that were compared have changed here since, or one that was missing has come. Other passes behind them make
    /// no difference.
    bool isComparisonOutdated() const;

    // ---- What goes on by itself

    /// Esc hands the lap in work to the second computer.
    bool sendsLaps() const { return sendsLaps_; }
    void toggleSending() { sendsLaps_ = !sendsLaps_; }
    void sendLapInWork();
    std::map<QString, LapPasses> sent; ///< what the second computer was last given of each lap, by the file here

Q_SIGNALS:
    void linksChanged();
    /// It is being read, and is to be seen.
    void wanted(mtb::LinkDesk::Shown what);
    void passesRead(int lap, const mtb::LapPasses& passes);
    void compared();
    void comparisonFailed(const QString& failure);
    void classificationsCompared(const mtb::LinkDesk::Classifications& both);
    /// Esc: what was compared has changed since.
    void comparisonOver();

private:
    static QString waitingForOther();

    Links links_;
    PointLink point_;
    PassComparison comparison_;
    LapsThere comparedThere_;
    std::optional<std::vector<int>> comparedHere_; ///< the bibs of this computer; nothing while those there are read
    bool sendsLaps_ = false;
    bool isSending_ = false;
    bool sendsAgain_ = false;

    platform::Errands errands_;
    platform::Errands sending_; ///< apart, as another computer may hang
};

}
