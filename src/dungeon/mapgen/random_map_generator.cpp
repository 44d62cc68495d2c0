// Cuts the map in two until there is an area for every room, and joins rooms on both sides of a cut. Every draw, its
// bounds and its place in the order are fixed: a statement never draws twice.
#include "dungeon/mapgen/random_map_generator.h"

#include <algorithm>
#include <cmath>
#include <deque>

namespace pelmora {

namespace {

constexpr int kMinLengthOfSide = 3, kMinDistance = 2;  // of a room; from a room to a cut

struct Span {  // both ends included
    int First = 0, Last = 0;
    bool Meets(Span o) const { return First <= o.Last && o.First <= Last; }
    bool operator==(const Span&) const = default;
};
struct Rectangle {
    Span Cols, Rows;
    bool Intersects(const Rectangle& o) const { return Cols.Meets(o.Cols) && Rows.Meets(o.Rows); }
    bool operator==(const Rectangle&) const = default;
};
using Passage = Rectangle;  // a straight run of cells

// The line of a cut. What holds for a lying one holds for an upright one with rows and columns exchanged, so the rest
// speaks of "along" the line and "across" it.
struct Border {
    Rectangle Bounds;
    Span Rectangle::* Along;
    Span Rectangle::* Across;
    std::vector<Passage> ConnectedPassages{};
};
struct Room {
    Rectangle Bounds;
    std::vector<Border*> AdjacentBorders{};
    std::vector<Passage> ConnectedPassages{};
};
struct Edge {
    Room *PrevNode, *NextNode;
    Passage PrevPassage, NextPassage, ConnectingPassage;
    pelmora::Border* Border;
    bool Joins(const Room& room) const { return PrevNode == &room || NextNode == &room; }
};

// One attempt at a map.
class Map {
public:
    explicit Map(SeededRandom& random) : _random(random) {}
    double PassageDisappearanceRate = 0.05f;
    std::size_t GetRoomCount() const { return _rooms.size(); }

    void Divide(const Rectangle& area, const std::vector<Border*>& borders, int remaining);
    void GenerateDefaultPassages();
    void ValidateReachability();
    void Dig();
    void Fill(Grid<char>& grid) const;

private:
    void GenerateRoom(Rectangle area, const std::vector<Border*>& borders);
    void GenerateEdge(Room& src, Room& dst, Border& border);
    bool Dig(Room& room, Border& border);
    bool Flip() { return 0.5 > _random.NextDouble(); }
    int Rand(int min, int max) { return _random.Next(min, max + 1); }
    int NormalDist(int low, int high) {  // around the middle
        const int shift = _random.Next(0, 7) - 3;
        return std::min(std::max((low + high) / 2 + shift, low), high);
    }

    SeededRandom& _random;
    std::deque<Border> _borders;
    std::deque<Room> _allRooms;
    std::vector<Room*> _rooms;  // the reachable ones
    std::vector<Passage> _passages;
    std::vector<Edge> _edges;
};

void Map::Divide(const Rectangle& area, const std::vector<Border*>& borders, int remaining) {
    constexpr int kLeast = 14;  // two rooms with all their distances
    const int width = area.Cols.Last - area.Cols.First, height = area.Rows.Last - area.Rows.First;
    bool isAcrossRows = width < height;
    if (width == height && width > kLeast) isAcrossRows = Flip();  // drawn even when nothing will be cut
    if (remaining == 1 || std::min(width, height) <= kLeast) return GenerateRoom(area, borders);

    constexpr auto kCols = &Rectangle::Cols, kRows = &Rectangle::Rows;
    const auto along = isAcrossRows ? kCols : kRows, across = isAcrossRows ? kRows : kCols;
    const Span whole = area.*across;
    const int cut = NormalDist(whole.First + kLeast / 2, whole.Last - kLeast / 2);
    Border& border = _borders.emplace_back(Border{{}, along, across});
    border.Bounds.*along = {(area.*along).First - 1, (area.*along).Last + 1};
    border.Bounds.*across = {cut, cut};

    int first = remaining / 2, second = remaining / 2;
    if (remaining % 2) {
        const int before = cut - whole.First, behind = whole.Last - cut;
        const bool isFirstLarger = before == behind ? Flip() : before > behind;
        (isFirstLarger ? first : second)++;
    }
    std::vector<Border*> firstBorders, secondBorders;
    for (Border* other : borders) {
        if ((other->Bounds.*across).First < cut) firstBorders.push_back(other);
        if (cut < (other->Bounds.*across).Last) secondBorders.push_back(other);
    }
    firstBorders.push_back(&border);
    secondBorders.push_back(&border);
    Rectangle part = area;
    part.*across = {whole.First, cut - 1};
    Divide(part, firstBorders, first);
    part.*across = {cut + 1, whole.Last};
    Divide(part, secondBorders, second);
}

void Map::GenerateRoom(Rectangle area, const std::vector<Border*>& borders) {
    auto& [cols, rows] = area;
    for (const Border* border : borders) {
        const auto& bounds = border->Bounds;
        if (cols.First == bounds.Cols.Last + 1) cols.First += kMinDistance;
        if (cols.Last == bounds.Cols.First - 1) cols.Last -= kMinDistance;
        if (rows.First == bounds.Rows.Last + 1) rows.First += kMinDistance;
        // Not the mirror of the others: an upright border that ends here counts, too. Maps of stored seeds rest on it.
        if (rows.Last == bounds.Rows.Last - 1) rows.Last -= kMinDistance;
    }
    const int mostWidth = cols.Last - cols.First + 1, mostHeight = rows.Last - rows.First + 1;
    if (std::min(mostWidth, mostHeight) < kMinLengthOfSide) return;
    const int width = NormalDist(kMinLengthOfSide, mostWidth);
    const int height = NormalDist(kMinLengthOfSide, mostHeight);
    const int top = Rand(rows.First, rows.Last - height + 1);
    const int left = Rand(cols.First, cols.Last - width + 1);
    _rooms.push_back(&_allRooms.emplace_back(Room{{{left, left + width - 1}, {top, top + height - 1}}, borders}));
}

void Map::GenerateDefaultPassages() {
    // Every two neighbours are offered twice, once from each side, so the chance to stay apart is the rate.
    const double rate = std::sqrt(PassageDisappearanceRate);
    for (Room* room : _rooms)
        for (Border* border : room->AdjacentBorders)
            for (Room* other : _rooms) {
                if (other == room || std::ranges::find(other->AdjacentBorders, border) == other->AdjacentBorders.end())
                    continue;
                const bool staysApart = rate > _random.NextDouble();
                if (!staysApart) GenerateEdge(*room, *other, *border);
            }
}

// Passages need space: none begins within two cells of another one of the same room.
bool IsTooClose(Passage passage, const Border& border, const Room& room) {
    auto& span = passage.*border.Along;
    span = {span.First - 2, span.Last + 2};
    return std::ranges::any_of(room.ConnectedPassages, [&](const Passage& other) { return passage.Intersects(other); });
}

// From a room to the border, exclusive of both, at the given place along the border.
Passage PassageTo(const Border& border, const Room& room, int place) {
    const Span line = border.Bounds.*border.Across, side = room.Bounds.*border.Across;
    Passage passage;
    passage.*border.Along = {place, place};
    passage.*border.Across =
        side.First > line.Last ? Span{line.Last + 1, side.First - 1} : Span{side.Last + 1, line.First - 1};
    return passage;
}

void Map::GenerateEdge(Room& src, Room& dst, Border& border) {
    const Span from = src.Bounds.*border.Along, to = dst.Bounds.*border.Along;
    if (from.First - 1 > to.Last || from.Last + 1 < to.First) return;
    if (std::ranges::any_of(_edges, [&](const Edge& edge) { return edge.Joins(src) && edge.Joins(dst); })) return;

    // Never at a corner of its room, and within two cells of the other one.
    const int prevPlace = Rand(std::max(from.First + 1, to.First - 2), std::min(from.Last - 1, to.Last + 2));
    const int nextPlace = Rand(std::max(from.First - 2, to.First + 1), std::min(from.Last + 2, to.Last - 1));
    const Passage prev = PassageTo(border, src, prevPlace), next = PassageTo(border, dst, nextPlace);
    if (IsTooClose(prev, border, src) || IsTooClose(next, border, dst)) return;

    Passage connecting = border.Bounds;
    connecting.*border.Along = {std::min(prevPlace, nextPlace), std::max(prevPlace, nextPlace)};
    src.ConnectedPassages.push_back(prev);
    dst.ConnectedPassages.push_back(next);
    border.ConnectedPassages.insert(border.ConnectedPassages.end(), {prev, next});
    _passages.insert(_passages.end(), {prev, next, connecting});
    _edges.push_back({&src, &dst, prev, next, connecting, &border});
}

// Removes the rooms that are not connected to the first one, with their passages.
void Map::ValidateReachability() {
    std::vector<Room*> reached(_rooms.begin(), _rooms.begin() + !_rooms.empty());
    const auto isReached = [&](Room* room) { return std::ranges::find(reached, room) != reached.end(); };
    for (std::size_t i = 0; i < reached.size(); i++)
        for (const Edge& edge : _edges) {
            if (!edge.Joins(*reached[i])) continue;
            Room* other = edge.PrevNode == reached[i] ? edge.NextNode : edge.PrevNode;
            if (!isReached(other)) reached.push_back(other);
        }
    std::erase_if(_edges, [&](const Edge& edge) {
        if (isReached(edge.PrevNode)) return false;
        const auto isOf = [&](const Passage& p) { return p == edge.PrevPassage || p == edge.NextPassage; };
        std::erase_if(_passages, [&](const Passage& p) { return isOf(p) || p == edge.ConnectingPassage; });
        std::erase_if(edge.Border->ConnectedPassages, isOf);
        return true;
    });
    std::erase_if(_rooms, [&](Room* room) { return !isReached(room); });
}

// At most one passage more: from some room to a border at which others meet.
void Map::Dig() {
    auto rooms = _rooms;
    Shuffle(rooms, _random);
    for (Room* room : rooms) {
        auto borders = room->AdjacentBorders;
        Shuffle(borders, _random);
        for (Border* border : borders)
            if (Dig(*room, *border)) return;
    }
}
bool Map::Dig(Room& room, Border& border) {
    const Span side = room.Bounds.*border.Along;
    const int place = _random.Next(side.First + 1, side.Last);
    const Passage passage = PassageTo(border, room, place);
    if (IsTooClose(passage, border, room)) return false;
    if (std::ranges::none_of(_edges, [&](const Edge& edge) { return edge.Border == &border; })) return false;

    room.ConnectedPassages.push_back(passage);
    border.ConnectedPassages.push_back(passage);
    Passage line = border.Bounds;
    auto& [first, last] = line.*border.Along;
    first = last = place;
    for (const Passage& other : border.ConnectedPassages) {
        first = std::min(first, (other.*border.Along).First);
        last = std::max(last, (other.*border.Along).Last);
    }
    _passages.insert(_passages.end(), {passage, line});
    return true;
}

void Map::Fill(Grid<char>& grid) const {
    const auto fill = [&](const Rectangle& bounds, char c) {
        for (int row = bounds.Rows.First; row <= bounds.Rows.Last; row++)
            for (int col = bounds.Cols.First; col <= bounds.Cols.Last; col++) grid(row, col) = c;
    };
    for (const Room* room : _rooms) fill(room->Bounds, '.');
    for (const Passage& passage : _passages) fill(passage, '+');
}

}  // namespace

Grid<char> RandomMapGenerator::GenerateRandomMap(const RandomMapParams& params, SeededRandom& random) {
    std::deque<Map> attempts;
    for (int tries = 0; tries < 10; tries++) {
        Map& map = attempts.emplace_back(random);
        if (params.NumberOfRooms <= 4) map.PassageDisappearanceRate = 0;
        map.Divide({{0, params.Cols - 1}, {0, params.Rows - 1}}, {}, params.NumberOfRooms);
        map.GenerateDefaultPassages();
        map.ValidateReachability();
        if (map.GetRoomCount() == std::size_t(params.NumberOfRooms)) break;
    }
    Map& best = MaxBy(attempts, &Map::GetRoomCount);
    for (int i = 0; i < params.DiggingRate; i++) best.Dig();
    Grid<char> grid(params.Rows, params.Cols, '#');
    best.Fill(grid);
    return grid;
}

}  // namespace pelmora
