// Asks a server, keeps its cookies and gives up after a while: later, when it has lately had to wait.
//     BasicHttpClient client;
//     const std::string answer = co_await client.PostAsync("https://example.com/score", json);
#pragma once
#include <functional>
#include <iostream>
#include <map>
#include <string>
#include <vector>

#include "spare/remote/download.h"
#include "tasks/task.h"

namespace pelmora {

// Each server gets back what it set itself, whatever the path.
class CookieContainer {
public:
    // Lines such as "a=1; Path=/, b=2".
    void SetCookies(const std::string& url, const std::vector<std::string>& cookies);
    std::string GetCookieHeader(const std::string& url) const;  // "a=1;b=2", oldest name first

private:
    std::map<std::string, std::vector<std::pair<std::string, std::string>>> _servers;
};

class BasicHttpClient {
public:
    virtual ~BasicHttpClient() = default;
    Task<std::string> GetAsync(std::string url, Download::Headers headers = {}, CancellationToken token = {}) {
        return SendAsync(std::move(url), std::nullopt, std::move(headers), std::move(token));
    }
    Task<std::string> PostAsync(std::string url, std::string body, Download::Headers headers = {},
                                CancellationToken token = {}) {
        return SendAsync(std::move(url), std::move(body), std::move(headers), std::move(token));
    }
    AdaptiveInterval Timeout{TimeSpan::FromSeconds(10), TimeSpan::FromSeconds(10), TimeSpan::FromSeconds(60)};
    std::shared_ptr<CookieContainer> Cookies = std::make_shared<CookieContainer>();  // clients may share them

protected:
    virtual void AddCommonHeaders(const std::string& url, Download::Headers& headers) const;
    virtual void OnResponse(const std::string&) {}  // with every accepted answer

private:
    Task<std::string> SendAsync(std::string url, std::optional<std::string> body, Download::Headers headers,
                                CancellationToken token);
};

// Always sends "Content-Type: application/json", whatever the caller has set.
class HttpClientOwnCookies : public BasicHttpClient {
public:
    HttpClientOwnCookies() { std::clog << "HttpClientOwnCookies\n"; }

protected:
    void AddCommonHeaders(const std::string& url, Download::Headers& headers) const override;
};

enum class NetworkReachability : int32_t { NotReachable = 0, Mobile = 1, Wifi = 2 };
NetworkReachability GetNetworkReachability();
// Polls at the interval, and reports the first state and every change.
Subscription ObserveNetworkReachability(TimeSpan interval, std::function<void(NetworkReachability)> handler);

}  // namespace pelmora
