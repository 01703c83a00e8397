#pragma once
#include "mtb/screens/shown_lists.h"
#include "screens/table.h"

namespace mtb {

/// What a list of the results screen has room for.
enum class Layout {
    cursa = 1, ///< the race, beside the categories
    cursaSola = 2, ///< the race alone, over the whole width
    cursaAmbFoto = 4, ///< the race, beside a photo
    categoria = 8,
    categoriaGran = 16, ///< a category, beside a race with the columns of `cursaSola`
};

/// The leader stands out. A race by points has those in place of its times.
screens::ScreenTable columnes(const ShownLapRace& race, Layout layout, const std::vector<Rider>& riders);
screens::ScreenTable columnesLiders(const std::vector<Lider>& leaders);

}
