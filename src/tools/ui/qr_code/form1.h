#pragma once
#include "common/office/installation.h"
#include "platform/machine/worker.h"
#include "platform/ui/windows/window.h"

#include <atomic>

class QLineEdit;
class QPlainTextEdit;

namespace tools::qubrix {

/// Shows a typed text as a QR code.
class Form1 : public platform::Window {
public:
    explicit Form1(const common::Folders& folders);
    ~Form1() override { cancelled_ = true; }

private:
    void keepTextShort();
    void encode();

    QString programFolder_;
    QPlainTextEdit* content_;
    QLineEdit* service_;
    QLabel* picture_;
    bool isAsking_ = false;
    std::atomic<bool> cancelled_ = false;
    platform::Worker worker_;
};

}
