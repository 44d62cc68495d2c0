#include "spare/remote/download.h"

#include <curl/curl.h>
#include <strings.h>

namespace pelmora {

struct Download::Request {
    CURLM* all = curl_multi_init();
    CURL* one = curl_easy_init();
    curl_slist* headers = nullptr;
    bool done = false;
    ~Request() {
        curl_multi_remove_handle(all, one);
        curl_easy_cleanup(one);
        curl_multi_cleanup(all);
        curl_slist_free_all(headers);
    }
};

Download::Download(const std::string& url, const Headers& headers, std::optional<std::string> body)
    : _url(url), _body(body.value_or("")), _request(std::make_unique<Request>()) {
    CURL* one = _request->one;
    for (const auto& [name, value] : headers)
        _request->headers = curl_slist_append(_request->headers, (name + ": " + value).c_str());
    curl_easy_setopt(one, CURLOPT_URL, _url.c_str());
    curl_easy_setopt(one, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(one, CURLOPT_HTTPHEADER, _request->headers);
    curl_easy_setopt(one, CURLOPT_NOSIGNAL, 1L);
    if (body) {
        curl_easy_setopt(one, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(_body.size()));
        curl_easy_setopt(one, CURLOPT_POSTFIELDS, _body.data());
    }
    curl_easy_setopt(one, CURLOPT_HEADERFUNCTION, ReadHeader);
    curl_easy_setopt(one, CURLOPT_HEADERDATA, this);
    curl_write_callback append = [](char* bytes, size_t size, size_t count, void* to) {
        static_cast<std::string*>(to)->append(bytes, size * count);
        return size * count;
    };
    curl_easy_setopt(one, CURLOPT_WRITEFUNCTION, append);
    curl_easy_setopt(one, CURLOPT_WRITEDATA, &_bytes);
    curl_multi_add_handle(_request->all, one);
}
Download::~Download() = default;

size_t Download::ReadHeader(char* line, size_t size, size_t count, void* self) {
    auto& download = *static_cast<Download*>(self);
    std::string text(line, size * count);
    text.erase(text.find_last_not_of("\r\n") + 1);
    constexpr std::string_view cookie = "set-cookie:";
    if (text.starts_with("HTTP/")) {
        download._status = text;
    } else if (strncasecmp(text.c_str(), cookie.data(), cookie.size()) == 0) {
        const auto start = text.find_first_not_of(' ', cookie.size());
        if (start != text.npos) download._cookies.push_back(text.substr(start));
    }
    return size * count;
}

bool Download::IsDone() {
    if (_request->done) return true;
    int running = 0;
    curl_multi_perform(_request->all, &running);
    if (running) return false;
    int left = 0;
    if (const auto* message = curl_multi_info_read(_request->all, &left); message && message->data.result != CURLE_OK)
        _error = curl_easy_strerror(message->data.result);
    return _request->done = true;
}

float Download::Progress() const {
    curl_off_t size = 0;
    curl_easy_getinfo(_request->one, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &size);
    return _request->done ? 1 : size > 0 ? float(_bytes.size()) / float(size) : 0;
}

void Download::ThrowUnlessAccepted() const {
    using enum HttpClientExceptionType;
    const auto fail = [&](const HttpClientException& error) {  // the log also gets what the transfer itself said
        try {
            throw std::runtime_error(_error);
        } catch (...) {
            std::throw_with_nested(error);
        }
    };
    if (_status.empty())
        fail({"電波が届かない環境にいます。電波状況を確認してください。", _url, OutOfSignalArea, true});
    long code = 0;
    curl_easy_getinfo(_request->one, CURLINFO_RESPONSE_CODE, &code);
    if (code != 200) fail({"想定外の通信エラー status: " + _status, _url, UnexpectedConnection, false});
    if (!_error.empty()) throw HttpClientException(_error, _url, Others, true);
}

}  // namespace pelmora
