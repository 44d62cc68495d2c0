// Times mean little, since machines differ and others work on them, too. So each goal is held against a peer in the
// same run: what one would take in place of ours, or the least that such work needs.
#pragma once
#include <benchmark/benchmark.h>
#include <hb.h>
#include <SDL.h>

#include <algorithm>
#include <array>
#include <ctime>
#include <string>
#include <vector>

#include "engine/text.h"

namespace pelmora {

// Processor time, of this thread.
inline double SecondsUsed() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}
inline double SecondsOf(auto&& work) {
    const double start = SecondsUsed();
    work();
    return SecondsUsed() - start;
}

// The time that a share of all is quicker than.
inline double AtShare(double share, std::vector<double>& all) {
    const auto at = all.begin() + std::ptrdiff_t(share * double(all.size()));
    std::ranges::nth_element(all, at);
    return *at;
}

// Ours and the peer's take turns, so that a busy machine slows them alike.
class Duel {
public:
    void Add(double ours, double peers) { _ours.push_back(ours), _peers.push_back(peers); }
    void Report(benchmark::State& state, double share = 0) {
        state.counters["ours"] = AtShare(share, _ours);
        state.counters["peer"] = AtShare(share, _peers);
    }

private:
    std::vector<double> _ours, _peers;
};

// The same work again and again: the quickest round of each counts.
void Compare(benchmark::State& state, auto&& ours, auto&& peers) {
    const auto secondsOf = [](auto& work, int times) {
        return SecondsOf([&] {
            for (int i = 0; i < times; i++) work();
        });
    };
    const auto often = [&](auto& work) {  // enough that reading the clock takes no part; the first times are slow
        int times = 1;
        while (std::min({secondsOf(work, times), secondsOf(work, times), secondsOf(work, times)}) < 1e-4) times *= 2;
        return times;
    };
    const int ourTimes = often(ours), peerTimes = often(peers);
    Duel duel;
    for (auto _ : state) duel.Add(secondsOf(ours, ourTimes) / ourTimes, secondsOf(peers, peerTimes) / peerTimes);
    duel.Report(state);
}

// SDL lays a half transparent picture over the whole canvas.
class BlendedCanvas {
public:
    BlendedCanvas(const BlendedCanvas&) = delete;
    BlendedCanvas() {
        SDL_FillRect(_top, nullptr, 0x80ffc040);
        SDL_SetSurfaceBlendMode(_top, SDL_BLENDMODE_BLEND);
    }
    ~BlendedCanvas() { SDL_FreeSurface(_top), SDL_FreeSurface(_canvas); }
    void operator()() const { SDL_BlitSurface(_top, nullptr, _canvas, nullptr); }

private:
    SDL_Surface* const _top = SDL_CreateRGBSurfaceWithFormat(0, 720, 1280, 32, SDL_PIXELFORMAT_ARGB8888);
    SDL_Surface* const _canvas = SDL_CreateRGBSurfaceWithFormat(0, 720, 1280, 32, SDL_PIXELFORMAT_RGB888);
};

// HarfBuzz finds the glyphs of texts, which nobody can lay out without.
class BareShaping {
public:
    BareShaping(const BareShaping&) = delete;
    explicit BareShaping(std::vector<std::string> texts) : _texts(std::move(texts)) {}
    ~BareShaping() {
        hb_buffer_destroy(_buffer), hb_font_destroy(_font), hb_face_destroy(_face), hb_blob_destroy(_file);
    }
    void operator()() const {
        for (const std::string& text : _texts) {
            hb_buffer_clear_contents(_buffer);
            hb_buffer_add_utf8(_buffer, text.data(), int(text.size()), 0, int(text.size()));
            hb_buffer_guess_segment_properties(_buffer);
            hb_shape(_font, _buffer, nullptr, 0);
        }
    }

private:
    std::vector<std::string> _texts;
    hb_blob_t* const _file = hb_blob_create_from_file(engine::Fonts::File());
    hb_face_t* const _face = hb_face_create(_file, 0);
    hb_font_t* const _font = hb_font_create(_face);
    hb_buffer_t* const _buffer = hb_buffer_create();
};

// What textbooks on such games teach, in bare arrays: a cell's value is 1 for a wall.
constexpr int kSide = 40;
using Cells = std::array<int, size_t(kSide* kSide)>;
inline bool IsInside(int at) {
    const int row = at / kSide, col = at % kSide;
    return row > 0 && row < kSide - 1 && col > 0 && col < kSide - 1;
}
// Noise, smoothed five times.
inline Cells TextbookCave(uint32_t seed) {
    Cells walls;
    for (int& wall : walls) wall = (seed = seed * 1664525 + 1013904223) >> 24 < 115;
    for (int round = 0; round < 5; round++) {
        const Cells before = walls;
        for (int at = 0; at < int(walls.size()); at++) {
            int count = 0;
            for (const int row : {-kSide, 0, kSide})
                for (const int col : {-1, 0, 1}) count += IsInside(at) ? before[size_t(at + row + col)] : 1;
            walls[size_t(at)] = count > 4;
        }
    }
    return walls;
}
// How far each cell is from one, which monsters follow to find their way.
inline Cells TextbookDistances(const Cells& walls, int from) {
    Cells distances, queue;
    distances.fill(-1);
    size_t first = 0, end = 0;
    distances[size_t(queue[end++] = from)] = 0;
    while (first < end) {
        const int at = queue[first++];
        for (const int step : {-kSide - 1, -kSide, -kSide + 1, -1, 1, kSide - 1, kSide, kSide + 1}) {
            const auto next = size_t(at + step);
            if (distances[next] >= 0 || walls[next] || !IsInside(at + step)) continue;
            distances[next] = distances[size_t(at)] + 1;
            queue[end++] = at + step;
        }
    }
    return distances;
}

}  // namespace pelmora
