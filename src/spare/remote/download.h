// One request over HTTP or HTTPS. It moves on whenever somebody asks whether it is done; letting go of it ends it.
#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "tasks/errors.h"

namespace pelmora {

class Download {
public:
    using Headers = std::map<std::string, std::string>;
    explicit Download(const std::string& url, const Headers& headers = {}, std::optional<std::string> body = {});
    ~Download();
    Download(const Download&) = delete;

    bool IsDone();
    float Progress() const;  // from 0 to 1; 0 until the end when the server doesn't tell the size
    const std::string& Bytes() const { return _bytes; }
    const std::vector<std::string>& Cookies() const { return _cookies; }  // as the server set them
    void ThrowUnlessAccepted() const;  // HttpClientException: out of the signal area, or another answer than 200

private:
    static size_t ReadHeader(char* line, size_t size, size_t count, void* self);
    std::string _url, _body, _bytes, _status, _error;
    std::vector<std::string> _cookies;
    struct Request;
    std::unique_ptr<Request> _request;
};

}  // namespace pelmora
