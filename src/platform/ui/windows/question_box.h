#pragma once
#include "platform/ui/operator/operator.h"

/// The dialog behind `ask`, `askForText` and `tell`: the band, the words, the answers.
namespace platform {

struct BoxReply {
    Answer answer;
    QString typed;
};

/// Waits for the answer. With `proposed` there is a box to type in, which takes `longest` letters. Esc gives the last
/// answer, and so does an opener that closes meanwhile.
BoxReply showQuestionBox(QWidget* opener, const Question& question, const std::optional<QString>& proposed = {},
    std::optional<int> longest = {});

}
