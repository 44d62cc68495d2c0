// What is wrong with the content, a line each: "item 402, skill.id: there is no SkillType 1208".
#pragma once
#include <algorithm>
#include <stdexcept>
#include <string>
#include <vector>

class Faults {
public:
    void Add(const std::string& place, const std::string& what) {
        auto line = place + ": " + what;
        if (std::find(_lines.begin(), _lines.end(), line) == _lines.end()) _lines.push_back(std::move(line));
    }
    // Ends the packing when there are any; what comes later may rely on everything checked before.
    void Throw() const {
        std::string all;
        for (const auto& line : _lines) all += (all.empty() ? "" : "\n") + line;
        if (!all.empty()) throw std::runtime_error(all);
    }

private:
    std::vector<std::string> _lines;
};
