#include "score.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <numbers>
#include <set>
#include <sstream>
#include <stdexcept>

#include "sampler.h"

namespace pelmora::sound {

namespace {

std::vector<std::string> Split(const std::string& text, char sign) {
    std::istringstream in(text);
    std::vector<std::string> pieces;
    for (std::string piece; std::getline(in, piece, sign);) pieces.push_back(piece);
    return pieces;
}

struct Stroke {
    std::string what;
    int louder = 0;
};

// "a5/b5!": two in one slot, the second with an accent.
std::vector<Stroke> Strokes(const std::string& token) {
    std::vector<Stroke> strokes;
    for (const std::string& piece : Split(token, '/')) {
        Stroke stroke{piece};
        if (piece.ends_with('!')) stroke.louder = 18;
        if (piece.ends_with('?')) stroke.louder = -22;
        if (stroke.louder) stroke.what.pop_back();
        strokes.push_back(stroke);
    }
    return strokes;
}

// 1 3 5 7 and 8 name tones of the chord, x all of them; otherwise the notes stand there: "a3+c4".
std::vector<int> Keys(const std::string& token, const Chord& chord, int low) {
    const auto place = [&](int pitch) { return low + ((pitch - low) % 12 + 12) % 12; };
    std::set<int> keys;
    if (token == "x") {
        for (const int tone : chord.tones) keys.insert(place(chord.root + tone));
    } else if (std::isdigit(static_cast<unsigned char>(token[0]))) {
        for (const char digit : token) {
            const size_t tone = std::string_view("1_3_5_7").find(digit);
            if (digit == '8')
                keys.insert(place(chord.bass) + 12);
            else if (digit == '1')
                keys.insert(place(chord.bass));
            else if (tone < 7)
                keys.insert(place(chord.root + chord.tones[tone / 2]));
            else
                throw std::runtime_error("no tone of a chord: " + token);
        }
    } else {
        for (const std::string& note : Split(token, '+')) keys.insert(Key(note));
    }
    return {keys.begin(), keys.end()};
}

}  // namespace

Chord::Chord(const std::string& text) : name(text) {
    static const std::map<std::string, std::vector<int>> kinds = {
        {"", {0, 4, 7, 7}},      {"m", {0, 3, 7, 7}},     {"5", {0, 0, 7, 7}},    {"6", {0, 4, 7, 9}},
        {"m6", {0, 3, 7, 9}},    {"7", {0, 4, 7, 10}},    {"m7", {0, 3, 7, 10}},  {"maj7", {0, 4, 7, 11}},
        {"m7b5", {0, 3, 6, 10}}, {"dim7", {0, 3, 6, 9}},  {"7b9", {1, 4, 7, 10}}, {"add9", {0, 4, 7, 2}},
        {"sus4", {0, 5, 7, 7}},  {"7sus", {0, 5, 7, 10}}, {"aug", {0, 4, 8, 8}}};
    const auto pitch = [](const std::string& from, size_t& at) {
        std::string note{char(std::tolower(static_cast<unsigned char>(from.at(at++))))};
        while (at < from.size() && (from[at] == '#' || from[at] == 'b')) note += from[at++];
        return Key(note + "4") % 12;
    };
    const size_t slash = std::min(text.find('/'), text.size());
    size_t kind = 0;
    root = bass = pitch(text, kind);
    if (slash < text.size()) {
        size_t low = slash + 1;
        bass = pitch(text, low);
    }
    const auto found = kinds.find(text.substr(kind, slash - kind));
    if (found == kinds.end()) throw std::runtime_error("no chord " + text);
    tones = found->second;
}

bool Chord::Has(int key) const {
    return (bass - key) % 12 == 0 ||
           std::any_of(tones.begin(), tones.end(), [&](int tone) { return (root + tone - key) % 12 == 0; });
}

Score::Score(const std::filesystem::path& file) {
    ReadLines(file, [&](Line& line) {
        const std::string& first = line.words[0];
        if (first == "title") return;
        if (first == "tempo")
            tempo = Number(line.Word(1)), swing = line.Take("swing", 0.5);
        else if (first == "bar")
            slots = int(Number(line.Word(1))), perBeat = int(Number(line.Word(2)));
        else if (first == "pickup")
            pickup = int(Number(line.Word(1)));
        else if (first == "room")
            room = Number(line.Word(1));
        else if (first == "loudness")
            loudness = Number(line.Word(1));
        else if (first == "form")
            form.assign(line.words.begin() + 1, line.words.end());
        else if (first == "part")
            ReadPart(line);
        else if (first == "section")
            ReadSection(line);
        else if (first.back() == ':')
            ReadRow(line);
        else
            throw std::runtime_error("what is " + first);
    });
    _section = nullptr;
    for (const std::string& name : form) {
        if (!sections.contains(name) || sections[name].bars == 0)
            throw std::runtime_error(file.string() + ": no section " + name + " with chords");
        for (const auto& [part, row] : sections[name].rows)
            if (int(row.size()) > sections[name].bars)
                throw std::runtime_error(file.string() + ": in " + name + " the " + part + " goes on after the chords");
    }
}

void Score::ReadPart(Line& line) {
    if (line.Word(2) != "kitchen") Band::Lateness(line.Word(2));
    parts.push_back({.name = line.Word(1),
                     .instrument = line.Word(2),
                     .level = line.Take("level", 0),
                     .pan = line.Take("pan", 0),
                     .wet = line.Take("wet", 0.2),
                     .gate = line.Take("gate", 0.92),
                     .swell = line.Take("swell", 0),
                     .spread = line.Take("spread", 0),
                     .accent = line.Take("accent", 10),
                     .soft = line.Take("soft", 0),
                     .velocity = int(line.Take("vel", 84)),
                     .low = line.TakeKey("low", Key("c3"))});
}

void Score::ReadSection(Line& line) {  // section NAME [like OTHER] [dyn=]
    Section section;
    if (line.words.size() > 2) {
        const auto other = sections.find(line.Word(3));
        if (line.words[2] != "like" || other == sections.end()) throw std::runtime_error("no section " + line.words[3]);
        section = other->second;
    }
    section.dynamics = line.Take("dyn", section.dynamics);
    _section = &(sections[line.Word(1)] = std::move(section));
}

void Score::ReadRow(const Line& line) {  // part: bar | bar | ...
    const std::string name = line.words[0].substr(0, line.words[0].size() - 1);
    const bool chords = name == "chords", more = line.words.size() > 1 && line.words[1] == "+";
    if (!_section) throw std::runtime_error("a section must come first");
    const auto part = std::find_if(parts.begin(), parts.end(), [&](const Part& each) { return each.name == name; });
    if (!chords && part == parts.end()) throw std::runtime_error("no part " + name);
    const auto check = [&](const std::string& token) {  // whatever cannot be read throws
        if (chords) return void(Chord(token));
        for (const Stroke& stroke : Strokes(token))
            if (part->instrument != "kitchen" && stroke.what != "." && stroke.what != "-")
                Keys(stroke.what, Chord("C"), part->low);
    };
    std::vector<Bar>& row = _section->rows[name];
    if (!more) row.clear();
    Bar bar;
    for (size_t i = more ? 2 : 1; i <= line.words.size(); ++i) {
        if (i < line.words.size() && line.words[i] != "|") {
            bar.push_back(line.words[i]);
            continue;
        }
        if (bar == Bar{"%"} && !row.empty()) bar = row.back();
        if (bar != Bar{"~"} && (chords ? bar.empty() : int(bar.size()) != slots))
            throw std::runtime_error("bar " + std::to_string(row.size() + 1) + " has " + std::to_string(bar.size()) +
                                     " slots");
        if (bar != Bar{"~"}) std::for_each(bar.begin(), bar.end(), check);
        row.push_back(std::move(bar));
        bar.clear();
    }
    if (row[0] == Bar{"~"}) row.clear();
    if (chords) _section->bars = int(row.size());
}

double Score::Start(int slot) const {
    const double late = slot % 2 ? 2 * swing - 1 : 0;  // swing delays every second slot
    return (slot + late) * SlotSeconds();
}

int Score::Slots() const {
    int bars = 0;
    for (const std::string& name : form) bars += sections.at(name).bars;
    return bars * slots;
}

std::vector<Chord> Score::Chords() const {
    std::vector<Chord> chords;
    for (const std::string& name : form)
        for (const Bar& bar : sections.at(name).rows.at("chords"))
            for (int slot = 0; slot < slots; ++slot)
                chords.emplace_back(bar[size_t(slot) * bar.size() / size_t(slots)]);
    return chords;
}

std::vector<Written> Score::Notes(const Part& part) const {
    const std::vector<Chord> chords = Chords();
    std::vector<Written> notes;
    int first = 0;
    for (const std::string& name : form) {
        const Section& section = sections.at(name);
        const auto row = section.rows.find(part.name);
        const auto token = [&](int slot) -> const std::string& {
            return row->second[size_t(slot / slots) % row->second.size()][size_t(slot % slots)];
        };
        const int end = section.bars * slots;
        for (int slot = 0; slot < end && row != section.rows.end() && !row->second.empty(); ++slot) {
            if (token(slot) == "." || token(slot) == "-") continue;
            int next = slot + 1;
            while (next < end && token(next) == "-") ++next;
            const std::vector<Stroke> strokes = Strokes(token(slot));
            const double start = Start(first + slot),
                         share = (Start(first + slot + 1) - start) / double(strokes.size());
            const double bars = slot / slots % 4 + double(slot % slots) / slots;
            const double breath = 6 * std::sin(std::numbers::pi * bars / 4);  // four bars are one
            const double stress = slot % slots == 0 ? part.accent : slot % perBeat ? -part.accent / 2 : 0;
            for (size_t i = 0; i < strokes.size(); ++i) {
                const auto& [what, louder] = strokes[i];
                if (what == ".") continue;
                const double velocity = part.velocity + section.dynamics + stress + breath + louder;
                const double from = start + double(i) * share;
                const double to = i + 1 < strokes.size() ? from + share : Start(first + next);
                Written note{from, to - from, first + slot, int(velocity), {}, {}};
                if (part.instrument == "kitchen")
                    note.letters = what;
                else
                    note.keys = Keys(what, chords[size_t(first + slot)], part.low);
                notes.push_back(std::move(note));
            }
        }
        first += end;
    }
    return notes;
}

std::string Score::Where(int slot) const {
    for (const std::string& name : form) {
        const int length = sections.at(name).bars * slots;
        if (slot < length)
            return name + " " + std::to_string(slot / slots + 1) + "." + std::to_string(slot % slots + 1);
        slot -= length;
    }
    return "the end";
}

}  // namespace pelmora::sound
