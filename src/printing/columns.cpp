#include "printing/columns.h"

namespace printing {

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
    text_ = text_.leftJustified(begin(blanks)) + (width > 0 ? text.left(width) : text);
    end_ += width;
    text_ = text_.leftJustified(end_);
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
    text_ = text_.leftJustified(at) + text;
}

}
