#include "platform/ui/windows/band.h"

#include "platform/ui/controls/cut_label.h"
#include "platform/ui/windows/window.h"

#include <QBoxLayout>
#include <QLabel>

namespace platform {

Band::Band()
    : row_(new QHBoxLayout(this))
    , picture_(named(new QLabel, "bandPicture"))
    , title_(as("title", named(new CutLabel, "bandTitle")))
    , detail_(as("detail", named(new CutLabel, "bandDetail")))
    , note_(as("detail", named(new QLabel, "bandNote")))
{
    setObjectName("band");
    auto* words = new QVBoxLayout;
    words->setSpacing(2);
    words->addWidget(title_);
    words->addWidget(detail_);
    row_->setContentsMargins(16, 8, 16, 8);
    row_->setSpacing(12);
    row_->addWidget(picture_);
    row_->addLayout(words, 1);
    row_->addWidget(note_);
    picture_->hide();
    detail_->hide();
}

void Band::setTitle(const QString& title, const QString& detail)
{
    title_->setText(title.trimmed());
    detail_->setText(detail.trimmed());
    detail_->setVisible(!detail.isEmpty());
}

QString Band::title() const
{
    return title_->text();
}

void Band::setPicture(const QPixmap& picture)
{
    picture_->setPixmap(picture);
    picture_->setVisible(!picture.isNull());
}

void Band::setNote(const QString& note)
{
    note_->setText(note.trimmed());
}

void Band::add(QWidget* control)
{
    row_->addWidget(control, 0, Qt::AlignVCenter);
    // A long title must not push these off the screen.
    for (QLabel* words : {title_, detail_})
        words->setMinimumWidth(200);
}

}
