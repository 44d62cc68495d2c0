#pragma once
#include <stdexcept>
#include <string>

namespace pelmora {

// A resource could not be loaded. What caused it, if anything did, is nested inside.
struct ResourceLoaderException : std::runtime_error {
    ResourceLoaderException(const std::string& message, std::string url)
        : std::runtime_error(message), Url(std::move(url)) {}
    std::string Url;
};

}  // namespace pelmora
