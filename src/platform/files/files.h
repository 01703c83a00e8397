#pragma once
#include <QByteArray>
#include <QString>
#include <QStringList>
#include <optional>

/// Stored files are Windows-1252 with CR LF. Each is replaced in one step: whoever reads,
/// and whatever breaks down, there is the old file or the new one. Reading a file that is
/// missing gives nothing; one that is there and cannot be read throws a Failure.
namespace platform {

std::optional<QByteArray> readBytes(const QString& path);
void writeBytes(const QString& path, const QByteArray& bytes);
/// The same as long as the file holds `known`, a missing one nothing. False when another computer has changed it: then
/// it stays as it is.
bool replaceBytes(const QString& path, const QByteArray& known, const QByteArray& bytes);
/// For what can be made again, such as pictures: as whole, but a power cut may still take it.
void writeRenewable(const QString& path, const QByteArray& bytes);

/// Whole lines, commas and quotes included.
std::optional<QStringList> readLines(const QString& path);
/// None for a missing file.
QStringList linesIn(const QString& path);
void writeLines(const QString& path, const QStringList& lines);
/// Whether a file of lines is there, but empty or ending in the middle of a line.
bool isCutShort(const QString& path);
/// The lines as files hold them.
QByteArray bytesOf(const QStringList& lines);
QStringList linesOf(const QByteArray& bytes);

/// Items end at a comma or at the end of the line; one in double quotes may hold both, and
/// a quote written twice.
/// Blanks around an item without quotes do not count.
std::optional<QStringList> readItems(const QString& path);
/// For files of settings, whose items may run on over the lines; `csvFields` reads rows.
QStringList itemsOf(const QString& text);
/// An item a line, in quotes where it needs them.
void writeItems(const QString& path, const QStringList& items);
/// The item as a reader of items needs it.
QString quotedItem(const QString& item);

/// Items by their place, with a default for those that a short file lacks.
class Items {
public:
    Items() = default;
    explicit Items(QStringList items)
        : items_(std::move(items))
    {
    }
    QString text(int place, const QString& otherwise = {}) const { return items_.value(place, otherwise); }
    int number(int place, int otherwise = 0) const;
    qsizetype count() const { return items_.size(); }

private:
    QStringList items_;
};

}
