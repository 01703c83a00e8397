#include "support/killed.h"

#include "platform/failure.h"
#include "platform/files/paths.h"

#include <QDir>
#include <QFileInfo>
#include <gtest/gtest.h>

#include <csignal>
#include <fcntl.h>
#include <optional>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace test {

void killedDuring(const std::function<void()>& work, int milliseconds, const std::function<void()>& open)
{
    int begun[2];
    ASSERT_EQ(::pipe(begun), 0);
    const pid_t child = ::fork();
    ASSERT_GE(child, 0);
    if (child == 0)
        [&]() noexcept { // a failure must not end in the tests that follow
            open();
            ::close(begun[1]);
            for (;;)
                work();
        }();
    ::close(begun[1]);
    char nothing = 0;
    EXPECT_EQ(::read(begun[0], &nothing, 1), 0);
    ::close(begun[0]);
    ::usleep(useconds_t(milliseconds) * 1000);
    ::kill(child, SIGKILL);
    int status = 0;
    ::waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL) << "the work ended by itself";
}

void filledUpDuring(const std::function<void()>& work, int milliseconds)
{
    std::optional<FullDisk> full;
    std::thread others([&] {
        ::usleep(useconds_t(milliseconds) * 1000);
        full.emplace(0);
    });
    const auto workOn = [&] {
        for (;;)
            work();
    };
    EXPECT_THROW(workOn(), platform::Failure);
    others.join();
}

void killedWithOpen(const common::Race& race, common::Job window)
{
    const auto open = [&] {
        static const auto* const mark = new common::UnfinishedWork(race, window);
        ::usleep(mark ? 1000 : 0);
    };
    const auto marks = [&] { return platform::fileNames(race.folder(), "inacabat*").size(); };
    for (const auto before = marks(); marks() == before;)
        killedDuring(open, 100);
}

void unplugDriveOf(const QString& path)
{
    const QString file = QFileInfo(platform::realPath(path)).canonicalFilePath();
    const int silent = ::open("/proc/self/mem", O_RDWR); // its beginning gives the error of a lost device
    for (const QString& descriptor : QDir("/proc/self/fd").entryList(QDir::Files | QDir::System))
        if (QFile::symLinkTarget("/proc/self/fd/" + descriptor) == file)
            ::dup2(silent, descriptor.toInt());
    ::close(silent);
}

FullDisk::FullDisk(unsigned long bytes)
{
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit limit{};
    ::getrlimit(RLIMIT_FSIZE, &limit);
    before_ = limit.rlim_cur;
    limit.rlim_cur = bytes;
    ::setrlimit(RLIMIT_FSIZE, &limit);
}

FullDisk::~FullDisk()
{
    rlimit limit{};
    ::getrlimit(RLIMIT_FSIZE, &limit);
    limit.rlim_cur = before_;
    ::setrlimit(RLIMIT_FSIZE, &limit);
}

}
