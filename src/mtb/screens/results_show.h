#pragma once
#include "mtb/screens/shown_lists.h"

namespace mtb {

/// What the results screen shows of its race, without the screen: the race's list, one category after the other, and
/// the leaders.
class ResultsShow {
public:
    struct List {
        QString title;
        std::vector<Rider> riders = {};
        QString category = {}; ///< title of the entry; empty for the race
    };

    /// Another race begins anew; the same one with new results keeps what was chosen.
    void take(ShownLapRace race);
    const std::optional<ShownLapRace>& race() const { return race_; }

    const List& cursa() const { return cursa_; }
    const List& categoria() const { return categoria_; }
    const std::vector<Lider>& liders() const { return liders_; }

    /// Whose classification the race's list holds; see `raceButtons`.
    int button() const { return button_; }
    void chooseButton(int index);

    bool showsLapped() const { return showsLapped_; }
    void showLapped(bool on);

    /// The next category that has riders.
    void seguentCategoria();
    /// The round of the categories goes on from where it was.
    void chooseCategory(int entry);

private:
    void rank();
    void rankCategory();

    std::optional<ShownLapRace> race_;
    int button_ = 0;
    bool showsLapped_ = false;
    int entry_ = 0; ///< of the category selection, the one that is shown
    int next_ = 0;
    List cursa_;
    List categoria_;
    std::vector<Lider> liders_;
};

}
