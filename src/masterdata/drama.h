#pragma once
#include "base/record.h"
#include "masterdata/drama_action.h"
#include "masterdata/drama_actor.h"
#include "masterdata/game_setting.h"

namespace pelmora {

enum class DramaCategory : int32_t {
    ItemGuide = 1,
    Expedition = 2,
    Opening = 6,
    Safeguard = 7,
    Ending = 9,
    Help = 10,
    Trophy = 11,
    Hint = 12,
    GiftFromFairy = 13,
    Boss = 14,
    Rancher = 15,
    Debug = 100
};

// A speaker and what is said.
struct DramaTalk {
    std::optional<PortraitAlignment> Alignment;
    std::string Name;
    std::vector<DramaMessage> Messages;
    FIELDS(Alignment, Name, Messages)
};

// Actions and a talk that run together; jumps and choices find it by its identifier.
struct DramaSection {
    std::string Identifier;
    std::string Memo;  // by and for the author
    std::vector<std::shared_ptr<DramaAction>> Actions;
    std::optional<DramaTalk> TalkActor;
    FIELDS(Identifier, Memo, Actions, TalkActor)
};

// A drama for one character, or for all when none is named.
struct DramaLibretto {
    std::optional<int32_t> CharacterMasterId;  // none: everybody
    std::vector<DramaSection> Sections;
    FIELDS(CharacterMasterId, Sections)
};

struct Drama {
    int32_t Id = 0;
    std::string Title;
    std::vector<DramaLibretto> Librettos;
    FIELDS(Id, Title, Librettos)
    REQUIRED(Librettos)
};

// All dramas of a category.
struct DramaMaster {
    int32_t Id = 0;
    std::string Title;
    std::vector<Drama> Dramas;
    FIELDS(Id, Title, Dramas)
};

struct GameSettingMasterDrama : MemberOf<GameSettingMaster, 1> {
    double DefaultActionDuration = 0;
    ActorAnimation DefaultAnimation{};
    double DefaultMessageWaitDuration = 0;
    FontSizeType DefaultFontSize{};
    pelmora::FontSizeSetting FontSizeSetting;
    std::vector<DramaActor> Actors;
    FIELDS(DefaultActionDuration, DefaultAnimation, DefaultMessageWaitDuration, DefaultFontSize, FontSizeSetting,
           Actors)
    REQUIRED(FontSizeSetting, Actors)
};

}  // namespace pelmora
