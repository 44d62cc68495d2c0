#include "dungeon/core/lists.h"

namespace pelmora {

std::vector<std::string> SplitLines(std::string_view text) {
    std::vector<std::string> lines;
    for (;;) {
        const auto end = text.find('\n');
        auto line = text.substr(0, end);
        if (end != text.npos && line.ends_with('\r')) line.remove_suffix(1);
        lines.emplace_back(line);
        if (end == text.npos) return lines;
        text.remove_prefix(end + 1);
    }
}

}  // namespace pelmora
