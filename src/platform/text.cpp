#include "platform/text.h"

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
}

}
