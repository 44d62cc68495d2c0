// Turns the drawings and the rig of a figure, an effect or an object into what the game's puppet player reads.
#pragma once
#include "atlas.h"
#include "drawing.h"
#include "engine/puppet_rig.h"

struct Figure {
    std::string name;  // its path: "actors/rusk", "objects/chest"
    pelmora::engine::PuppetRig rig;
    struct Piece {
        int view, piece, picture;  // of the group
    };
    std::vector<Piece> pieces;
    void Place(const Pages& pages, int firstPage);  // once they are rendered
};

// Adds its drawings to the group.
Figure ReadFigure(Drawings& drawings, const std::string& path, Group& group);

// A picture of it at rest from the front, or of one part and what hangs on that.
Group::File Still(Drawings& drawings, const std::string& path, const std::string& part = {});
