#pragma once
#include <filesystem>
#include <fstream>
#include <string>

inline std::string ReadFile(const std::filesystem::path& file) {
    std::ifstream in(file);
    if (!in) throw std::runtime_error(file.string() + " is missing");
    return {std::istreambuf_iterator<char>(in), {}};
}
