#pragma once
#include "common/office/installation.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "shell/club_list.h"

namespace shell {

/// Looks after the lists of clubs and sponsors: each change is stored at once.
class ClubLists : public platform::Window {
public:
    ClubLists(const common::Installation& installation, QWidget* opener);

private:
    void buildFiles();
    void buildClubs();
    void showFiles();
    void showFile(const QString& name);
    void showClubs();
    void showClub(int row);
    void change(int part);
    void removeClubs();
    void removeList();
    void store(std::vector<ListedClub> clubs);

    const QString folder_;
    QString file_; ///< the list on show; empty before one is chosen
    platform::Rows<QString> files_;
    platform::Rows<ListedClub> clubs_;
    platform::Grid* fileGrid_;
    platform::Grid* clubGrid_;
    platform::EntryBox* club_;
    platform::EntryBox* publicitat_;
    platform::Label* count_;
};

/// Lets the operator choose one of the lists, and hands back the clubs in it.
void pickClubList(
    const common::Installation& installation, QWidget* opener, platform::Reply<std::vector<ListedClub>> picked);

}
