#pragma once
#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>

/// Qt's controls, which here take a text of the tables as it is: many have blanks around them.
namespace platform {

template <class Control>
class Trimming : public Control {
public:
    explicit Trimming(const QString& caption = {}, QWidget* parent = nullptr)
        : Control(caption.trimmed(), parent)
    {
    }
    void setText(const QString& caption) { Control::setText(caption.trimmed()); }
};

using Label = Trimming<QLabel>;
using Button = Trimming<QPushButton>;
using CheckBox = Trimming<QCheckBox>;
using RadioButton = Trimming<QRadioButton>;

template <class Control>
Control* withTip(const QString& tip, Control* control)
{
    control->setToolTip(tip.trimmed());
    return control;
}

}
