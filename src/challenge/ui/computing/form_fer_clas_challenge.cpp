#include "challenge/ui/computing/form_fer_clas_challenge.h"

#include "challenge/texts.h"
#include "common/office/print_folder.h"
#include "common/series/series_record.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/ui/operator/background.h"
#include "results/texts.h"

#include <QGridLayout>
#include <QPlainTextEdit>

namespace challenge {

namespace {

QString pictureOf(common::RaceCategory category)
{
    using C = common::RaceCategory;
    static const std::map<C, QString> pictures = {
        {C::mountainBike, "btt challenge.jpg"},
        {C::kidsCup, "btt challenge.jpg"},
        {C::cicloCross, "ciclocross challenge.jpg"},
        {C::atletisme, "atletisme challenge.jpg"},
        {C::pista, "pista challenge.jpg"},
        {C::triatlo, "triatlon carrera.jpg"},
        {C::duatlo, "duatlon carrera.jpg"},
    };
    return pictures.contains(category) ? pictures.at(category) : "carretera challenge.jpg";
}

}

FormFerClasChallenge::FormFerClasChallenge(
    std::shared_ptr<common::Race> shared, platform::Reply<common::NextJob> closed, QWidget* opener, Request request)
    : JobWindow("FormFerClasChallenge", std::move(shared), std::move(closed), opener)
    , remarks_(platform::named(new QPlainTextEdit, "remarks"))
    , request_(request)
{
    const QString series = common::readSeriesRecord(race().folderAround()).nomChallenge;
    setTitle(series, text::classificacioChallenges.trimmed() + "  ·  " + race().record().titolCursa);
    const QString picture
        = platform::joined(race().installation().folders().imatges, pictureOf(race().kind().category));
    setBandPicture(QPixmap(platform::realPath(picture)));
    remarks_->setReadOnly(true);
    remarks_->setTabChangesFocus(true);
    sheet(body(), caption(), 1)->addWidget(remarks_);

    addButton(platform::Command("provisional", text::provisionalSpecials, [this] {
        if (platform::confirms(
                this, text::activarOpcioClassificacioMetesVolants, text::estilClassificacioMetasVolantesMuntanya))
            compute(Counted::senseArribada);
    }).when([this] { return !computed_; }));
    addButton({"again", text::computeAgain, [this] { compute(); }});
    countLater_ = addButton({"countLater", text::countLaterRaces, [this] { compute(Counted::allClassified); }});
    countLater_->hide();
    continue_ = addButton({"continue", text::continuar,
                              [this] { goOnWith({computed_ ? common::Job::viewStandings : common::Job::none}); }},
        Role::main);
    resize(900, 500);
}

QString FormFerClasChallenge::caption() const
{
    const platform::Text& caption
        = request_ == Request::allAnew ? text::recalcularTotaLaChallenge : text::calculsDeLaUltimaCursa;
    return caption.trimmed();
}

void FormFerClasChallenge::showEvent(QShowEvent* event)
{
    JobWindow::showEvent(event);
    if (!std::exchange(started_, true))
        compute();
}

void FormFerClasChallenge::compute(Counted counted)
{
    remarks_->clear();
    const auto work = [&installation = race().installation(), folder = race().folder(), counted,
                          tellsAgain = request_ == Request::allAnew](platform::Progress& progress) {
        try {
            QStringList remarks;
            const QString last = counted == Counted::allClassified ? lastClassified(installation, folder) : folder;
            // The reports beside the standings are those of their last race.
            if (counted != Counted::senseArribada && !common::PrintFolder(installation).isOf(last)) {
                common::Race race(installation, last);
                remarks = classifyAgain(race);
            }
            auto updated = calculaUltimaCursa(installation, last, platform::watchedBy(progress), counted, tellsAgain);
            if (updated)
                updated->remarks = remarks + updated->remarks;
            return Ending{std::move(updated), {}};
        } catch (const platform::Failure& failure) {
            return Ending{{}, failure.message()};
        }
    };
    platform::inBackground(this, caption(), work, [this](const Ending& ending) { end(ending); });
}

void FormFerClasChallenge::end(const Ending& ending)
{
    // What the computation has stored must not look like another computer's, which would make the standings old.
    race().lookForForeignChanges();
    computed_ = ending.updated.has_value();
    if (computed_ && ending.updated->remarks.isEmpty())
        return goOnWith({common::Job::viewStandings});
    if (computed_)
        remarks_->setPlainText((QStringList(text::computedWithRemarks) + ending.updated->remarks).join("\n\n"));
    say(ending.failure);
    commands().refresh();
    const bool leavesOutLater = computed_ && ending.updated->leavesOutLater;
    countLater_->setVisible(leavesOutLater);
    // Enter alone must not count a race that is still to be ridden.
    (leavesOutLater && !ending.updated->leavesOutUnridden ? countLater_ : continue_)->setFocus();
}

}
