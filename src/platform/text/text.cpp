#include "platform/text/text.h"

#include "platform/text/captions.h"

#include <QLocale>

namespace platform {

namespace {
Language current = Language::catalan;
}

Language language()
{
    return current;
}

void setLanguage(Language language)
{
    current = language;
    QLocale::setDefault({language == Language::spanish ? QLocale::Spanish : QLocale::Catalan, QLocale::Spain});
}

QString Text::caption() const
{
    return platform::caption(*this);
}

}
