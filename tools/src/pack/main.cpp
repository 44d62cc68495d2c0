// Makes the asset bundles from content/; tools/pack calls it.
#include <cstdio>
#include <exception>
#include <fstream>
#include <string>
#include <vector>

#include "art.h"
#include "atlas.h"
#include "bundle.h"
#include "drawing.h"
#include "read_file.h"
#include "sheet.h"
#include "sounds.h"
#include "tables.h"

namespace {

constexpr const char* kUsage =
    R"(pack CONTENT ASSETS CACHE                  writes the bundles; what did not change comes from the run before
pack sheet ASSETS OUT.png [NAME...]        everything drawn, or what begins with a name: "actors/", "effects/fire"
pack picture CONTENT FILE.svg OUT.png [N]  one drawing at N pixels a unit (2)
)";

void Picture(const std::string& content, std::string file, const std::string& to, int scale) {
    const auto art = std::filesystem::absolute(content) / "art";
    file = std::filesystem::relative(std::filesystem::absolute(file), art).string();
    Drawings drawings(art);
    pugi::xml_document scratch;
    std::vector<pugi::xml_node> elements;
    const auto svg = drawings.Source(file);
    for (const auto& element : svg.children()) elements.push_back(drawings.Copy(element, scratch));
    const std::string viewBox = svg.attribute("viewBox").value();
    const auto box = Words(viewBox);
    const Group::File drawn{drawings.File(elements, viewBox, svg.attribute("class").value()), std::stod(box.at(0)),
                            std::stod(box.at(1)), std::stod(box.at(2)), std::stod(box.at(3))};
    if (!(std::ofstream(to, std::ios::binary) << RenderPng(drawn, scale)))
        throw std::runtime_error(to + " cannot be written");
}

}  // namespace

int main(int argc, char** argv) {
    const std::vector<std::string> words(argv + 1, argv + argc);
    try {
        if (words.size() >= 3 && words[0] == "sheet") {
            DrawSheet(words[1], words[2], {words.begin() + 3, words.end()});
        } else if (words.size() >= 4 && words[0] == "picture") {
            Picture(words[1], words[2], words[3], words.size() > 4 ? std::stoi(words[4]) : 2);
        } else if (words.size() == 3) {
            Bundle bundle;
            PackTables(words[0], bundle);
            PackArt(words[0] + "/art", words[2] + "/art", bundle);
            bundle.Add("Desktop/Icon.png", RenderPng({ReadFile(words[0] + "/desktop/pelmora.svg"), 0, 0, 128, 128}, 1));
            PackSounds(words[0] + "/sound/catalogue.txt", words[2] + "/sounds", bundle);
            const std::string folder = words[1] + "/AssetBundles/Linux/";
            bundle.Save(folder + "pelmora");
            Bundle manifest;  // names every bundle, each with those that it needs
            manifest.Add("AssetBundleManifest.txt", "pelmora\n");
            manifest.Save(folder + "Linux");
        } else {
            std::fputs(kUsage, stderr);
            return 2;
        }
    } catch (const std::exception& e) {
        return std::fprintf(stderr, "%s\n", e.what()), 1;
    }
}
