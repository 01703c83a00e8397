#pragma once
#include "common/race/registre_cursa.h"
#include "platform/text/text.h"
#include "setup/categories/category_selection.h"

/// Who has a place in the race, but in none of its lists of categories.
namespace results {

/// "Sense lloc a la seva categoria: ELITE (3), SUB23 (12)", and how they get one; `categories` has that of each of
/// these riders. Empty for none, and where `lists`, those of the race, leave them out on purpose.
QString remarkOnUnlisted(const QStringList& categories, const setup::CategorySelection& lists,
    const common::RegistreCursa& race, const QString& seriesFolder, platform::Language language = platform::language());

}
