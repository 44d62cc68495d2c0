#include "text.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

namespace pelmora::sound {

Line::Line(std::string_view whole) : text(whole.substr(0, whole.find("//"))) {
    std::istringstream in(text);
    for (std::string word; in >> word;) {
        if (const auto sign = word.find('='); sign != std::string::npos)
            _options[word.substr(0, sign)] = word.substr(sign + 1);
        else
            words.push_back(word);
    }
}

const std::string& Line::Word(size_t index) const {
    if (index >= words.size()) throw std::runtime_error("something is missing after " + words.back());
    return words[index];
}

double Line::Take(const std::string& option, double otherwise) {
    const auto found = _options.extract(option);
    return found ? Number(found.mapped()) : otherwise;
}

int Line::TakeKey(const std::string& option, int otherwise) {
    const auto found = _options.extract(option);
    return found ? Key(found.mapped()) : otherwise;
}

void Line::End() const {
    if (!_options.empty()) throw std::runtime_error("no such option: " + _options.begin()->first);
}

void ReadLines(const std::filesystem::path& file, const std::function<void(Line&)>& read) {
    std::istringstream in(ReadFile(file));
    int number = 0;
    for (std::string text; std::getline(in, text);) {
        ++number;
        Line line(text);
        if (line.words.empty()) continue;
        try {
            read(line);
            line.End();
        } catch (const std::exception& error) {
            throw std::runtime_error(file.string() + ":" + std::to_string(number) + ": " + error.what());
        }
    }
}

std::string ReadFile(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    if (!in) throw std::runtime_error(file.string() + ": cannot be read");
    std::ostringstream text;
    text << in.rdbuf();
    return text.str();
}

int Key(std::string_view note) {
    static constexpr int steps[] = {9, 11, 0, 2, 4, 5, 7};  // a to g
    if (note.empty() || note[0] < 'a' || note[0] > 'g') throw std::runtime_error("no note: " + std::string(note));
    int key = steps[note[0] - 'a'];
    size_t at = 1;
    for (; at < note.size() && (note[at] == '#' || note[at] == 'b'); ++at) key += note[at] == '#' ? 1 : -1;
    if (at + 1 != note.size() || note[at] < '0' || note[at] > '9')
        throw std::runtime_error("no octave: " + std::string(note));
    return key + 12 * (note[at] - '0' + 1);
}

std::string NoteName(int key) {
    static constexpr const char* names[] = {"c", "c#", "d", "eb", "e", "f", "f#", "g", "g#", "a", "bb", "b"};
    return names[key % 12] + std::to_string(key / 12 - 1);
}

double Number(const std::string& text) {
    size_t used = 0;
    double value = 0;
    try {
        value = std::stod(text, &used);
    } catch (const std::exception&) {
    }
    if (used == 0 || used != text.size()) throw std::runtime_error("no number: " + text);
    return value;
}

uint64_t Hash(std::string_view text, uint64_t seed) {
    for (const char c : text) seed = (seed ^ static_cast<unsigned char>(c)) * 0x100000001b3u;
    return seed;
}

}  // namespace pelmora::sound
