#include "riders/ui/entry/step_commands.h"

#include "riders/texts.h"

#include <algorithm>

namespace riders {

using platform::Command;

std::vector<Command> stepCommands(
    const std::function<int()>& shown, const std::function<int()>& count, const std::function<void(int row)>& show)
{
    const auto step
        = [&](const char* name, const char* face, const platform::Text& tip, const char* picture, int rows) {
              const auto go = [=] { show(std::clamp(shown() + rows, 0, count() - 1)); };
              return Command(name, face, go).when([=] { return count() > 0; }).withTip(tip).withPicture(picture);
          };
    constexpr int all = 1'000'000; // more than any list has
    return {step("botoPrimerRegistre", "l<<", text::anarAlPrimerRegistre, "first", -all),
        step("botoRegistreAtras", "<", text::anarAlRegistreAnterior, "previous", -1),
        step("botoRegistreAbant", ">", text::anarAlSeguentRegistre, "next", 1),
        step("botoUltimRegistre", ">>l", text::anarAUltimRegistre, "last", all)};
}

}
