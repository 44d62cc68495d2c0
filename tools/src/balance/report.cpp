/*
 * Turns the reports of finished runs into plain text, either a table of dungeons for one player or
 * one row for each of several. Nearly every figure is made the same way: the runs are filtered
 * down to those in question and then counted or sorted, always on copies. Lines are built from a
 * label of fixed width and cells of equal width, so headings and rows must use the same widths to
 * stay aligned.
 */
#include "report.h"

#include <algorithm>
#include <map>

#include "base/format.h"
#include "masterdata/dungeon.h"
#include "masterdata/enemy.h"
#include "masterdata/trap.h"

namespace pelmora::balance {

namespace {

using Runs = std::vector<RunReport>;

// Of the first tries, in %. The last of them ends the story.
struct Goal {
    int32_t DungeonId;
    // This is only printed, and no result is checked against it.
    std::string_view Clears;
};
// ComparisonRow takes the last entry for the end of the story, so the order matters.
constexpr Goal kGoals[] = {{2, "95-100"}, {3, "80-97"}, {4, "70-88"}, {5, "60-80"},
                           {6, "50-78"},  {7, "40-65"}, {8, "20-40"}};

// The list is taken by value, so filtering leaves the caller's runs whole.
Runs Where(Runs runs, const std::function<bool(const RunReport&)>& test) {
    std::erase_if(runs, std::not_fn(test));
    return runs;
}
std::string Percent(std::size_t part, std::size_t whole) {
    // Rounds to the nearest whole number without fractions: 2 of 3 gives 403 / 6 = 67, and 1 of 8
    // gives 208 / 16 = 13. With nothing to count there is no percentage, which is not the same as
    // 0.
    return whole ? std::to_string((200 * part + whole) / (2 * whole)) : "-";
}
std::string PercentCleared(const Runs& runs) {
    return Percent(Where(runs, &RunReport::IsClear).size(), runs.size());
}
std::string PercentClearedAtFirst(const Runs& runs, int32_t dungeonId) {
    return PercentCleared(
        Where(runs, [&](const RunReport& run) { return run.DungeonId == dungeonId && run.Try == 1; }));
}
std::string Cell(std::string_view text) {
    // The text may have at most 8 characters, since the unsigned subtraction would wrap around for
    // more.
    return std::string(8 - text.size(), ' ').append(text);
}
std::string Median(Runs runs, int32_t RunReport::* field) {
    std::ranges::sort(runs, {}, field);
    // With an even number this is the upper of the two middle values: of 10, 20, 30 and 40 it is
    // 30.
    return runs.empty() ? "-" : std::to_string(runs[runs.size() / 2].*field);
}

std::string Hours(const Runs& runs, int32_t careers) {
    double seconds = 0;
    for (const auto& run : runs) seconds += run.Seconds;
    // Careers that did not reach the dungeon are counted in the average: 7200 seconds in 4 careers
    // are 0.5 hours.
    return Format("{0:F1}", seconds / 3600 / careers);
}

std::string Culprit(const RunReport& run, const MasterRepository& masters) {
    // The cause counts only for a run that ended in defeat, so the result has to be tested first.
    if (run.Result != DungeonResultType::GameOver) return "fled";
    if (run.Cause.Type == CauseType::Enemy) return masters.GetEnemy(run.Cause.SourceMasterId)->Name;
    if (run.Cause.Type == CauseType::Trap) return masters.GetTrap(run.Cause.SourceMasterId)->Name;
    return run.Cause.Type == CauseType::Hunger ? "hunger" : "own items";
}

std::string DescribeLosses(const DungeonMaster& dungeon, const Runs& runs, const MasterRepository& masters) {
    const auto losses = Where(runs, std::not_fn(&RunReport::IsClear));
    std::map<int32_t, std::size_t> byFloor, byPair;  // a pair of floors is known by its first
    std::map<std::string, int32_t> byCulprit;
    for (const auto& run : losses) {
        byFloor[run.Floor]++;
        if (!run.HasMetBoss) byPair[run.Floor]++;
        // A loss on floor 5 belongs to floors 5 and 6 and also to floors 4 and 5, so it is entered
        // under 5 and 4. Floor 1 has no floor before it.
        if (!run.HasMetBoss && run.Floor > 1) byPair[run.Floor - 1]++;
        byCulprit[Culprit(run, masters)]++;
    }
    auto text =
        Format("\nD{0} {1}: {2} of {3} runs lost\n", dungeon.Id, dungeon.DungeonName, losses.size(), runs.size());
    if (losses.empty()) return text;
    text += "  by try    ";
    for (int32_t number = 1; number <= Career::kTries; number++)
        if (const auto tries = Where(runs, [&](const RunReport& run) { return run.Try == number; }); !tries.empty())
            text += Format(" {0}/{1}", Where(tries, &RunReport::IsClear).size(), tries.size());
    text += " cleared\n  on floor  ";
    for (const auto& [floor, count] : byFloor) text += Format(" {0}:{1}", floor, count);
    // There is no pair if the boss had been met in every lost run.
    if (!byPair.empty()) {
        // Among equals the lowest floors win. The share is of all losses, those at bosses
        // included.
        const auto [floor, count] = *std::ranges::max_element(byPair, {}, [](const auto& pair) { return pair.second; });
        text += Format("\n  worst two  floors {0} and {1}, bosses aside: {2} % of the losses", floor, floor + 1,
                       Percent(count, losses.size()));
    }
    std::vector<std::pair<std::string, int32_t>> culprits(byCulprit.begin(), byCulprit.end());
    // The map delivers names in alphabetical order, and a stable sort keeps that order among equal
    // counts.
    std::ranges::stable_sort(culprits, std::greater(), [](const auto& pair) { return pair.second; });
    // The minimum keeps a shorter list from being filled up with empty names.
    culprits.resize(std::min<std::size_t>(culprits.size(), 7));
    text += "\n  by        ";
    for (const auto& [name, count] : culprits) text += Format(" {0} {1};", name, count);
    // Replaces the last semicolon. There is at least one culprit, because a dungeon without losses
    // has returned above.
    text.back() = '\n';
    return text;
}

}  // namespace

std::string Summarize(const Runs& runs, int32_t careers, const MasterRepository& masters) {
    // These labels and the column below belong together by position, so a new row needs an entry
    // at the same place in both.
    std::vector<std::string> rows = {"",
                                     "first-try clears, %: goal",
                                     "  measured",
                                     "clears of all tries, %",
                                     "last boss beaten when met, %",
                                     "  of these without healing, %",
                                     "median of clears: level",
                                     "  weapon",
                                     "  shield",
                                     "  turns",
                                     "  seconds, without thinking",
                                     "hours of a career, likewise"};
    // A label longer than 30 characters would be cut off here.
    for (auto& row : rows) row.resize(30, ' ');
    std::string losses, ending;
    for (const auto& dungeon : masters.Dungeons()) {
        const auto all = Where(runs, [&](const RunReport& run) { return run.DungeonId == dungeon.Id; });
        const auto clears = Where(all, &RunReport::IsClear);
        if (all.empty()) continue;
        // A boss met on an earlier floor does not count, only one on the dungeon's last floor.
        const auto atBoss = Where(all, [&](auto& run) { return run.HasMetBoss && run.Floor == dungeon.FloorCount; });
        const auto won = Where(atBoss, &RunReport::IsClear);
        const auto* goal = std::ranges::find(kGoals, dungeon.Id, &Goal::DungeonId);
        const std::string column[] = {
            Format("D{0}", dungeon.Id),
            std::string(goal == std::end(kGoals) ? "-" : goal->Clears),
            PercentClearedAtFirst(all, dungeon.Id),
            PercentCleared(all),
            PercentCleared(atBoss),
            Percent(Where(won, [](const RunReport& run) { return run.HealsAtBoss == 0; }).size(), won.size()),
            Median(clears, &RunReport::Level),
            Median(clears, &RunReport::Offense),
            Median(clears, &RunReport::Defense),
            Median(clears, &RunReport::Turns),
            Median(clears, &RunReport::Seconds),
            Hours(all, careers)};
        for (std::size_t i = 0; i < rows.size(); i++) rows[i] += Cell(column[i]);
        losses += DescribeLosses(dungeon, all, masters);
        // Only the dungeon that grants the trophy ends the story. If no run reached it, the
        // sentence is left out.
        if (dungeon.CanAcquireTrophy.value_or(false))
            ending = Format("\n{0} of {1} careers end the story, with at most {2} tries a dungeon.\n", clears.size(),
                            careers, Career::kTries);
    }
    std::string text;
    for (const auto& row : rows) text += row + "\n";
    return text + ending + losses;
}

std::string ComparisonHead() {
    std::string names = "first-try clears, %", goals = "  goal";
    names.resize(20, ' '), goals.resize(20, ' ');
    for (const auto& goal : kGoals) names += Cell(Format("D{0}", goal.DungeonId)), goals += Cell(goal.Clears);
    return names + Cell("story") + Cell("goal") + "\n" + goals + "\n";
}
std::string ComparisonRow(const Person& person, const Runs& runs, int32_t careers) {
    std::string row(person.Name);
    row.resize(20, ' ');
    for (const auto& goal : kGoals) row += Cell(PercentClearedAtFirst(runs, goal.DungeonId));
    const auto ends = Where(
        runs, [](const RunReport& run) { return run.DungeonId == std::rbegin(kGoals)->DungeonId && run.IsClear(); });
    // The share is of all careers, including those that did not get to the last dungeon: 300 ends
    // in 500 careers give 60.
    return row + Cell(Percent(ends.size(), std::size_t(careers))) + Cell(std::to_string(person.StoryGoal)) + "\n";
}

}  // namespace pelmora::balance
