#include "spelling.h"

#include <algorithm>
#include <string_view>

// The other spelling first: as much of the word as all its forms have.
constexpr const char* kSpellings[][2] = {
    // clang-format off
    {"あしおと", "足音"}, {"あした", "明日"}, {"あそび", "遊び"}, {"あそぶ", "遊ぶ"}, {"あつめ", "集め"},
    {"うごい", "動い"}, {"うごき", "動き"}, {"うごく", "動く"}, {"うたう", "歌う"}, {"うたを", "歌を"},
    {"おいかけ", "追いかけ"}, {"おおきな", "大きな"}, {"おきあが", "起き上が"}, {"おこさ", "起こさ"}, {"おこして", "起こして"},
    {"おとしもの", "落とし物"}, {"おなじ", "同じ"}, {"おまち", "お待ち"}, {"からっぽ", "空っぽ"}, {"こおり", "氷"},
    {"ことば", "言葉"}, {"さかな", "魚"}, {"すこし", "少し"}, {"ちいさな", "小さな"}, {"ちかしつ", "地下室"},
    {"ちかみち", "近道"}, {"パンやさん", "パン屋さん"}, {"パンやの", "パン屋の"}, {"ひとやすみ", "ひと休み"}, {"ひるね", "昼ね"},
    {"ふるい", "古い"}, {"みきわめ", "見きわめ"}, {"もちかえ", "持ち帰"}, {"一ぴき", "一匹"}, {"二ひき", "二匹"},
    {"何びき", "何匹"}, {"十ぴき", "十匹"},
    {"呼", "よ"}, {"届", "とど"}, {"攻撃", "こうげき"}, {"棚", "たな"}, {"粉", "こな"},
    {"変身", "へんしん"}, {"防御", "ぼうぎょ"}, {"雷", "かみなり"}, {"天じょう", "天井"},
    // clang-format on
};

// Other words that begin like one of those: an old friend, a sieve.
constexpr std::string_view kOtherWords[] = {"おなじみ", "ふるいに", "ふるいで"};

std::string FindOtherSpelling(const std::string& japanese) {
    for (const auto& [other, ours] : kSpellings)
        for (auto at = japanese.find(other); at != japanese.npos; at = japanese.find(other, at + 1)) {
            const auto rest = std::string_view(japanese).substr(at);
            if (std::ranges::none_of(kOtherWords, [&](auto word) { return rest.starts_with(word); }))
                return std::string("writes ") + other + ", which is " + ours + " here";
        }
    return {};
}
