#pragma once
#include <QString>

/// What a UCI code is made of, however a sheet writes it.
namespace riders::imports {

/// "ESP" for "España", "ES" or nothing at all.
QString nationOf(const QString& written);
/// "15/03/1990", "1990-03-15", "15/3/90" or "1990" as a UCI code has it: "19900315", "19900000". Empty for anything
/// else.
QString birthDigits(QString date);

}
