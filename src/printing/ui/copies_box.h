#pragma once
#include <QComboBox>

#include <optional>

namespace printing {

/// How often something is printed: chosen, or typed.
class CopiesBox : public QComboBox {
public:
    static constexpr int most = 99;

    CopiesBox();

    /// Nothing for a text that is no such number.
    std::optional<int> copies() const;
    void setCopies(int copies) { setEditText(QString::number(copies)); }
};

}
