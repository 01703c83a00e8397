#pragma once
#include "capture/texts.h"
#include "common/values/names.h"
#include "platform/ui/grids/grid.h"
#include "riders/texts.h"

/// The columns that say who a rider is, in every list of a meeting.
namespace track::columns {

template <class Rider>
platform::Column<Rider> number(
    const QString& title, int width, int Rider::*member, platform::Emphasis emphasis = platform::Emphasis::plain)
{
    return {title, width, Qt::AlignRight, [member](const Rider& r) { return QString::number(r.*member); }, emphasis};
}

template <class Rider>
platform::Column<Rider> side(const QString& title, int width, QString Rider::*member)
{
    return {title, width, Qt::AlignLeft, [member](const Rider& r) { return r.*member; }, platform::Emphasis::small};
}

template <class Rider>
platform::Column<Rider> bib()
{
    return number(text::dorsal, 4, &Rider::dorsal);
}

template <class Rider>
platform::Column<Rider> name()
{
    return {text::cognomsNom, -23, Qt::AlignLeft, common::fullName<Rider>};
}

template <class Rider>
platform::Column<Rider> category()
{
    return side(text::categoria, 7, &Rider::categoria);
}

template <class Rider>
platform::Column<Rider> sponsor()
{
    return side(text::publicitat, -8, &Rider::publicitat);
}

template <class Rider>
platform::Column<Rider> cup()
{
    return side("Cop", 2, &Rider::copa);
}

/// Of the narrow list of those who are waited for.
template <class Rider>
std::vector<platform::Column<Rider>> waiting()
{
    return {
        number(text::dorsal, 4, &Rider::dorsal), {text::cognomsNom, 0, Qt::AlignLeft, [](const Rider& r) -> QString {
                                                      if constexpr (requires { r.noms; })
                                                          if (!r.noms.isEmpty()) // a Madison pair
                                                              return r.noms;
                                                      return common::shownName(r);
                                                  }}};
}

}
