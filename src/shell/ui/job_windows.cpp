#include "shell/ui/job_windows.h"

#include "road/ui/form_entrada.h"
#include "setup/ui/form_dades_inicials.h"

namespace shell {

using common::Job;

const JobWindows& jobWindows()
{
    static const JobWindows all = {
        {Job::raceData, a<setup::FormDadesInicials>},
        {Job::finishEntry, a<road::FormEntrada>},
    };
    return all;
}

}
