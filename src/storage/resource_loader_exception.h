#pragma once
#include <stdexcept>
#include <string>

namespace pelmora {

// A resource could not be loaded.
struct ResourceLoaderException : std::runtime_error {
    // The message is followed by a line with the address.
    ResourceLoaderException(const std::string& message, const std::string& url)
        : std::runtime_error(message + "\n" + url), Url(url) {}
    // For std::throw_with_nested: the message is that of the cause.
    ResourceLoaderException(const std::exception& cause, std::string url)
        : std::runtime_error(cause.what()), Url(std::move(url)) {}
    std::string Url;
};

}  // namespace pelmora
