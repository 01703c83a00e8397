#pragma once
#include <QString>

#include <chrono>
#include <functional>
#include <memory>
#include <optional>

namespace platform {

/// Work on the drives of other computers, one piece after the other beside the windows. Unlike a `Worker` it is not
/// waited for: a drive that hangs holds no window open, and nobody hears of what it gives later.
class Errands {
public:
    Errands();
    ~Errands();
    Errands(const Errands&) = delete;
    Errands& operator=(const Errands&) = delete;

    using Failed = std::function<void(const QString& message)>;

    /// `work` gets values only. What it returns goes to `done`, what it throws to `failed`, both in the caller's
    /// thread.
    template <class Work, class Done>
    void run(Work work, Done done, Failed failed)
    {
        using Result = std::invoke_result_t<Work&>;
        if constexpr (std::is_void_v<Result>) {
            add(std::move(work), [done = std::move(done), failed = std::move(failed)](const QString& failure) mutable {
                failure.isEmpty() ? done() : failed(failure);
            });
        } else {
            auto result = std::make_shared<std::optional<Result>>();
            add([work = std::move(work), result]() mutable { result->emplace(work()); },
                [done = std::move(done), failed = std::move(failed), result](const QString& failure) mutable {
                    failure.isEmpty() ? done(std::move(**result)) : failed(failure);
                });
        }
    }

    /// For the end of the program: what is under way gets that long. False when a drive still hangs.
    static bool finishWithin(std::chrono::milliseconds time);

    /// None is under way or waits for its turn.
    bool isIdle() const;

private:
    void add(std::function<void()> work, std::function<void(const QString& failure)> done);

    struct Queue;
    std::shared_ptr<Queue> queue_;
};

}
