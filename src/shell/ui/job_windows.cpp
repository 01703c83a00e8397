#include "shell/ui/job_windows.h"

#include "riders/ui/form_llistat_master.h"
#include "road/ui/form_classificacions.h"
#include "road/ui/form_entrada.h"
#include "setup/ui/form_dades_inicials.h"

namespace shell {

using common::Job;

namespace {

template <road::FormClassificacions::Opens opens>
common::JobWindow* results(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener)
{
    return new road::FormClassificacions(std::move(race), std::move(closed), opener, opens);
}

}

const JobWindows& jobWindows()
{
    static const JobWindows all = {
        {Job::raceData, a<setup::FormDadesInicials>},
        {Job::registrations, a<riders::FormLlistatMaster>},
        {Job::finishEntry, a<road::FormEntrada>},
        {Job::classifications, results<road::FormClassificacions::Opens::classifying>},
        {Job::viewClassifications, results<road::FormClassificacions::Opens::asStored>},
    };
    return all;
}

}
