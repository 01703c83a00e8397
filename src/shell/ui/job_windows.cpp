#include "shell/ui/job_windows.h"

namespace shell {

const JobWindows& jobWindows()
{
    static const JobWindows all = {
        // {Job::finishEntry, a<road::FormEntrada>},
    };
    return all;
}

}
