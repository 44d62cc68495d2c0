// Lets the sensible player play many careers and prints how they went.
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <iostream>
#include <map>
#include <thread>

#include "base/serializer.h"
#include "engine/assets.h"
#include "masterdata/dungeon.h"
#include "report.h"

namespace {

using namespace pelmora;
using namespace pelmora::balance;

constexpr const char* kUsage =
    "usage: balance [--player NAME] [--careers N] [--seed FIRST] [--jobs N] [--until DUNGEON | --only DUNGEON]\n"
    "  --player  sensible, no-takeaway, careless, brioche, caraway, puff or rye; all prints a row for each\n"
    "  --until   ends each career after that dungeon\n"
    "  --only    plays one run in that dungeon for each career, from a new home\n";

// The first entry is the default player, since main takes its name from here. An entry states only
// what differs from the defaults of Person.
constexpr Person kPeople[] = {{.StoryGoal = 80},
                              {.Name = "no-takeaway", .UsesTakeaway = false},
                              {.Name = "careless", .StoryGoal = 0, .IsCareless = true},
                              {.Name = "brioche", .CharacterId = 2},
                              {.Name = "caraway", .CharacterId = 3},
                              {.Name = "puff", .CharacterId = 4},
                              {.Name = "rye", .CharacterId = 5}};

std::shared_ptr<const MasterRepository> LoadEnglishTables() {
    // The assets are found from the program's own place, not the working directory: a program at
    // build/bin/balance reads build/assets.
    engine::Assets assets(std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "assets");
    return MasterRepository::Load(MessagePackSerializerFactory(), [&](const std::string& name) {
        // A table without an English edition is taken from the common folder.
        auto bytes = assets.Bytes("Binary/en/" + name);
        return bytes ? bytes : assets.Bytes("Binary/" + name);
    });
}

// A process has one current engine, so careers run side by side in processes. They share this memory.
struct SharedReports {
    // Both start at 0 without a constructor, because fresh anonymous memory is zeroed. One hands
    // out careers and the other places in Runs, so two processes can't get the same number.
    std::atomic<int32_t> CareersBegun, Count;
    RunReport Runs[1'000'000];  // only the pages that are written take memory
};

// The reports come back in the order in which they were finished, not by career, so whoever reads
// them must not rely on their order.
std::vector<RunReport> PlayCareers(int32_t careers, int32_t jobs,
                                   const std::function<std::vector<RunReport>(int32_t)>& play) {
    void* memory = mmap(nullptr, sizeof(SharedReports), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED) throw std::runtime_error("there is no memory for the reports");
    auto& shared = *static_cast<SharedReports*>(memory);
    for (int32_t job = 0; job < jobs; job++) {
        const pid_t child = fork();
        if (child < 0) throw std::runtime_error("no process can be started");
        // Only the parent goes on with the loop. A child must leave through _exit below, or it
        // would start children of its own.
        if (child > 0) continue;
        std::clog.rdbuf(nullptr);  // thousands of programs come and go
        // Each process takes the next number until they run out, so a long career holds up nobody
        // else. With 3 careers and 2 jobs, 0 to 2 are played, and the numbers 3 and 4 end the two
        // loops.
        for (int32_t career; (career = shared.CareersBegun++) < careers;) try {
                for (const auto& run : play(career)) shared.Runs[shared.Count++] = run;
            } catch (const std::exception& error) {
                std::fprintf(stderr, "career %d: %s\n", career, error.what());
                // The other processes play on, but the parent then discards all results. _exit
                // leaves out the flushing of buffers inherited from the parent, which could print
                // its text twice.
                _exit(1);
            }
        _exit(0);
    }
    bool isComplete = true;
    // wait returns -1 once no child is left. A child killed by a signal has a status other than 0
    // too, so it also counts as failed.
    for (int status; wait(&status) > 0;) isComplete &= status == 0;
    if (!isComplete) throw std::runtime_error("a career has failed");
    return {shared.Runs, shared.Runs + shared.Count};
}

}  // namespace

int main(int argc, char** argv) try {
    std::string_view player = kPeople[0].Name;
    // The keys are also the list of accepted options.
    std::map<std::string, int32_t> options = {{"--careers", 500},
                                              {"--seed", 10001},
                                              {"--jobs", std::max(1, int32_t(std::thread::hardware_concurrency()))},
                                              {"--until", 0},
                                              {"--only", 0}};
    for (int i = 1; i < argc; i += 2) {
        const std::string option = argv[i];
        // An option without a value gets an empty one, which atoi reads as 0, so it ends in the
        // usage text like any other number below 1.
        const char* value = i + 1 < argc ? argv[i + 1] : "";
        if (option == "--player") {
            player = value;
        } else {
            if (!options.contains(option) || std::atoi(value) < 1) return std::fputs(kUsage, stderr), 2;
            options[option] = std::atoi(value);
        }
    }
    const auto masters = LoadEnglishTables();
    // This leaves room in SharedReports for 100 runs a career on average.
    const int32_t careers = std::min(options["--careers"], 10'000);
    const auto* only = masters->GetDungeon(options["--only"]);
    if (options["--only"] && (!only || only->IsPuzzle())) throw std::runtime_error("that dungeon can't be played");
    const auto play = [&](const Person& person) {
        return PlayCareers(careers, options["--jobs"], [&](int32_t index) {
            // The seed depends on the career's number and not on the process that plays it: from
            // 10001, career 4 gets 10005 with any number of jobs. Each person also gets the same
            // seeds, which makes their rows comparable.
            Career career(masters, uint32_t(options["--seed"] + index), person);
            return only ? std::vector{career.PlayRun(*only)} : career.Play(options["--until"]);
        });
    };
    if (player == "all") {
        std::fputs(ComparisonHead().c_str(), stdout);
        for (const auto& person : kPeople) {
            std::fputs(ComparisonRow(person, play(person), careers).c_str(), stdout);
            // Each row takes a whole set of careers, so it is shown as soon as it is ready.
            std::fflush(stdout);
        }
        return 0;
    }
    const auto* person = std::ranges::find(kPeople, player, &Person::Name);
    if (person == std::end(kPeople)) return std::fputs(kUsage, stderr), 2;
    std::fputs(Summarize(play(*person), careers, *masters).c_str(), stdout);
} catch (const std::exception& error) {
    std::fprintf(stderr, "balance: %s\n", error.what());
    return 1;
}
