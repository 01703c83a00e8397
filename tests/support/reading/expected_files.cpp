#include "support/reading/expected_files.h"

#include <QDir>
#include <QFile>

#include <gtest/gtest.h>

namespace test {

namespace {

QStringList readUtf8(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return {};
    QStringList lines = QString::fromUtf8(file.readAll()).split(u'\n');
    lines.removeLast();
    return lines;
}

void writeUtf8(const QString& path, const QStringList& lines)
{
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        throw std::runtime_error("not writable: " + path.toStdString());
    for (const QString& line : lines)
        file.write(line.toUtf8() + '\n');
}

void expectLines(const QString& name, const QStringList& expected, const QStringList& found)
{
    for (qsizetype i = 0; i < std::max(expected.size(), found.size()); ++i)
        if (expected.value(i, "(end)") != found.value(i, "(end)")) {
            ADD_FAILURE() << name.toStdString() << ", line " << i + 1
                          << "\n  expected: " << expected.value(i, "(end)").toStdString()
                          << "\n  found:    " << found.value(i, "(end)").toStdString();
            return;
        }
}

}

void expectFiles(const QString& folder, const Files& produced)
{
    const QDir expected(QString(TESTS_FOLDER) + u'/' + folder);
    if (qEnvironmentVariable("EXPECTED") == "write") {
        QDir(expected).removeRecursively();
        QDir().mkpath(expected.path());
        for (const auto& [name, lines] : produced)
            writeUtf8(expected.filePath(name), lines);
    }
    QStringList names;
    for (const auto& [name, lines] : produced) {
        names.append(name);
        expectLines(name, readUtf8(expected.filePath(name)), lines);
    }
    for (const QString& name : expected.entryList(QDir::Files))
        EXPECT_TRUE(names.contains(name)) << name.toStdString() << " was not produced";
}

}
