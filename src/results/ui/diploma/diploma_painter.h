#pragma once
#include "results/diploma/diploma.h"

#include <QImage>

class QPainter;

namespace results {

enum class DiplomaParts { all, pictureAlone };

/// Paints the sheet on a device of any resolution, from the corner of the paper.
void paintDiploma(QPainter& painter, const DiplomaLayout& layout, const DiplomaTexts& texts, const QImage& picture,
    DiplomaParts parts);

QFont fontOf(const DiplomaField& field, double size);
QColor colourOf(const DiplomaField& field);

}
