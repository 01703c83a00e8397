#pragma once
#include <QComboBox>

namespace platform {

/// A list to choose one text from. Any key opens it, and Enter, Tab or a click there chooses, so
/// that looking through the entries sets nothing off. Tab leads on as well.
class ChoiceBox : public QComboBox {
    Q_OBJECT

public:
    explicit ChoiceBox(const QString& name, const QStringList& choices = {});

    void setChoices(const QStringList& choices);
    /// Shows this text, also when it is none of those offered.
    void setText(const QString& text);
    QString text() const;

    /// For lists among boxes that are typed one after the other: what is typed here was meant for one of those.
    void ignoreLetters() { ignoresLetters_ = true; }

    void showPopup() override;
    bool eventFilter(QObject* list, QEvent* event) override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    bool ignoresLetters_ = false;
    bool isClosing_ = false; ///< by an Enter or Esc that has been pressed in the list
};

}
