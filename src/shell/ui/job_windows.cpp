#include "shell/ui/job_windows.h"

#include "riders/ui/form_llistat_master.h"
#include "road/ui/form_entrada.h"
#include "setup/ui/form_dades_inicials.h"

namespace shell {

using common::Job;

const JobWindows& jobWindows()
{
    static const JobWindows all = {
        {Job::raceData, a<setup::FormDadesInicials>},
        {Job::registrations, a<riders::FormLlistatMaster>},
        {Job::finishEntry, a<road::FormEntrada>},
    };
    return all;
}

}
