#include "network/online/ssl_client.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "exec/core/log.h"
#include "host/files/files.h"
#include "host/net/lookup.h"
#include "host/threads/clock.h"

namespace
{
constexpr size_t LARGEST_ANSWER = 10 << 20;     // bytes; one that reaches it is taken as cut

using T_BYTES = std::vector<uint8_t>;

T_BYTES ReadKeyFile(const std::string& path)
{
    T_BYTES bytes;
    ReadWholeFile(path.c_str(), &bytes);
    return bytes;
}

std::string ReadSecret(const std::string& path)
{
    const T_BYTES     bytes = ReadKeyFile(path);
    const std::string text(bytes.begin(), bytes.end());
    return text.substr(0, text.find_first_of("\r\n"));
}

// An account may be called "Ann/Bob".
std::string BundlePath(const char* folder, const char* userName)
{
    if (!folder || !userName)
        return "";
    std::string name = userName;
    std::ranges::replace_if(name, [](char character) { return strchr("\\/:", character); }, '_');
    return folder + name + ".p12";
}

void LogTlsErrors()
{
    const std::string lines = TakeTlsErrors();
    AppendToFile(GetLogFilePath().c_str(), lines.data(), lines.size());
}

void LogSetUpFailure(TlsSetUp failure)
{
    switch (failure)
    {
    case TlsSetUp::BadAuthorities: myprintf(0, "Can't read CA list"); break;
    case TlsSetUp::BadCertificate: myprintf(0, "Can't read certificate file"); break;
    case TlsSetUp::BadKey:         myprintf(0, "Can't read key file"); break;
    default:                       LogTlsErrors(); break;
    }
}
}

bool SSLClient::SetUp(const char* userName, const char* passPhrase, const char* folder)
{
    if (m_tls.IsSetUp())
        return true;

    T_BYTES           bundle;
    const std::string ownPath = BundlePath(folder, userName);
    const bool        own     = !ownPath.empty() && ReadWholeFile(ownPath.c_str(), &bundle) && !bundle.empty();
    if (!own)
        bundle = ReadKeyFile(keyFolder + "Default.p12");
    const std::string secret = !own ? ReadSecret(keyFolder + "ExecCrypto_RW.secret") : passPhrase ? passPhrase : "";

    const TlsSetUp result = m_tls.SetUp(bundle, secret.c_str(), ReadKeyFile(keyFolder + "CA_CertList.pem"));
    if (result != TlsSetUp::Done)
    {
        LogSetUpFailure(result);
        return false;
    }

    const T_BYTES group = ReadKeyFile(keyFolder + "dhparam1024.pem");
    if (group.empty())
        myprintf(0, "Couldn't open DH file");
    else if (!m_tls.SetKeyExchangeGroup(group))
        myprintf(0, "Couldn't set DH parameters");
    return true;
}

void SSLClient::Close()
{
    m_tls.Release();
    m_answer  = std::string();
    m_message = "";
}

bool SSLClient::IsOver(uint32_t start) const
{
    return GetHostMilliseconds() - start >= patience || (isGivenUp && isGivenUp());
}

bool SSLClient::Connect()
{
    const auto                    isOver  = [this, start = GetHostMilliseconds()] { return IsOver(start); };
    const std::optional<uint32_t> address = FindHostAddress(settings.address, isOver);
    const TlsConnect result = address ? m_tls.Connect(*address, settings.port, SERVICE_HOST_NAME, patience, isOver) : TlsConnect::Unreachable;
    if (result == TlsConnect::HandshakeFailed)
        myprintf(0, "SSL connect error %s", TakeTlsErrors().c_str());
    else if (result == TlsConnect::NotTrusted)
        myprintf(0, "Certificate doesn't verify, X509_V code :%d", m_tls.GetVerifyCode());
    else if (result == TlsConnect::WrongName)
        myprintf(0, "Common name (%s) doesn't match host name (%s)", m_tls.GetPeerName().c_str(), SERVICE_HOST_NAME);
    return result == TlsConnect::Done;
}

int32_t SSLClient::Fail(T_ONLINE_RESULT result, const char* message)
{
    m_tls.Disconnect();
    m_answer.clear();
    m_message = message;
    return result;
}

int32_t SSLClient::ReceiveAnswer()
{
    char    piece[16 << 10];
    int32_t length = 0;
    while (m_answer.size() < LARGEST_ANSWER && (length = m_tls.Receive(piece, sizeof(piece))) > 0)
        m_answer.append(piece, size_t(length));

    if (m_answer.size() >= LARGEST_ANSWER)
        return Fail(ONLINE_NOT_SENT, "Internal buffer is too small !");
    if (length != TCP_CLOSED || m_answer.empty())
        return Fail(ONLINE_NOT_RECEIVED, "Could not receive server data");
    m_tls.Disconnect();
    return static_cast<int8_t>(m_answer[0]);
}

int32_t SSLClient::SSLClientSend(const void* request, size_t length)
{
    m_answer.clear();
    m_message = "";
    if (!Connect())
        return Fail(ONLINE_NOT_CONNECTED, "Could not connect to server");
    if (!m_tls.Send(request, length))
        return Fail(ONLINE_NOT_SENT, "Message not sent");

    // A service that has answered and gone already doesn't take the farewell; its answer counts all the same.
    if (!m_tls.FinishSending())
        m_message = "Shutdown failed";
    return ReceiveAnswer();
}

int32_t SSLClient::SSLClientSend(const void* header, size_t headerLength, const void* data, size_t dataLength)
{
    std::string request(static_cast<const char*>(header), headerLength);
    request.append(static_cast<const char*>(data), dataLength);
    return SSLClientSend(request.data(), request.size());
}

int32_t SSLClient::SSLClientRequest(const void* request, size_t length, void* out, size_t outSize)
{
    const int32_t status = SSLClientSend(request, length);
    if (status < 0)
        return status;
    m_answer.copy(static_cast<char*>(out), outSize, 1);
    return int32_t(m_answer.size() - 1);
}

int32_t SSLClient::SaveAnswerAsBundle(const char* folder, const char* userName)
{
    const std::string   path = BundlePath(folder, userName);
    const cPrivateFiles ownerAlone;
    if (m_answer.size() > 1 && !path.empty() && WriteWholeFile(path.c_str(), m_answer.data() + 1, m_answer.size() - 1))
        return ONLINE_BUNDLE_SAVED;
    m_message = "Could not save pkcs12 file";
    return ONLINE_BUNDLE_NOT_SAVED;
}
