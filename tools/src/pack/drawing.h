// Reads the sources of content/art and writes plain SVG: what one drawing borrows from another is put in its place.
//   <art src="items/sword_01.svg" x="" y="" width="" part="ids" swap="leaf:ember" face="02"/>
//   <letters text="128" ramp="amber" x="" y="" size="" gap=""/>            popup digits and the logo
#pragma once
#include <filesystem>
#include <map>
#include <nlohmann/json.hpp>
#include <pugixml.hpp>
#include <string>
#include <string_view>
#include <vector>

using OrderedJson = nlohmann::ordered_json;

class Drawings {
public:
    explicit Drawings(std::filesystem::path root);

    // Paths are relative to content/art. A missing or broken file throws, naming it.
    pugi::xml_node Source(const std::string& path);
    const OrderedJson& Data(const std::string& path);
    bool Exists(const std::string& path) const { return std::filesystem::exists(_root / path); }
    std::vector<std::string> List(const std::string& folder) const;  // names of its files and folders, in order

    // Copies an element, with everything borrowed put in its place.
    pugi::xml_node Copy(pugi::xml_node from, pugi::xml_node into);
    // A whole SVG file around the given elements; "class" chooses a floor's colours or a line's width.
    std::string File(const std::vector<pugi::xml_node>& elements, std::string_view viewBox, std::string_view look = {});

    // What a portrait's face is made of in one mood. Its group "face" may ask for other parts:
    // swap="eyes-open:foe-open".
    std::vector<pugi::xml_node> Face(pugi::xml_node frame, const std::string& state);

private:
    void Art(pugi::xml_node element, pugi::xml_node into);
    void Letters(pugi::xml_node element, pugi::xml_node into);
    std::string Paints();

    std::filesystem::path _root;
    std::string _paints;
    std::map<std::string, pugi::xml_document> _sources;
    std::map<std::string, OrderedJson> _data;
};

// A family is one drawing: "leaf:ember grape:tide" paints it with other ramps.
void Recolour(pugi::xml_node element, std::string_view swap);
std::vector<std::string> Words(std::string_view text);
