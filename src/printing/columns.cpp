#include "printing/columns.h"

namespace printing {

ReportLine::ReportLine()
{
    constexpr int usualLength = 150;
    text_.reserve(usualLength);
}

void ReportLine::fillUpTo(int end)
{
    if (text_.size() < end)
        text_.resize(end, u' ');
}

/// Where the column begins: behind a line that has grown there is still one blank.
int ReportLine::begin(int blanks)
{
    end_ += blanks;
    if (blanks > 0 && text_.size() >= end_ && !text_.endsWith(u' '))
        text_ += u' ';
    return std::max(end_, int(text_.size()));
}

QString ReportLine::text() const
{
    qsizetype size = text_.size();
    while (size > 0 && text_[size - 1] == u' ')
        --size;
    return text_.left(size);
}

void ReportLine::addWords(int blanks, int width, const QString& text)
{
    fillUpTo(begin(blanks));
    text_ += width > 0 ? QStringView(text).left(width) : QStringView(text);
    end_ += width;
    fillUpTo(end_);
}

void ReportLine::addFigures(int blanks, int width, const QString& text)
{
    const int start = begin(blanks);
    end_ += width;
    int at = end_ - int(text.size());
    if (at < start) {
        while (text_.size() > std::max(at, 0) && text_.endsWith("  "))
            text_.chop(1);
        if (blanks > 0 && at <= text_.size() && !text_.endsWith(u' '))
            at = int(text_.size()) + 1;
    }
    fillUpTo(at);
    text_ += text;
}

}
