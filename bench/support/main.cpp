#include "common/office/installation.h"
#include "platform/text/text.h"
#include "platform/ui/windows/application.h"
#include "support/drives.h"

#include <benchmark/benchmark.h>

/// For every measurement that brings no main() of its own: drives on the disk, as officials have them, and the look of
/// the programs without a screen.
int main(int argc, char** argv)
{
    const test::Drives drives(test::Drives::Medium::disk);
    qputenv("QT_QPA_PLATFORM", "offscreen");
    platform::Application application(argc, argv);
    application.dress(common::tascor.tint);
    platform::setLanguage(platform::Language::catalan);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
