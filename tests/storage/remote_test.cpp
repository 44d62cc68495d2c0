#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <mutex>
#include <sstream>
#include <thread>

#include "engine/engine.h"
#include "masterdata/language.h"
#include "spare/remote/cipher.h"
#include "spare/remote/http_client.h"
#include "spare/remote/preference_storage.h"
#include "spare/remote/resource_loader.h"
#include "storage/resource_loader_exception.h"
#include "storage/resource_provider.h"
#include "storage/temporary_folder.h"

namespace pelmora {
namespace {

// Answers on the loopback address, one request after another, and remembers them.
class Server {
public:
    // Gets the request and gives the whole answer; an empty one hangs up.
    explicit Server(std::function<std::string(const std::string&)> answer) : _answer(std::move(answer)) {
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof address;
        _socket = socket(AF_INET, SOCK_STREAM, 0);
        if (bind(_socket, reinterpret_cast<sockaddr*>(&address), size) || listen(_socket, 8) ||
            getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size))
            std::abort();
        _url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
        _thread = std::thread([this] { Serve(); });
    }
    ~Server() {
        shutdown(_socket, SHUT_RDWR);
        _thread.join();
        close(_socket);
    }
    const std::string& Url() const { return _url; }
    std::vector<std::string> Requests() {
        const std::lock_guard lock(_sync);
        return _requests;
    }

private:
    void Serve() {
        for (int peer; (peer = accept(_socket, nullptr, nullptr)) >= 0; close(peer)) {
            std::string request;
            char bytes[4096];
            for (size_t whole = 0; !whole || request.size() < whole;) {
                const auto got = read(peer, bytes, sizeof bytes);
                if (got <= 0) break;
                request.append(bytes, size_t(got));
                const auto head = request.find("\r\n\r\n");
                if (whole || head == request.npos) continue;
                const auto length = request.find("Content-Length: ");
                whole = head + 4 + (length < head ? std::stoul(request.substr(length + 16)) : 0);
            }
            const auto answer = _answer(request);
            {
                const std::lock_guard lock(_sync);
                _requests.push_back(request);
            }
            if (!answer.empty() && write(peer, answer.data(), answer.size()) < 0) continue;
        }
    }
    std::function<std::string(const std::string&)> _answer;
    std::string _url;
    int _socket;
    std::mutex _sync;
    std::vector<std::string> _requests;
    std::thread _thread;
};

std::string Ok(const std::string& body, const std::string& headers = "") {
    return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" + headers + "\r\n" + body;
}

struct Remote : testing::Test {
    template <class T>
    Task<T> End(Task<T> task) {
        while (!task.IsCompleted()) {
            engine.Tick();
            usleep(2000);
        }
        return task;
    }
    engine::Engine engine;
    TemporaryFolder temporary;
    std::shared_ptr<LocalFolderStorage> storage = std::make_shared<LocalFolderStorage>(temporary.Path);
};

TEST_F(Remote, CookiesGoBackToTheServerThatSetThem) {
    Server server([](const std::string&) {
        return Ok("hello",
                  "Set-Cookie: token=a2V5==; Expires=Wed, 09 Jun 2027 10:18:14 GMT; Path=/\r\nset-cookie: "
                  "b=1; Expires=Wed, 09 Jun 2027 10:18:14 GMT, c=3; Path=/\r\nSet-Cookie: b=2\r\nSet-Cookie: "
                  "broken\r\n");
    });
    Server other([](const std::string&) { return Ok(""); });
    BasicHttpClient client;
    HttpClientOwnCookies another;
    another.Cookies = client.Cookies;
    EXPECT_EQ(End(client.GetAsync(server.Url() + "/first")).Result(), "hello");
    End(another.PostAsync(server.Url() + "/second", "{}", {{"X-Own", "yes"}})).Result();
    End(client.GetAsync(other.Url())).Result();
    const auto first = server.Requests().at(0), second = server.Requests().at(1);
    EXPECT_EQ(first.find("Cookie"), first.npos);
    for (const char* line : {"POST /second HTTP", "Cookie: token=a2V5==;b=2;c=3\r\n",
                             "Content-Type: application/json\r\n", "X-Own: yes\r\n", "\r\n\r\n{}"})
        EXPECT_NE(second.find(line), second.npos) << line;
    EXPECT_EQ(other.Requests().at(0).find("Cookie"), second.npos);
}

TEST_F(Remote, OnlyTheBasicClientKeepsTheCallersContentType) {
    Server server([](const std::string&) { return Ok(""); });
    BasicHttpClient basic;
    HttpClientOwnCookies own;
    for (BasicHttpClient* client : {&basic, static_cast<BasicHttpClient*>(&own)})
        End(client->PostAsync(server.Url(), "{}", {{"Content-Type", "text/plain"}})).Result();
    EXPECT_NE(server.Requests().at(0).find("Content-Type: text/plain\r\n"), std::string::npos);
    EXPECT_NE(server.Requests().at(1).find("Content-Type: application/json\r\n"), std::string::npos);
}

TEST_F(Remote, FailuresTellWhetherTryingAgainMayHelp) {
    Server server([](const std::string& request) {
        return request.starts_with("GET /gone") ? "HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n" : "";
    });
    BasicHttpClient client;
    const auto failure = [&](const std::string& url) {
        try {
            End(client.GetAsync(url)).Result();
        } catch (const HttpClientException& e) {
            return std::pair(e.ExceptionType, e.CanRetry);
        }
        return std::pair(HttpClientExceptionType::Others, false);
    };
    using enum HttpClientExceptionType;
    EXPECT_EQ(failure(server.Url() + "/gone"), std::pair(UnexpectedConnection, false));
    EXPECT_EQ(failure(server.Url() + "/hangs-up"), std::pair(OutOfSignalArea, true));
    EXPECT_EQ(failure("file:///etc/hostname"), std::pair(OutOfSignalArea, true));
    const auto error = ToStringRecursive(End(client.GetAsync(server.Url() + "/hangs-up")).Exception());
    EXPECT_EQ(std::ranges::count(error, '\n'), 3) << error;  // the address, what happened, what the transfer said
    EXPECT_FALSE(error.ends_with("\n\n"));
}

TEST_F(Remote, PatienceGrowsWhileAServerIsSlow) {
    std::atomic<bool> answers = false;
    Server server([&](const std::string&) {
        while (!answers) usleep(1000);
        return Ok("late");
    });
    BasicHttpClient client;
    EXPECT_THROW(End(client.GetAsync(server.Url())).Result(), TimeoutException);
    EXPECT_EQ(client.Timeout.Current(), TimeSpan::FromSeconds(20));
    EXPECT_THROW(End(DownloadLoader({.Url = server.Url() + "/a"}, TimeSpan::FromSeconds(1)).LoadAsync()).Result(),
                 TimeoutException);
    answers = true;
    EXPECT_EQ(End(client.GetAsync(server.Url())).Result(), "late");
    EXPECT_EQ(client.Timeout.Current(), TimeSpan::FromSeconds(10));

    client.Timeout.Increment();
    CancellationTokenSource source;
    const auto dropped = client.GetAsync(server.Url(), {}, source.Token());
    source.Cancel();
    EXPECT_EQ(End(dropped).Status(), TaskStatus::Cancelled);
    EXPECT_EQ(client.Timeout.Current(), TimeSpan::FromSeconds(10));
}

TEST_F(Remote, ResourcesAreDownloadedOnceAndChecked) {
    Server server([](const std::string&) { return Ok("hello"); });
    const ResourceInfo info{.Hash = "5D41402ABC", .Url = server.Url() + "/files/greeting?v=1"};
    storage->Write("greeting", "");  // no folder yet
    storage->Delete("greeting");
    storage->OpenFolder("greeting")->Write("0123.cache", "an older version");
    float progress = 0;
    const auto download = DownloadLoader(info, {}, [&](float now) { progress = now; });
    for (int i = 0; i < 2; i++) EXPECT_EQ(End(StoragedResourceLoader(download, storage).LoadAsync()).Result(), "hello");
    EXPECT_EQ(progress, 1);
    EXPECT_EQ(server.Requests().size(), 1u);
    EXPECT_NE(server.Requests()[0].find("greeting?v=1&time="), std::string::npos);
    EXPECT_EQ(storage->OpenFolder("greeting")->GetFiles(), std::vector{temporary.Path + "/greeting/5D41402ABC.cache"});

    auto wrong = info;
    wrong.Hash = "5d41402abd";
    wrong.Version = "7";
    EXPECT_EQ(ToStringRecursive(End(StoragedResourceLoader(DownloadLoader(wrong), storage).LoadAsync()).Exception()),
              "\r\nFilePath: 'greeting/5d41402abd.cache'\r\nStorage is not null: 'True'\r\n"
              "Storage type is: 'LocalFolderStorage'\r\nSerializer is not null: 'False'\r\nSerializer type is: ''\r\n"
              "Data is not null: 'True'\r\nBuffer is not null: 'True'\r\n\n"
              "ダウンロードしたリソースのバージョンが異なります。\r\n  ResourceInfo.Version: '7'\r\n"
              "  ComputedHash: '5d41402abc4b2a76b9719d911017c592'\n" +
                  wrong.Url + "\n");
    EXPECT_TRUE(storage->OpenFolder("greeting")->GetFiles().empty());

    using namespace std::literals;
    for (const auto& [url, hash] : {std::pair("http://x/.."s, ""s),
                                    {"http://x/"s, ""s},
                                    {"http://x/.?a"s, ""s},
                                    {"http://x/..\0"s, ""s},
                                    {"http://x/a"s, "../../b"s},
                                    {"http://x/a"s, "..\0"s}})
        EXPECT_THROW(ToFilePath({.Hash = hash, .Url = url}), ResourceLoaderException) << url;
}

TEST_F(Remote, RecordsAreKeptInTheirStoredForm) {
    int loads = 0;
    const ResourceLoader<PlatformId> loader{{.Url = "http://x/board"},
                                            [&] { return loads++, FromResult(PlatformId{{}, "dungeon-2"}); }};
    for (int i = 0; i < 2; i++)
        EXPECT_EQ(StoragedResourceLoader(JsonSerializerFactory(), loader, storage).LoadAsync().Result().ItemId,
                  "dungeon-2");
    EXPECT_EQ(loads, 1);
}

TEST_F(Remote, APreloadAsksBeforeItGivesUp) {
    std::atomic<int> left = 4;
    Server server([&](const std::string&) { return left-- > 0 ? "" : Ok("hello"); });
    AssetBundlePreloader preloader({{.Url = server.Url() + "/a"}, {.Url = server.Url() + "/b"}}, storage);
    int asked = 0;
    const auto confirm = [&](ConfirmRetryArg arg) { return asked = arg.RetryCount, FromResult(true); };
    std::vector<float> progress;
    End(preloader.PreloadAllAsync(3, confirm, {}, [&](float now) { progress.push_back(now); })).Result();
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(progress, (std::vector<float>{0, 0.5f}));
    EXPECT_EQ(preloader.LoadingInfo.Value(), (Fraction<int>{2, 2}));
    EXPECT_TRUE(AssetBundlePreloader(preloader.TargetResources, storage).TargetResources.empty());

    left = 100;
    AssetBundlePreloader lost({{.Url = server.Url() + "/c"}}, storage);
    EXPECT_THROW(End(lost.PreloadAllAsync(2)).Result(), ResourceLoaderException);
    EXPECT_EQ(left, 98);
}

TEST_F(Remote, PicturesAreDecodedAndTheirPlaceholdersRefused) {
    const std::string picture = engine::Assets(BINARY_DIR "/assets").Page(0);
    const std::string dot("GIF89a\1\0\1\0\x80\0\0\0\0\0\xff\xff\xff,\0\0\0\0\1\0\1\0\0\2\2D\1\0;", 35);
    Server server([&](const std::string& request) { return Ok(request.starts_with("GET /dot") ? dot : picture); });
    const auto load = [&](std::string name, std::string type) {
        const auto loader = GetLoader({.Url = server.Url() + name, .ContentType = type}, storage);
        return std::any_cast<BitmapRef>(End(loader->LoadAsync()).Result());
    };
    const auto page = load("/page.png", "image/png");
    ASSERT_TRUE(page);
    EXPECT_EQ(page->pixels.size(), size_t(page->width * page->height * 4));
    EXPECT_EQ(load("/dot", "image/gif"), nullptr);
    EXPECT_EQ(server.Requests().size(), 6u);
    EXPECT_FALSE(GetLoader({.Url = "http://x/a", .ContentType = "image/PNG"}, storage));
}

TEST_F(Remote, BundlesOpenPlainOrEnciphered) {
    std::ifstream real(BINARY_DIR "/assets/AssetBundles/Linux/Linux", std::ios::binary);
    const std::string bundle{std::istreambuf_iterator<char>(real), {}}, password = "open sesame", salt = "saltsalt";
    const std::string plain = temporary.Path + "/plain", chained = temporary.Path + "/chained",
                      counted = temporary.Path + "/counted";
    storage->Write("plain", bundle);

    unsigned char key[32];
    PKCS5_PBKDF2_HMAC_SHA1(password.data(), int(password.size()), reinterpret_cast<const unsigned char*>(salt.data()),
                           8, 1000, 32, key);
    std::string out(bundle.size() + 16, '\0');
    int first = 0, rest = 0;
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                                 EVP_CIPHER_CTX_free);
    EVP_EncryptInit_ex(cipher.get(), EVP_aes_128_cbc(), nullptr, key, key + 16);
    EVP_EncryptUpdate(cipher.get(), reinterpret_cast<unsigned char*>(out.data()), &first,
                      reinterpret_cast<const unsigned char*>(bundle.data()), int(bundle.size()));
    EVP_EncryptFinal_ex(cipher.get(), reinterpret_cast<unsigned char*>(out.data()) + first, &rest);
    storage->Write("chained", std::string_view(out).substr(0, size_t(first + rest)));

    storage->Write("counted", "");
    SeekableAesStream(std::make_unique<std::fstream>(counted, std::ios::in | std::ios::out | std::ios::binary),
                      password, salt)
        << bundle << std::flush;
    EXPECT_EQ(storage->Read("counted").size(), bundle.size());
    EXPECT_NE(storage->Read("counted"), bundle);

    for (const auto& loader :
         {LocalAssetBundleLoader(plain), LocalAssetBundleStreamLoader(plain),
          LocalAssetBundleLoader(chained, password, salt), LocalAssetBundleStreamLoader(counted, password, salt)}) {
        engine::Assets assets("");
        End(AddAssetBundleAsync(assets, loader)).Result();
        AssetBundleResourceProvider provider("", &assets);
        EXPECT_EQ(*provider.LoadAsync<std::string>("AssetBundleManifest").Result(), "pelmora\n");
        EXPECT_FALSE(provider.LoadAsync<std::string>("missing"));
    }
    EXPECT_ANY_THROW(End(LocalAssetBundleLoader(chained, "wrong", salt).LoadAsync()).Result());
    EXPECT_THROW(AesDecrypt(out, password, "7 bytes"), std::invalid_argument);
}

TEST(Cipher, AnyByteCanBeReadByItself) {
    std::string plain(100, '\0');
    for (size_t i = 0; i < plain.size(); i++) plain[i] = char(i);
    auto base = std::make_unique<std::stringstream>();
    auto& bytes = *base;
    SeekableAesStream stream(std::move(base), "password", "saltsalt");
    stream << plain;
    for (const size_t at : {17, 0, 15, 99, 30}) {
        char two[2] = {};
        stream.clear();
        stream.seekg(std::streamoff(at)).read(two, 2);
        EXPECT_EQ(two[0], plain[at]);
        if (at < 99) EXPECT_EQ(two[1], plain[at + 1]);
    }
    EXPECT_EQ(bytes.str().size(), plain.size());
}

TEST_F(Remote, PreferencesHoldBytesAsTexts) {
    PreferenceStorage preferences(storage, "Root");
    const auto options = preferences.OpenFolder("Option");
    for (const std::string& bytes :
         {std::string("\0\xff\x01", 3), std::string("a"), std::string("ab"), std::string()}) {
        options->Write("config.dat", bytes);
        EXPECT_EQ(options->Read("config.dat"), bytes);
    }
    options->Write("config.dat", "hello");
    EXPECT_EQ(storage->Read("Root_Option_config.dat"), "aGVsbG8=");
    for (const char* text : {"aGV=bG8=", "aGVsbG8", "aGVsb==="}) {
        storage->Write("Root_Option_config.dat", text);
        EXPECT_ANY_THROW(options->Read("config.dat")) << text;
    }
    options->Delete("config.dat");
    EXPECT_FALSE(options->Exists("config.dat"));
    EXPECT_EQ(options->Read("config.dat"), "");
}

}  // namespace
}  // namespace pelmora
