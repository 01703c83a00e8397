#include "results/ui/diploma/diploma_window.h"

#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/choice_box.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/office.h"

#include <QPainter>
#include <QRadioButton>

namespace results {

class DiplomaWindow : public test::Office {
protected:
    void open()
    {
        window_ = std::make_unique<Diploma>(*race_, DiplomaTexts{"Núria Güell", 1, "CC Vila", "", "01:00:00"}, nullptr);
        test::show(*window_);
    }

    test::Clerk clerk_;
    test::Desktop desktop_;
    std::unique_ptr<common::Race> race_;
    std::unique_ptr<Diploma> window_;
};

TEST_F(DiplomaWindow, PrintsAndRemembers)
{
    race_ = race(1);
    open();
    EXPECT_FALSE(test::find(*window_, "Check2")->isVisible()) << "there is no picture yet";
    test::click(*window_, "Check1(2)");
    EXPECT_EQ(test::control<QRadioButton>(*window_, "Label1(1)").text(), "Club");
    const QString data = installation().folders().dades;
    platform::writeBytes(
        platform::joined(data, "diploma nou.jpg"), *platform::readBytes(platform::joined(data, "diploma.jpg")));
    test::click(*window_, "Option2(0)");
    test::choose(*window_, "File1", "diploma nou.jpg");
    test::click(*window_, "Option2(1)");
    test::click(*window_, "Option2(0)");
    test::choose(*window_, "File1", "diploma.jpg");
    test::type(*window_, "Text1(2)", "-");
    test::click(*window_, "botoImprimir");
    EXPECT_TRUE(desktop_.opened.isEmpty()) << "a position that is no number";
    EXPECT_FALSE(window_->said().isEmpty());
    clerk_.answers(text::leaveUnstored, platform::Answer::no);
    EXPECT_FALSE(window_->close());

    test::type(*window_, "Text1(2)", "60,5");
    test::click(*window_, "botoImprimir");
    ASSERT_EQ(desktop_.opened.size(), 1);
    EXPECT_TRUE(desktop_.opened[0].endsWith("Diploma - Núria Güell.pdf"));
    EXPECT_FALSE(window_->isVisible());
    const DiplomaLayout stored = DiplomaLayout::read(race_->folder(), installation().folders());
    EXPECT_EQ(stored.fields[2].x, "60,5");
    EXPECT_FALSE(stored.withSponsor);

    // The picture has gone since.
    platform::removeFile(stored.picture);
    open();
    clerk_.reads("diploma.jpg");
    test::click(*window_, "botoImprimir");
    EXPECT_EQ(desktop_.opened.size(), 2);

    race_ = race(1, "Una altra");
    open();
    test::click(*window_, "botoImprimir");
    ASSERT_EQ(desktop_.opened.size(), 3);
    EXPECT_NE(desktop_.opened[2], desktop_.opened[0]) << "his diploma of the race before is still there";
}

TEST(DiplomaPainter, ShowsTheWholeOfAPictureThatIsLargerThanThePaper)
{
    // Its resolution was never stored, so that it counts as that of a screen.
    QImage picture(1754, 1240, QImage::Format_RGB32);
    picture.fill(Qt::red);
    picture.setDotsPerMeterX(3780);
    picture.setDotsPerMeterY(3780);
    QPainter(&picture).fillRect(picture.rect().adjusted(60, 60, -60, -60), Qt::white);

    QImage sheet(2970, 2100, QImage::Format_RGB32);
    sheet.fill(Qt::white);
    sheet.setDotsPerMeterX(10000);
    sheet.setDotsPerMeterY(10000);
    QPainter painter(&sheet);
    paintDiploma(painter, {}, {}, picture, DiplomaParts::pictureAlone);
    for (const QPoint edge : {QPoint(40, 1050), QPoint(2930, 1050), QPoint(1480, 40), QPoint(1480, 2060)})
        EXPECT_EQ(sheet.pixelColor(edge), QColor(Qt::red)) << edge.x() << ' ' << edge.y();
    EXPECT_EQ(sheet.pixelColor(1480, 1050), QColor(Qt::white));
}

}
