#pragma once
#include "challenge/update/series_update.h"
#include "common/ui/job_window.h"

class QPlainTextEdit;

namespace challenge {

/// Computes the standings after its race and leads on to them. It stays only while there is something to read: why
/// the former standings are still in force, or who had to be left out of the new ones. A race without its finish is
/// refused; its passes can then be added provisionally. After an earlier race Enter counts the later ones too.
class FormFerClasChallenge : public common::JobWindow {
public:
    /// The work is the same, but whoever asks for all anew is also told again what he has heard of earlier races.
    enum class Request { addRace, allAnew };
    FormFerClasChallenge(
        std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener, Request request);

protected:
    void refresh(common::Changes) override { }
    void showEvent(QShowEvent* event) override;

private:
    struct Ending {
        std::optional<Updated> updated;
        QString failure;
    };
    QString caption() const;
    void compute(Counted counted = Counted::upToTheRace);
    void end(const Ending& ending);

    QPlainTextEdit* remarks_;
    QPushButton* continue_ = nullptr;
    QPushButton* countLater_ = nullptr;
    Request request_;
    bool started_ = false;
    bool computed_ = false;
};

}
