#include "riders/ui/list/mark_chooser.h"

#include "riders/texts.h"

namespace riders {

MarkChooser::MarkChooser()
{
    setObjectName("Combo3");
    setToolTip(text::estableixModeComActuaraDobleclicRatoli);
    setFocusPolicy(Qt::TabFocus);
    setFixedWidth(280);
}

void MarkChooser::offer(const ListSetting& setting)
{
    clear();
    addItem(text::marcarClassificacions.caption());
    const std::vector<ListMark>& marks = listMarks();
    for (uint place = 0; place < marks.size(); ++place)
        if (holds(marks[place].when, setting))
            addItem(captionOf(marks[place], setting), place);
}

void MarkChooser::display(const ListMode& mode)
{
    setCurrentIndex(mode.mark ? findData(uint(mode.mark - listMarks().data())) : 0);
}

ListMode MarkChooser::mode() const
{
    return currentIndex() <= 0 ? ListMode() : ListMode{ListAction::toggleMark, &listMarks()[currentData().toUInt()]};
}

}
