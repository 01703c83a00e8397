#include "riders/ui/entry/step_commands.h"

#include "riders/texts.h"

#include <algorithm>

namespace riders {

using platform::Command;

const StepButtons usualSteps = {{
    {"botoPrimerRegistre", text::anarAlPrimerRegistre},
    {"botoRegistreAtras", text::anarAlRegistreAnterior},
    {"botoRegistreAbant", text::anarAlSeguentRegistre},
    {"botoUltimRegistre", text::anarAUltimRegistre},
}};

std::vector<Command> stepCommands(const std::function<int()>& shown, const std::function<int()>& count,
    const std::function<void(int row)>& show, const StepButtons& buttons)
{
    const auto step = [&](const StepButton& button, const char* face, const char* picture, int rows) {
        const auto go = [=] { show(std::clamp(shown() + rows, 0, count() - 1)); };
        return Command(button.name, face, go)
            .when([=] { return count() > 0; })
            .withTip(button.tip)
            .withPicture(picture);
    };
    constexpr int all = 1'000'000; // more than any list has
    return {step(buttons[0], "l<<", "first", -all), step(buttons[1], "<", "previous", -1),
        step(buttons[2], ">", "next", 1), step(buttons[3], ">>l", "last", all)};
}

}
