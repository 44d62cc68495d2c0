#include "spare/remote/http_client.h"

#include <curl/curl.h>
#include <ifaddrs.h>
#include <net/if.h>

#include <algorithm>
#include <sstream>

#include "tasks/interval_updater.h"
#include "tasks/task_helper.h"

namespace pelmora {

namespace {

// "example.com:443"
std::string ServerOf(const std::string& url) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
    curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0);
    std::string server;
    for (const auto part : {CURLUPART_HOST, CURLUPART_PORT}) {
        char* text = nullptr;
        curl_url_get(parts.get(), part, &text, CURLU_DEFAULT_PORT);
        if (text) server += (server.empty() ? "" : ":") + std::string(text);
        curl_free(text);
    }
    return server;
}

}  // namespace

void CookieContainer::SetCookies(const std::string& url, const std::vector<std::string>& cookies) {
    auto& kept = _servers[ServerOf(url)];
    for (const auto& line : cookies) {
        std::istringstream all(line);
        for (std::string cookie; std::getline(all >> std::ws, cookie, ',');) {
            const auto pair = cookie.substr(0, cookie.find(';'));
            const auto equals = pair.find('=');
            if (equals == pair.npos) continue;  // dates have commas, too
            const auto name = pair.substr(0, equals);
            auto known = std::find_if(kept.begin(), kept.end(), [&](const auto& c) { return c.first == name; });
            if (known == kept.end()) known = kept.insert(kept.end(), {name, ""});
            known->second = pair.substr(equals + 1);
        }
    }
}

std::string CookieContainer::GetCookieHeader(const std::string& url) const {
    std::string header;
    if (const auto server = _servers.find(ServerOf(url)); server != _servers.end())
        for (const auto& [name, value] : server->second) header += (header.empty() ? "" : ";") + name + "=" + value;
    return header;
}

void BasicHttpClient::AddCommonHeaders(const std::string& url, Download::Headers& headers) const {
    if (const auto cookies = Cookies->GetCookieHeader(url); !cookies.empty()) headers["Cookie"] = cookies;
    headers.emplace("Content-Type", "application/json");
}

void HttpClientOwnCookies::AddCommonHeaders(const std::string& url, Download::Headers& headers) const {
    headers.erase("Content-Type");
    BasicHttpClient::AddCommonHeaders(url, headers);
}

Task<std::string> BasicHttpClient::SendAsync(std::string url, std::optional<std::string> body,
                                             Download::Headers headers, CancellationToken token) {
    AddCommonHeaders(url, headers);
    Download download(url, headers, std::move(body));
    const auto& clock = Scheduler::Current();
    const auto start = clock.Now();
    bool late = false;
    co_await WaitUntil([&] {
        return token.IsCancellationRequested() || download.IsDone() || (late = clock.Now() - start > Timeout.Current());
    });
    if (late) {
        Timeout.Increment();
        throw TimeoutException(url + " does not answer");
    }
    Timeout.Reset();
    token.ThrowIfCancellationRequested();
    download.ThrowUnlessAccepted();
    OnResponse(download.Bytes());
    Cookies->SetCookies(url, download.Cookies());
    co_return download.Bytes();
}

NetworkReachability GetNetworkReachability() {
    auto found = NetworkReachability::NotReachable;
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return found;
    for (const auto* one = all; one; one = one->ifa_next) {
        const bool connected = one->ifa_addr &&
                               (one->ifa_addr->sa_family == AF_INET || one->ifa_addr->sa_family == AF_INET6) &&
                               one->ifa_flags & IFF_RUNNING && !(one->ifa_flags & IFF_LOOPBACK);
        const std::string_view name = one->ifa_name;
        if (connected)
            found = std::max(found, name.starts_with("ww") || name.starts_with("ppp") ? NetworkReachability::Mobile
                                                                                      : NetworkReachability::Wifi);
    }
    freeifaddrs(all);
    return found;
}

Subscription ObserveNetworkReachability(TimeSpan interval, std::function<void(NetworkReachability)> handler) {
    auto look = [handler = std::move(handler), last = std::optional<NetworkReachability>()]() mutable {
        const auto now = GetNetworkReachability();
        if (std::exchange(last, now) != now) handler(now);
        return std::optional<IntervalUpdateOptions>();
    };
    return IntervalUpdater::Start(std::move(look), interval, ErrorHandlingMethod::Ignore, false);
}

}  // namespace pelmora
