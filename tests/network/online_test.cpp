// The TLS client, the HTTP client and the online script against real servers.
#include <filesystem>
#include <fstream>

#include "exec/core/log.h"
#include "network/online/ssl_client.h"
#include "network/wire.h"
#include "support/exec_scope.h"
#include "support/records_service.h"

namespace fs = std::filesystem;

namespace
{
std::string logged;

class Online : public testing::Test
{
protected:
    Online()
    {
        logged.clear();
        SetPrintfPipe([](const char* line) { logged += line; });
    }
    ~Online() override { SetPrintfPipe(nullptr); }

    void Trust(const cRecordsService& service)
    {
        fs::remove_all("keys");
        service.EquipKeyFolder("keys");
        client.Close();
        client.keyFolder = "keys\\";
        client.settings  = {.address = "localhost", .port = service.Port()};
        ASSERT_TRUE(client.SetUp("Nobody", "", "keys\\"));
    }

    int32_t Send(const std::string& request) { return client.SSLClientSend(request.data(), request.size()); }

    cExecScope exec;
    SSLClient  client;
};

std::optional<std::string> Echo(const std::string& request)
{
    return request;
}

std::function<void(int)> WebPage(std::string answer, std::string* request = nullptr)
{
    return [=](int socket)
    {
        const std::string text = cTcpServer::ReadUntil(socket, "\r\n\r\n");
        if (request)
            *request = text;
        cTcpServer::Write(socket, answer);
    };
}
}

TEST_F(Online, ExchangesRequestsAndResumesItsSession)
{
    const cRecordsService service(Echo, {.name = "Records.HVN.internal"});
    Trust(service);
    const std::string data(300'000, 'd');
    char              out[4] = "---";
    EXPECT_EQ(client.SSLClientSend("\x01>", 2, data.data(), data.size()), 1);
    EXPECT_TRUE(client.GetAnswer() == "\x01>" + data);
    EXPECT_EQ(client.SSLClientRequest("\x02hello", 6, out, 2), 5);
    EXPECT_STREQ(out, "he-");
    EXPECT_EQ(client.SSLClientRequest("\x02", 1, out, 2), 0);
    EXPECT_EQ(client.SSLClientRequest("\xC1no", 3, out, 2), -63);

    const auto exchanges = service.Exchanges();
    EXPECT_EQ(exchanges.at(0).client, "Default");
    EXPECT_TRUE(!exchanges.at(0).resumed && exchanges.at(1).resumed && exchanges.at(3).resumed);
}

TEST_F(Online, ANewAccountsBundleIsSavedPrivatelyAndUsed)
{
    std::string           bundle;
    const cRecordsService service([&](const std::string&) { return "\x05" + bundle; });
    bundle = service.MakeBundle("Jo", "pass");
    Trust(service);
    ASSERT_EQ(Send("CREATE|"), 5);
    EXPECT_EQ(client.SaveAnswerAsBundle("missing\\", "../Jo"), -47);
    ASSERT_EQ(client.SaveAnswerAsBundle("keys\\", "../Jo"), 5);
    EXPECT_EQ(fs::status("keys/.._Jo.p12").permissions(), fs::perms::owner_read | fs::perms::owner_write);

    client.Close();
    EXPECT_FALSE(client.SetUp("../Jo", "wrong", "keys\\"));
    EXPECT_FALSE(client.SetUp("../Jo", "wrong", "keys\\")) << "a failure leaves nothing behind";
    ASSERT_TRUE(client.SetUp("../Jo", "pass", "keys\\"));
    Send("HELLO|");
    EXPECT_EQ(service.Exchanges().back().client, "Jo");
}

TEST_F(Online, EachFaultOfTheServiceGivesItsCode)
{
    using T_OPTIONS = cRecordsService::T_OPTIONS;
    const struct
    {
        T_OPTIONS   options;
        std::string answer;
        int32_t     result;
        const char* logLine;
    } cases[] = {
        {{.vouched = false}, "\x01", -49, "Certificate doesn't verify, X509_V code :18"},
        {{.name = "other.internal"}, "\x01", -49, "Common name (other.internal) doesn't match"},
        {{}, "", -51, ""},
        {{.farewell = false}, "\x01half", -51, ""},
        {{}, std::string(10 << 20, 1), -53, ""},
    };
    for (const auto& test : cases)
    {
        const cRecordsService service([&](const std::string&) { return test.answer; }, test.options);
        Trust(service);
        EXPECT_EQ(Send("ASK|"), test.result) << test.logLine;
        EXPECT_EQ(client.GetAnswer(), "");
        EXPECT_THAT(logged, HasSubstr(test.logLine));
        EXPECT_EQ(service.Exchanges().empty(), test.result == -49) << "a false service is told nothing";
    }
    EXPECT_EQ(Send("ASK|"), -49) << "it is gone";
}

TEST_F(Online, ASilentServiceIsGivenUp)
{
    const cRecordsService service([](const std::string&) { return std::nullopt; });
    Trust(service);

    // On a busy machine the handshake itself may take longer than this patience.
    int32_t result = -49;
    for (client.patience = 50; result == -49 && client.patience < 30'000; client.patience *= 2)
        result = Send("ASK|");
    EXPECT_EQ(result, -51);

    const cTcpServer mute(cTcpServer::StaySilent);
    client.patience      = 50;
    client.settings.port = mute.Port();
    EXPECT_EQ(Send("ASK|"), -49);

    constexpr uint32_t FOR_EVER = 3'600'000;
    client.patience  = FOR_EVER;
    client.isGivenUp = [] { return true; };
    EXPECT_EQ(Send("ASK|"), -49) << "the program ends";
}

TEST_F(Online, AServiceThatAnswersForEverIsGivenUp)
{
    const cRecordsService service(Echo);
    Trust(service);
    const cTcpServer dripping([](int socket)
    {
        const char longRecord[] = "\x16\x03\x03\x40";
        for (const char* next = longRecord; send(socket, next, 1, MSG_NOSIGNAL) == 1; next += *next != 0)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    });
    client.patience      = 200;
    client.settings.port = dripping.Port();
    EXPECT_EQ(Send("ASK|"), -49);
}

TEST_F(Online, TheInstallationsKeysWorkButAServiceMustKnowThem)
{
    const cRecordsService service(Echo);
    fs::remove_all("keys");
    fs::copy(INSTALLATION_FOLDER + "/System/Resources/Auth", "keys");
    service.EquipKeyFolder("keys");
    fs::copy(INSTALLATION_FOLDER + "/System/Resources/Auth/Default.p12", "keys", fs::copy_options::overwrite_existing);
    client.keyFolder = "keys\\";
    client.settings  = {.address = "127.0.0.1", .port = service.Port()};
    ASSERT_TRUE(client.SetUp(nullptr, nullptr, nullptr));
    EXPECT_EQ(logged, "");
    EXPECT_EQ(Send("\x01"), -51);
    EXPECT_THAT(service.Exchanges(), IsEmpty());
}

TEST(Http, GivesOnlyTheScriptOfAGoodAnswer)
{
    const std::pair<std::string, std::optional<std::string>> cases[] = {
        {"HTTP/1.1 200 OK\r\nVia: [::1]\r\n\r\n// top\n[SERVER]\n", "[SERVER]\n"},
        {"HTTP/1.0 404 Not Found\r\n\r\n[not here]", std::nullopt},
        {"HTTP/1.0 200 OK\r\n\r\nno section", std::nullopt},
        {"HTTP/1.0 200 OK\r\n\r\n[" + std::string(90'000, 'x'), std::nullopt},
        {"", std::nullopt},
    };
    for (const auto& [answer, script] : cases)
    {
        std::string request;
        {
            const cTcpServer server(WebPage(answer, &request));
            EXPECT_EQ(cHTTPClient(server.Port(), 30'000).Get("localhost", "a/b.ini"), script);
        }
        EXPECT_EQ(request, "GET http://localhost/a/b.ini HTTP/1.0\r\nUser-Agent:CustomClient/1.0\r\n\r\n");
    }
}

TEST(Http, SaysWhyItFailed)
{
    const cTcpServer                          mute(cTcpServer::StaySilent);
    const std::pair<std::string, const char*> cases[] = {
        {std::string(300, 'h'), "Host or URL string is too long."},
        {"nowhere.invalid", "Host was not found."},
        {AddressText(TestAddress(2)), "Could not connect to server"},
        {"localhost", "The server took too long"},
    };
    cHTTPClient client(mute.Port(), 100);
    for (const auto& [host, error] : cases)
    {
        EXPECT_FALSE(client.Get(host, "a"));
        EXPECT_STREQ(client.GetError(), error);
    }
}

TEST_F(Online, TheScriptIsTheLocalOneOrElseFetched)
{
    _ExecBase.language = 2;
    const std::pair<std::string, std::string> updates[] = {{"https://get.invalid/", "https://get.invalid/2/setup"}, {"file:///bin/", ""}};
    for (const auto& [base, location] : updates)
    {
        const cTcpServer server(WebPage("HTTP/1.0 200 OK\r\n\r\n[SERVER]\nADRESS far.invalid\nPORT 99\n"
                                        "[UPDATE]\nVERSION 1 2 3 4\nUPDATE 0 0 0 0 \"" + base + "\" setup"));
        T_SERVICE_SETTINGS settings;
        ASSERT_TRUE(OnlineScript(&settings, {"localhost", "Other.ini", server.Port()}));
        EXPECT_EQ(settings.address + ":" + std::to_string(settings.port), "far.invalid:99");
        EXPECT_EQ(settings.version, 0x01020304u);
        EXPECT_EQ(settings.updateLocation, location);
    }

    T_SERVICE_SETTINGS settings;
    EXPECT_FALSE(OnlineScript(&settings, {"nowhere.invalid", "Other.ini"}));
    ASSERT_TRUE(OnlineScript(&settings));
    EXPECT_EQ(settings.address, "127.0.0.1");
}
