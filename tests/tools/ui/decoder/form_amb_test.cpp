#include "tools/ui/decoder/form_amb.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/devices/cable.h"
#include "support/devices/decoder.h"
#include "support/office.h"
#include "support/set_clock.h"
#include "tools/texts.h"
#include "tools/ui/decoder/form_ms2.h"

#include <QListWidget>
#include <QTcpServer>
#include <QTcpSocket>

namespace tools {

using namespace test;

class DecoderCapture : public Office {
protected:
    void open()
    {
        ASSERT_TRUE(decoder_.listen(QHostAddress::LocalHost));
        window_.emplace(installation().folders(), capture::DecoderAddress{"127.0.0.1", decoder_.serverPort()}, clock_,
            [this](QTime hour) { setHour_(hour); });
        show(*window_);
        accept();
    }
    void accept()
    {
        waitUntil([this] { return decoder_.hasPendingConnections() && isConnected(*window_); });
        line_ = decoder_.nextPendingConnection();
    }
    static bool isConnected(QWidget& window) { return find(window, "linkLamp")->property("on").toBool(); }
    QListWidget& list() { return control<QListWidget>(*window_, "passings"); }
    /// Gives the line that it makes.
    QString pass(const QByteArray& record)
    {
        const int before = list().count();
        line_->write(record);
        waitUntil([&] { return list().count() > before; });
        return list().count() > before ? list().item(before)->text() : QString();
    }
    QString file(const QString& name) const { return "C:\\Brunvel\\xipsAMB\\" + name; }
    std::vector<QString> stored(size_t count) const
    {
        const platform::Database reads(file("lecturasTRANS.mdb"));
        waitUntil([&] { return reads.number("SELECT count(*) FROM lecturas") >= int(count); });
        return reads.read("SELECT trans || ' ' || tiempo FROM lecturas ORDER BY id", {},
            [](const platform::Row& row) { return row.text(0); });
    }

    Clerk clerk_;
    SetClock clock_{QTime(12, 30)};
    platform::HourSetter setHour_;
    QTcpServer decoder_;
    QTcpSocket* line_ = nullptr;
    std::optional<FormAMB> window_;
};

TEST_F(DecoderCapture, ListsAndStoresPassingsWithTheirBibsAndTheCorrection)
{
    const auto chosen = race(3);
    chosen->store(common::Change::riders,
        [](platform::Transaction& all) { all.run("UPDATE master SET nTransponder='ab-1%' WHERE dorsal >= 2"); });
    platform::writeLines(file("DadesCursa.txt"), {"C:\\morning", "Valls, Alcover   "});
    open();
    EXPECT_EQ(window_->windowTitle().section(" - ", 0, 0), "Valls, Alcover");
    const quint64 ten = decoderClock({10, 0, 0, 500});

    EXPECT_EQ(pass(passingRecord("AB-1%", ten)), "   1-          AB-1%  10:00:00:500");
    EXPECT_EQ(pass(decoderRecord(clockField(ten))), "   2-        -ERROR-  10:00:00:500");
    EXPECT_EQ(pass(decoderRecord(decoderField(10, "NO-CLOCK-1"))), "   3-       -CLOCK-1  12:30:00:000");
    for (const char* const answer : {"1,657", "soon", ""}) {
        clerk_.enters(text::posarTempsDiscrepanciaProgramaOrbits, answer);
        click(*window_, "correction");
    }
    EXPECT_EQ(pass(passingRecord("X", ten)).right(12), "09:59:58:843");
    EXPECT_EQ(platform::readBytes(file("microsegons.txt")), " 1657000 \r\n");
    EXPECT_EQ(stored(4),
        (std::vector<QString>{
            "AB-1% 10:00:00:500", "-ERROR- 10:00:00:500", "NO-CLOCK-1 12:30:00:000", "X 09:59:58:843"}));

    platform::writeLines(file("DadesCursa.txt"), {chosen->folder(), "The afternoon's race"});
    click(*window_, "showBibs");
    // They are read in the background.
    for (int tries = 0; pass(passingRecord("AB-1%", ten)).mid(6, 4) != "   2";)
        ASSERT_LT(++tries, 500);
    EXPECT_EQ(pass(passingRecord("AB-12", ten)).mid(6, 4), "    ");
}

TEST_F(DecoderCapture, ADroppedLinkAndALockedDatabaseLoseNothing)
{
    open();
    const auto isSeenInTheRace = [] { return platform::Presence("C:\\Brunvel\\xipsAMB").isShared(); };
    EXPECT_TRUE(isSeenInTheRace());
    std::vector<QString> expected;
    const auto send = [&](int count) {
        for (int i = 0; i < count; ++i) {
            const QTime hour = QTime(10, 0).addMSecs(5 * int(expected.size()));
            line_->write(passingRecord(QByteArray::number(i), decoderClock(hour)));
            expected.push_back(QString::number(i) + hour.toString(" HH:mm:ss:zzz"));
        }
    };
    {
        platform::Database other(file("lecturasTRANS.mdb"));
        const platform::Transaction lock(other);
        send(200);
        line_->write(passingRecord("HALF", 1).left(20));
        line_->disconnectFromHost();
        waitUntil([this] { return !isConnected(*window_); });
        EXPECT_FALSE(isSeenInTheRace());
        accept();
        send(200);
        const QLabel& waiting = control<QLabel>(*window_, "waiting");
        waitUntil([&] { return waiting.isVisible() && waiting.text().contains("400"); });
    }
    EXPECT_EQ(stored(400), expected);
    waitUntil([this] { return !find(*window_, "waiting")->isVisible(); });
}

TEST_F(DecoderCapture, DoesNotCloseOverPassingsThatWait)
{
    platform::move(file("lecturasTRANS.mdb"), file("away.mdb"));
    open();
    pass(passingRecord("A", decoderClock({10, 0})));
    clerk_.answers(text::passingsWouldBeLost, platform::Answer::cancel);
    EXPECT_FALSE(window_->close());

    platform::move(file("away.mdb"), file("lecturasTRANS.mdb"));
    EXPECT_TRUE(window_->close());
    window_.reset();
    EXPECT_EQ(stored(1).size(), 1u);
}

TEST_F(DecoderCapture, ThePassingThatSetsTheClockOnlyTakesANumber)
{
    open();
    QTime set;
    setHour_ = [&](QTime hour) { set = hour; };
    const QByteArray two
        = passingRecord("SETS", decoderClock({10, 0, 7, 900})) + passingRecord("B", decoderClock({11, 0}));
    click(*window_, "synchronise");
    EXPECT_EQ(pass(two).left(4), "   2");
    EXPECT_EQ(set, QTime(10, 0, 7));

    setHour_ = [](QTime) { throw platform::Failure("refused"); };
    click(*window_, "synchronise");
    EXPECT_EQ(pass(two).left(4), "   4");
    EXPECT_EQ(window_->said(), "refused");
    EXPECT_EQ(stored(2), std::vector<QString>(2, "B 11:00:00:000"));
}

TEST_F(DecoderCapture, OnASerialPortItGoesOnWhenTheCableIsBack)
{
    platform::writeLines(file("direccion_IP.txt"), {"10.0.0.7", "5403", " 5 "});
    std::optional<Cable> cable(5);
    FormMS2 first(installation().folders(), {"COM1", "COM5"});
    show(first);
    EXPECT_FALSE(find(first, "serialPort")->isEnabled());
    click(first, "Option1(1)");
    press(Qt::Key_Return);
    const std::unique_ptr<QWidget> window(&opened("FormAMB"));
    EXPECT_EQ(platform::readBytes(file("direccion_IP.txt")), "10.0.0.7\r\n5403\r\n 5 \r\n");

    for (size_t count = 1; count <= 2; ++count) {
        waitUntil([&] { return isConnected(*window); });
        cable->send(passingRecord("S", decoderClock({10, 0})));
        EXPECT_EQ(stored(count).size(), count);
        cable.reset();
        waitUntil([&] { return !isConnected(*window); });
        cable.emplace(5);
    }
}

}
