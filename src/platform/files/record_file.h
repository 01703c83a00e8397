#pragma once
#include "platform/files/files.h"
#include "platform/files/record.h"

#include <span>

namespace platform {

/// Puts `records` behind the last whole record of the file, which is made if it is missing, and
/// waits until they are on the disk. After a Failure the file holds what it held.
void appendRecords(const QString& path, const QByteArray& records, int length);

/// Writes over the file's bytes from `offset` on. A power cut may undo what is settled later.
enum class Settling { atOnce, later };
void overwrite(const QString& path, qsizetype offset, const QByteArray& bytes, Settling settling);

/// Waits until what is in the file by now is on the disk.
void settleRecords(const QString& path);

/// A file of many records of one length, such as the passes of a lap. Only whole records count:
/// one that a power cut tore off is not read, and the next record takes its place.
template <class Record>
class RecordFile {
public:
    /// `fields` must outlive the object.
    RecordFile(QString path, int length, const std::vector<Field<Record>>& fields)
        : path_(std::move(path))
        , length_(length)
        , fields_(&fields)
    {
    }

    const QString& path() const { return path_; }

    /// A missing file has no records, and stays missing.
    std::vector<Record> read() const { return decoded(readBytes(path_).value_or(QByteArray())); }
    void append(const Record& record) const { append(std::span(&record, 1)); }
    void append(std::span<const Record> records) const { appendRecords(path_, encoded(records), length_); }
    /// Over those from number `first` on, counted from 0; for marks that may come back after a power cut.
    void remark(size_t first, std::span<const Record> records) const
    {
        overwrite(path_, qsizetype(first) * length_, encoded(records), Settling::later);
    }
    /// From here on those marks stay as they are.
    void settle() const { settleRecords(path_); }
    /// The same for what has to last. A power cut may leave only some of them: see changeRecordsTogether.
    void correct(size_t first, std::span<const Record> records) const
    {
        overwrite(path_, qsizetype(first) * length_, encoded(records), Settling::atOnce);
    }
    /// In one step: whatever breaks down, there are the old records or the new ones.
    void rewrite(std::span<const Record> records) const { writeBytes(path_, encoded(records)); }

    std::vector<Record> decoded(const QByteArray& bytes) const
    {
        std::vector<Record> records;
        records.reserve(size_t(bytes.size() / length_));
        for (qsizetype at = 0; at + length_ <= bytes.size(); at += length_)
            records.push_back(readRecord(QByteArray::fromRawData(bytes.constData() + at, length_), *fields_));
        return records;
    }

    /// Zeros stand where no field does.
    QByteArray encoded(std::span<const Record> records) const
    {
        QByteArray bytes(qsizetype(records.size()) * length_, '\0');
        char* at = bytes.data();
        for (Record value : records) {
            for (const auto& field : *fields_) {
                const QByteArray part = std::visit(
                    [&](const auto& member) { return record::bytes(member(value), field.width); }, field.member);
                std::memcpy(at + field.offset, part.constData(), size_t(field.width));
            }
            at += length_;
        }
        return bytes;
    }

private:
    QString path_;
    int length_;
    const std::vector<Field<Record>>* fields_;
};

}
