#pragma once
#include "mtb/screens/results_show.h"
#include "mtb/screens/shown_columns.h"
#include "platform/machine/errands.h"
#include "screens/shown_pictures.h"
#include "screens/ui/frame/public_screen.h"

namespace platform {
class ChoiceBox;
}
namespace screens {
class ScreenList;
class ScreenPicture;
}

namespace mtb {

/// The results of a lap race for the public: the race, its categories page by page with their leaders, logo and photos.
/// The race may be timed on another computer; it is read beside the window twice a second, and when its drive is gone
/// or its files are half written, the last picture stays.
class FormBTTPantalla : public screens::PublicScreen {
public:
    /// Without a race's folder it shows the race that this computer has shown last.
    FormBTTPantalla(const common::Installation& installation, const QString& raceFolder, QWidget* opener,
        const platform::Clock& clock = platform::computerClock());

    void tick() override;

protected:
    void turnPage() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void layOut();
    void fillStrip();
    platform::Command races();
    platform::Command options();

    void connectTo(const QString& raceFolder);
    void look();
    /// Why the race can't be read; empty once it can.
    void tell(const QString& trouble);
    void take(ShownLapRace race);
    void offerCategories();
    void display();

    enum class Arrangement { oneList, twoLists, photo };
    void chooseMode(int mode);
    void arrange(Arrangement arrangement);
    void colour();
    /// One after the other, each for so long.
    void showPhotos(std::chrono::seconds interval);
    void nextPhoto();

    void choosePicture(screens::Imatge picture);
    void print(const ResultsShow::List& list);

    const common::Installation& installation_;
    ResultsShow show_;
    std::vector<RaceButton> raceButtons_;
    std::shared_ptr<RaceReader> reader_;
    QString trouble_; ///< as told

    Arrangement arrangement_ = Arrangement::twoLists;
    bool showsEnd_ = false; ///< of the race's list, in place of its pages
    bool isMaroon_ = false;
    bool isInverted_ = false;
    std::optional<std::chrono::seconds> photoTime_; ///< while photos are shown in turn
    std::chrono::milliseconds photoBegan_{0};
    int indexFoto_ = 0;

    screens::ScreenList* cursa_;
    screens::ScreenList* categoria_;
    screens::ScreenList* liders_;
    screens::ScreenPicture* photo_;
    screens::ScreenPicture* logo_;
    QWidget* beside_ = nullptr; ///< the race's list
    platform::ChoiceBox* categories_;

    std::unique_ptr<platform::Errands> reading_; ///< new for each race, as the drive before may hang
};

/// For a computer that only shows: over the whole monitor, with the race that it has shown last.
void openResultsScreen(const common::Installation& installation, QWidget* opener);

}
