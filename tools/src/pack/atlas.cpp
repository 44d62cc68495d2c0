#include "atlas.h"

#include <librsvg/rsvg.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <map>
#include <memory>
#include <stdexcept>

#include "engine/bitmap.h"
#include "engine/packed_art.h"

template <class A>
void Fields(A& a, Placed& p) {
    a(p.page, p.region, p.opaque, p.area);
}
template <class A>
void Fields(A& a, Pages& p) {
    a(p.png, p.places);
}

namespace {

constexpr int kVersion = 6;  // a new one renders everything again
constexpr int kGap = 2;      // pixels between neighbours; even, so that a page can be halved
constexpr int kWidest = 2048;

struct Pixels {
    int width = 0, height = 0;
    std::vector<uint32_t> rgba;  // straight alpha, bytes in this order
    Rect area;
    uint32_t& At(int x, int y) { return rgba[std::size_t(y * width + x)]; }
};

int Even(double v, bool up) {
    return 2 * int(up ? std::ceil(v / 2) : std::floor(v / 2));
}

// The renderer multiplies colours with their alpha; the card wants them plain.
uint32_t Straight(uint32_t argb) {
    const uint32_t a = argb >> 24;
    if (a == 0) return 0;
    const auto channel = [&](int shift) { return std::min(255u, ((argb >> shift & 255) * 255 + a / 2) / a); };
    return channel(16) | channel(8) << 8 | channel(0) << 16 | a << 24;
}

// Smoothing mixes in what lies beside a shape, so transparent pixels next to it get its colour.
void Bleed(Pixels& p) {
    for (int pass = 0; pass < 2; pass++) {
        const auto before = p.rgba;
        for (int y = 0; y < p.height; y++)
            for (int x = 0; x < p.width; x++) {
                if (before[std::size_t(y * p.width + x)]) continue;
                uint32_t sum[3] = {}, count = 0;
                for (int j = std::max(0, y - 1); j <= std::min(p.height - 1, y + 1); j++)
                    for (int i = std::max(0, x - 1); i <= std::min(p.width - 1, x + 1); i++)
                        if (const uint32_t near = before[std::size_t(j * p.width + i)]) {
                            for (int c = 0; c < 3; c++) sum[c] += near >> (8 * c) & 255;
                            count++;
                        }
                if (count) p.At(x, y) = sum[0] / count | sum[1] / count << 8 | sum[2] / count << 16;
            }
    }
}

// A nine-slice stretches its middle, so two equal rows or columns of it are enough.
void Squeeze(Pixels& p, std::array<float, 4> slice, int scale) {
    const auto rows = [&](int first, int last) {  // of those that stretch
        if (last - first <= 2) return;
        for (int y = first + 1; y < last; y++)
            if (!std::equal(&p.At(0, y), &p.At(0, y) + p.width, &p.At(0, first))) return;
        p.rgba.erase(p.rgba.begin() + (first + 2) * p.width, p.rgba.begin() + last * p.width);
        p.height -= last - first - 2;
    };
    const auto turn = [&] {
        Pixels out{p.height, p.width, {}, p.area};
        out.rgba.resize(p.rgba.size());
        for (int y = 0; y < p.height; y++)
            for (int x = 0; x < p.width; x++) out.At(y, x) = p.At(x, y);
        p = std::move(out);
    };
    rows(int(slice[1]) * scale, p.height - int(slice[3]) * scale);
    turn();
    rows(int(slice[0]) * scale, p.height - int(slice[2]) * scale);
    turn();
}

class File {
public:
    File(const Group::File& file, int scale) : _file(file), _scale(scale) {
        GError* error = nullptr;
        _handle = rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(file.svg.data()), file.svg.size(), &error);
        if (!_handle) throw std::runtime_error(Message(error));
    }
    ~File() { g_object_unref(_handle); }

    Pixels Render(const Group::Picture& picture) {
        const RsvgRectangle view{0, 0, _file.width * _scale, _file.height * _scale};
        const std::string id = "#" + picture.layer;
        const char* const layer = picture.layer.empty() ? nullptr : id.c_str();
        GError* error = nullptr;
        // In pixels from the viewBox's corner; parts of figures may reach out of it.
        int x0 = 0, y0 = 0, x1 = int(view.width + .5), y1 = int(view.height + .5);
        if (picture.edge == Group::Edge::Trimmed) {
            RsvgRectangle ink;
            if (!rsvg_handle_get_geometry_for_layer(_handle, layer, &view, &ink, nullptr, &error))
                throw std::runtime_error(Message(error));
            // It tells units of the drawing, whatever the view's size.
            const int l = Even(ink.x * _scale, false) - 4, t = Even(ink.y * _scale, false) - 4;
            const int r = Even((ink.x + ink.width) * _scale, true) + 4,
                      b = Even((ink.y + ink.height) * _scale, true) + 4;
            if (layer)
                x0 = l, y0 = t, x1 = r, y1 = b;
            else
                x0 = std::max(x0, l), y0 = std::max(y0, t), x1 = std::min(x1, r), y1 = std::min(y1, b);
        }
        Pixels out{std::max(2, x1 - x0), std::max(2, y1 - y0), {}, {}};
        out.rgba.resize(std::size_t(out.width * out.height));
        auto* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, out.width, out.height);
        auto* to = cairo_create(surface);
        cairo_translate(to, -x0, -y0);
        const bool drawn = rsvg_handle_render_layer(_handle, to, layer, &view, &error);
        cairo_destroy(to);
        cairo_surface_flush(surface);
        const auto* data = cairo_image_surface_get_data(surface);
        const int stride = cairo_image_surface_get_stride(surface);
        for (int y = 0; y < out.height; y++)
            for (int x = 0; x < out.width; x++) {
                uint32_t argb;
                std::memcpy(&argb, data + y * stride + x * 4, 4);
                out.At(x, y) = Straight(argb);
            }
        cairo_surface_destroy(surface);
        if (!drawn) throw std::runtime_error(Message(error));
        if (picture.edge == Group::Edge::Trimmed) Trim(out, x0, y0);
        out.area = {float(x0) / float(_scale) + float(_file.left), float(y0) / float(_scale) + float(_file.top),
                    float(out.width) / float(_scale), float(out.height) / float(_scale)};
        if (picture.slice != std::array<float, 4>{}) Squeeze(out, picture.slice, _scale);
        return out;
    }

private:
    static std::string Message(GError* error) {
        std::string text = error ? error->message : "cannot be drawn";
        if (error) g_error_free(error);
        return text;
    }

    // Keeps a clear pixel pair around the shape, so that a turned one has smooth edges.
    static void Trim(Pixels& p, int& left, int& top) {
        int x0 = p.width, y0 = p.height, x1 = -1, y1 = -1;
        for (int y = 0; y < p.height; y++)
            for (int x = 0; x < p.width; x++)
                if (p.At(x, y) >> 24)
                    x0 = std::min(x0, x), x1 = std::max(x1, x), y0 = std::min(y0, y), y1 = std::max(y1, y);
        if (x1 < 0) x0 = y0 = 0, x1 = y1 = 1;
        x0 = std::max(0, Even(x0, false) - 2), y0 = std::max(0, Even(y0, false) - 2);
        x1 = std::min(p.width, Even(x1 + 1, true) + 2), y1 = std::min(p.height, Even(y1 + 1, true) + 2);
        Pixels cut{x1 - x0, y1 - y0, {}, {}};
        for (int y = y0; y < y1; y++) cut.rgba.insert(cut.rgba.end(), &p.At(x0, y), &p.At(x0, y) + cut.width);
        left += x0, top += y0;
        p = std::move(cut);
    }

    const Group::File& _file;
    int _scale;
    RsvgHandle* _handle;
};

std::string Png(const Pixels& page) {
    const auto* bytes = reinterpret_cast<const uint8_t*>(page.rgba.data());
    return pelmora::engine::Bitmap{page.width, page.height, {bytes, bytes + page.rgba.size() * 4}}.ToPng();
}

// Shelves: the highest first, from left to right.
Pages Arrange(std::vector<Pixels>& pictures, const std::vector<Group::Picture>& about) {
    Pages out;
    out.places.resize(pictures.size());
    std::map<std::vector<uint32_t>*, std::size_t, bool (*)(std::vector<uint32_t>*, std::vector<uint32_t>*)> same(
        [](auto* a, auto* b) { return *a < *b; });
    std::vector<std::size_t> order, copies(pictures.size());
    std::size_t pixels = 0;
    int widest = 0;
    for (std::size_t i = 0; i < pictures.size(); i++) {
        Pixels& p = pictures[i];
        const auto [found, fresh] = same.try_emplace(&p.rgba, i);
        copies[i] = pictures[found->second].width == p.width ? found->second : i;
        if (copies[i] != i) continue;
        order.push_back(i);
        pixels += std::size_t((p.width + kGap) * (p.height + kGap));
        widest = std::max(widest, p.width + 2 * kGap);
    }
    std::stable_sort(order.begin(), order.end(),
                     [&](auto a, auto b) { return pictures[a].height > pictures[b].height; });
    int width = 64;
    while (width < kWidest && (width < widest || double(width) * width < double(pixels) * 1.1)) width *= 2;
    if (order.size() == 1) width = widest;

    std::vector<Pixels> pages;
    int x = width, y = 0, row = kWidest;
    for (const auto i : order) {
        Pixels& p = pictures[i];
        if (x + p.width + kGap > width) x = kGap, y += row, row = p.height + kGap;
        if (y + p.height + kGap > kWidest) {
            pages.push_back({width, 0, {}, {}});
            x = y = kGap, row = p.height + kGap;
        }
        Pixels& page = pages.back();
        if (page.height < y + row) {
            page.height = y + row;
            page.rgba.resize(std::size_t(page.width * page.height));
        }
        for (int j = 0; j < p.height; j++) std::copy_n(&p.At(0, j), p.width, &page.At(x, y + j));
        if (about[i].edge == Group::Edge::Tile)
            for (int j = -1; j <= p.height; j++)
                for (int k = -1; k <= p.width; k++)
                    page.At(x + k, y + j) = p.At(std::clamp(k, 0, p.width - 1), std::clamp(j, 0, p.height - 1));
        const bool opaque =
            std::all_of(p.rgba.begin(), p.rgba.end(), [](uint32_t pixel) { return pixel >> 24 == 255; });
        out.places[i] = {int(pages.size()) - 1, {float(x), float(y), float(p.width), float(p.height)}, opaque, p.area};
        x += p.width + kGap;
    }
    for (std::size_t i = 0; i < pictures.size(); i++)
        if (copies[i] != i) {
            out.places[i] = out.places[copies[i]];
            out.places[i].area = pictures[i].area;
        }
    for (auto& page : pages) out.png.push_back(Png(page));
    return out;
}

}  // namespace

std::string RenderPng(const Group::File& file, int scale) {
    Pixels picture = File(file, scale).Render({0, "", Group::Edge::Whole});
    return Png(picture);
}

std::string CacheName(const Group& group) {
    uint64_t hash = 14695981039346656037u;
    const auto add = [&](std::string_view text) {
        for (const char c : text) hash = (hash ^ uint8_t(c)) * 1099511628211u;
        hash = (hash ^ 256) * 1099511628211u;
    };
    add(std::to_string(kVersion) + " " + std::to_string(group.scale));
    for (const auto& f : group.files) add(f.svg);
    for (const auto& p : group.pictures)
        add(std::to_string(p.file) + p.layer + char('0' + int(p.edge)) +
            std::to_string(p.slice[0] + 1000 * p.slice[1]) + std::to_string(p.slice[2] + 1000 * p.slice[3]));
    std::string name = group.name;
    std::replace(name.begin(), name.end(), '/', '-');
    char text[24];
    std::snprintf(text, sizeof text, ".%016llx", static_cast<unsigned long long>(hash));
    return name + text;
}

Pages Paint(const Group& group, const std::filesystem::path& cache) {
    const auto file = cache / CacheName(group);
    if (std::ifstream in(file, std::ios::binary); in) {
        const std::string bytes{std::istreambuf_iterator<char>(in), {}};
        try {
            Pages pages;
            pelmora::engine::PackReader read(bytes);
            read(pages);
            return pages;
        } catch (const std::exception&) {
            // Cut off by a kill: render it again.
        }
    }
    std::vector<Pixels> pictures;
    std::unique_ptr<File> open;
    int opened = -1;
    for (const auto& picture : group.pictures) {
        try {
            if (picture.file != opened)
                open = std::make_unique<File>(group.files[std::size_t(opened = picture.file)], group.scale);
            pictures.push_back(open->Render(picture));
            Bleed(pictures.back());
        } catch (const std::exception& e) {
            throw std::runtime_error(group.name + " " + picture.layer + ": " + e.what());
        }
    }
    Pages pages = Arrange(pictures, group.pictures);
    pelmora::engine::PackWriter write;
    write(pages);
    // Several builds may share the cache.
    const std::string fresh = file.string() + "." + std::to_string(getpid());
    std::ofstream(fresh, std::ios::binary) << write.Out;
    std::filesystem::rename(fresh, file);
    return pages;
}
