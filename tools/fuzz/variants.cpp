// Tests damaged variants of files in child processes. A process tests many variants, because starting it and
// looking for leaks takes longer than most variants. If something goes wrong in a process, each of its
// variants is tested again in a process of its own.
#include "tools/fuzz/commands.h"
#include "tools/fuzz/damage.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <fstream>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr double kMostSeconds = 5; // processor time
constexpr long kMostMegabytes = 500;
constexpr unsigned kPatience = 120; // seconds by the clock for one variant, after which its process is ended
constexpr unsigned kInOneProcess = 25;

struct Outcome {
    int status = -1;
    double seconds = 0; // time of the slowest variant
    long megabytes = 0;

    const char* Fault() const {
        if (WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM) return "hang";
        if (status != 0) return "crash"; // or a leak
        return seconds > kMostSeconds ? "slow" : megabytes > kMostMegabytes ? "large" : nullptr;
    }
};

class Trial {
public:
    Trial(InputUser use, const std::vector<std::string>& files) : use_(use), files_(files) {}

    void Try(unsigned first, unsigned end) {
        const Outcome outcome = UseInChild(first, end);
        if (outcome.Fault() && end - first > 1) {
            const unsigned before = findings;
            for (unsigned number = first; number < end; number++) Try(number, number + 1);
            if (findings == before && outcome.status != 0) Report("together-from", first, outcome);
            return;
        }
        worst.seconds = std::max(worst.seconds, outcome.seconds);
        worst.megabytes = std::max(worst.megabytes, outcome.megabytes);
        if (outcome.Fault()) Report(outcome.Fault(), first, outcome);
    }

    unsigned findings = 0;
    Outcome worst;

private:
    std::string Variant(unsigned number) const {
        std::mt19937 random(number);
        std::string variant = files_[random() % files_.size()];
        const std::string& other = files_[random() % files_.size()];
        for (unsigned count = 1u << random() % 7; count > 0; count--) Damage(&variant, other, random);
        return variant;
    }

    Outcome UseInChild(unsigned first, unsigned end) const {
        static double& slowest = *static_cast<double*>(
            mmap(nullptr, sizeof(double), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
        slowest = 0;
        fflush(nullptr);
        const pid_t child = fork();
        if (child == 0) {
            for (unsigned number = first; number < end; number++) {
                alarm(kPatience);
                const clock_t start = clock();
                use_(Variant(number));
                slowest = std::max(slowest, double(clock() - start) / CLOCKS_PER_SEC);
            }
            exit(0);
        }
        int status = -1;
        rusage usage = {};
        if (child > 0) wait4(child, &status, 0, &usage);
        return {status, slowest, usage.ru_maxrss / 1024};
    }

    void Report(const std::string& fault, unsigned number, const Outcome& outcome) {
        const std::string name = fault + "-" + std::to_string(number);
        std::ofstream(name, std::ios::binary) << Variant(number);
        printf("%s: %.1f s, %ld MB\n", name.c_str(), outcome.seconds, outcome.megabytes);
        findings++;
    }

    InputUser use_;
    const std::vector<std::string>& files_;
};

} // namespace

int TryVariants(InputUser use, unsigned first, unsigned count, const std::vector<std::string>& files) {
    Trial trial(use, files);
    for (unsigned done = 0; done < count; done += kInOneProcess)
        trial.Try(first + done, first + std::min(done + kInOneProcess, count));
    printf("%u variants, %u findings; at most %.1f s and %ld MB\n", count, trial.findings,
           trial.worst.seconds, trial.worst.megabytes);
    return trial.findings > 0;
}
