#include "shell/ui/job_windows.h"

#include "setup/ui/form_dades_inicials.h"

namespace shell {

const JobWindows& jobWindows()
{
    static const JobWindows all = {
        {common::Job::raceData, a<setup::FormDadesInicials>},
    };
    return all;
}

}
