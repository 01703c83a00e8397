#include "setup/scales/special_scales.h"

#include "setup/scales/scale_task.h"
#include "support/office.h"

namespace setup {

class SpecialScales : public test::Office {
protected:
    void TearDown() override { platform::setLanguage(platform::Language::catalan); }
};

TEST_F(SpecialScales, AreInstalledUnderTheirNamesInBothLanguages)
{
    for (const auto language : {platform::Language::catalan, platform::Language::spanish}) {
        platform::setLanguage(language);
        for (const SpecialScale& scale : specialScales())
            EXPECT_FALSE(usualScale(installation(), scale).points.empty()) << scale.nom.trimmed().toStdString();
        EXPECT_FALSE(usualTrackScaleTask(installation()).llegeix().scale.places.empty());
    }
}

}
