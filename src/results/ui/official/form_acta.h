#pragma once
#include "common/ui/job_window.h"
#include "platform/files/draft.h"
#include "printing/official/acta.h"
#include "riders/rider_table.h"

class QPlainTextEdit;

namespace platform {
class EntryBox;
}

namespace results {

/// What the official report tells beside the classifications: commissaires and incidents. It is typed here, kept with
/// the race or its series, and stands at the end of the report that the classification prints.
class FormActa : public common::JobWindow {
public:
    enum class Of { race, series };
    FormActa(
        std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener, Of of = Of::race);

protected:
    void refresh(common::Changes) override { }
    bool mayClose() override;

private:
    struct Row {
        platform::EntryBox* name;
        platform::EntryBox* identityNumber;
    };
    void layOut();
    void display(const printing::Acta& acta);
    void addRow(class QGridLayout* into, int official);
    void search(int official);
    const riders::RiderTable& masters();
    printing::Acta typed() const;
    QString takeOthers(const printing::Acta& now);
    void finish();

    const Of of_;
    const QString folder_;
    platform::Draft draft_;
    printing::Acta read_; ///< as it lies in the folder
    printing::Acta stored_; ///< the same as the boxes show it
    std::vector<Row> rows_;
    QPlainTextEdit* incidents_;
    std::optional<riders::RiderTable> masters_;
};

}
