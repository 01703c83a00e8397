#include "platform/text/text.h"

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
    QString caption = trimmed();
    if (caption.endsWith(u':'))
        caption.chop(1);
    return caption.trimmed();
}

}
