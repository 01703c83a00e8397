#include "setup/ui/categories/pick_categories.h"

#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/tick_window.h"
#include "setup/categories/offered_categories.h"
#include "setup/texts.h"

#include <QCheckBox>
#include <QPushButton>
#include <QVBoxLayout>

namespace setup {

namespace {

using common::CategorySet;
using platform::named;
using racedata::Category;
using Ticks = platform::TickGrid::Ticks;

class FormTriaCategories : public platform::TickWindow {
public:
    FormTriaCategories(QWidget* opener, Ticks ticks, const platform::Database& database, const CategorySet& chosen,
        const QString& raceCategory = {})
        : platform::TickWindow("FormTriaCategories", opener,
            new platform::TickGrid("ComboCategories", ticks,
                {{text::categories, 10, Qt::AlignLeft}, {{}, 0, Qt::AlignLeft},
                    {text::birthYears, 12, Qt::AlignRight}}))
        , offered_(offeredCategories(database, chosen, raceCategory))
        , preRegistered_(named(new platform::CheckBox(text::solsCorredorsPreInscrits), "Check1"))
    {
        setTitle(ticks == Ticks::one ? text::formulariCanviDeCategories : text::formulariSeleccioCategories,
            offered_.raceCategory);
        auto* others = named(new platform::Button(text::totes), "BotoTotesCategories");
        others->setVisible(offered_.open.size() < offered_.all.size());
        platform::on(others, &QPushButton::clicked, this, [this, others] {
            offer(offered_.all, picked());
            list().setFocus();
            others->hide();
        });
        addAboveList(others);
        preRegistered_->hide();
        body()->addWidget(preRegistered_);
        offer(offered_.open, chosen);
    }

    std::vector<Category> pickedCategories() const
    {
        std::vector<Category> result;
        for (const int row : list().ticked())
            result.push_back(shown_[size_t(row)]);
        return result;
    }

    CategorySet picked() const
    {
        QStringList codes;
        for (const Category& category : pickedCategories())
            codes.append(category.categoria);
        return CategorySet(codes);
    }

    void offerPreRegistered() { preRegistered_->show(); }
    bool onlyPreRegistered() const { return preRegistered_->isChecked(); }

private:
    void offer(const std::vector<Category>& categories, const CategorySet& ticked)
    {
        shown_ = categories;
        std::vector<platform::TickGrid::Line> lines;
        for (const Category& category : categories)
            lines.push_back({{category.categoria, category.titulo, birthYears(category, offered_.season)},
                ticked.contains(category.categoria)});
        list().show(std::move(lines));
    }

    OfferedCategories offered_;
    std::vector<Category> shown_;
    QCheckBox* preRegistered_;
};

FormTriaCategories* openForGroup(QWidget* opener, const platform::Database& database, const CategorySet& chosen,
    const QString& raceCategory = {}, const QString& about = {})
{
    auto* window = new FormTriaCategories(opener, Ticks::several, database, chosen, raceCategory);
    window->ask(text::seleccionaUnGrupDeCategories, about);
    platform::Window::open(window);
    return window;
}

}

void pickCategories(QWidget* opener, const platform::Database& database, const CategorySet& chosen,
    platform::Reply<CategorySet> picked, const QString& raceCategory, const QString& about)
{
    auto* window = openForGroup(opener, database, chosen, raceCategory, about);
    window->accepted = [window, picked] { picked(window->picked()); };
}

void pickCategoriesOrNone(
    QWidget* opener, const platform::Database& database, const CategorySet& chosen, platform::Reply<CategorySet> picked)
{
    auto* window = openForGroup(opener, database, chosen);
    if (!chosen.isEmpty())
        window->allowNone();
    window->accepted = [window, picked] { picked(window->picked()); };
}

void pickCategoryFilter(QWidget* opener, const platform::Database& database, platform::Reply<CategoryFilter> picked)
{
    auto* window = openForGroup(opener, database, {});
    window->offerPreRegistered();
    window->accepted = [window, picked] { picked({window->picked(), window->onlyPreRegistered()}); };
}

void pickCategory(QWidget* opener, const platform::Database& database, const CategoryQuestion& question,
    platform::Reply<Category> picked)
{
    const CategorySet current = question.current.isEmpty() ? CategorySet() : CategorySet({question.current});
    auto* window = new FormTriaCategories(opener, Ticks::one, database, current);
    window->ask(question.asked, question.about);
    platform::Window::open(window);
    window->accepted = [window, picked] { picked(window->pickedCategories().front()); };
}

}
