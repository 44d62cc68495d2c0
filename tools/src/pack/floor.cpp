#include "floor.h"

#include <stdexcept>

std::map<int, pugi::xml_node> ChipSet(Drawings& drawings, const std::string& path, pugi::xml_document& into) {
    // A set draws only what differs from the normal one.
    std::map<std::string, pugi::xml_node> pieces;
    for (const auto& source : {std::string("tiles/normal.svg"), path})
        for (const auto& piece : drawings.Source(source).children("g")) pieces[piece.attribute("id").value()] = piece;

    std::map<int, pugi::xml_node> chips;
    const auto use = [&](pugi::xml_node chip, const std::string& name, const std::string& transform = {}) {
        const auto piece = pieces.find(name);
        if (piece == pieces.end())
            throw std::runtime_error(path + " and tiles/normal.svg draw no piece \"" + name + "\"");
        auto group = chip.append_child("g");
        if (!transform.empty()) group.append_attribute("transform") = transform.c_str();
        drawings.Copy(piece->second, group).remove_attribute("id");
        return group;
    };
    for (const auto& [number, parts] : drawings.Data("tiles/pieces.json").items()) {
        auto chip = chips[std::stoi(number)] = into.append_child("g");
        for (const auto& part : parts) {
            const std::string text = part, name = text.substr(0, text.find(' ')),
                              rest = text.substr(std::min(text.size(), name.size() + 1));
            if (name == "kerb") {  // one light line around everything that can be walked on
                for (const char* look : {"kerb-edge", "kerb"}) {
                    auto line = chip.append_child("path");
                    line.append_attribute("d") = rest.c_str();
                    line.append_attribute("class") = look;
                }
            } else if (rest.find(':') != rest.npos) {
                Recolour(use(chip, name), rest);
            } else {
                use(chip, name,
                    rest.empty() ? ""
                                 : "translate(45 63)" + rest + "translate(-45 -63)");  // flames lean about their foot
            }
        }
    }
    // A shore is made of quarters: each looks at its two sides and its corner.
    for (const auto& [number, pattern] : drawings.Data("tiles/chips.json").at("water").items()) {
        auto chip = chips[std::stoi(number)] = into.append_child("g");
        const std::string around = pattern;  // north-west, north, north-east, west, itself, east, ...; 1 is water
        use(chip, "water");
        use(chip, "ripple");
        struct Quarter {
            const char* mirror;
            char half;
            int side, open, corner;
        };
        const char* const mirrored = "translate(90 0) scale(-1 1)";
        for (const Quarter& q :
             {Quarter{"", 'n', 3, 1, 0}, {"", 's', 3, 7, 6}, {mirrored, 'n', 5, 1, 2}, {mirrored, 's', 5, 7, 8}}) {
            const bool open = around[std::size_t(q.open)] == '1', side = around[std::size_t(q.side)] == '1';
            const char* kind = !open && !side                         ? "corner"
                               : !open                                ? "edge"
                               : !side                                ? "side"
                               : around[std::size_t(q.corner)] != '1' ? "notch"
                                                                      : nullptr;
            if (kind) use(chip, std::string(1, q.half) + "-" + kind, q.mirror);
        }
    }
    return chips;
}
