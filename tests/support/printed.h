#pragma once
#include <QString>

#include <ostream>

/// A failed comparison shows texts as they read, not as bytes.
inline void PrintTo(const QString& text, std::ostream* out)
{
    *out << '"' << text.toStdString() << '"';
}
