// Puts each numbered chip of a floor together from the few pieces that a tile set draws.
#pragma once
#include <map>

#include "drawing.h"

// By number; the elements live in the given document.
std::map<int, pugi::xml_node> ChipSet(Drawings& drawings, const std::string& path, pugi::xml_document& into);
