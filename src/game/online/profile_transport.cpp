/*
 * Builds each request as one line of text, hands it to the SSL client and cuts the answer into
 * bytes or fields; it also keeps the account's name and password in an enciphered file. Setup
 * comes first, since the folders it notes are used by the other calls, then Connect, then any
 * number of requests, and Idle closes the connection. The client holds one answer at a time, so it
 * has to be picked up before the next request.
 */
#include "game/online/profile_transport.h"

#include <algorithm>
#include <utility>

#include "exec/exec_base.h"
#include "exec/file/crypt.h"
#include "exec/file/file.h"
#include "host/files/files.h"

namespace
{
constexpr char     PASS_FILE[] = "Enc_Pass.txt";    // the account's name, a line break and its password, enciphered
// Reading, measuring and writing the file must all use the same value.
constexpr uint32_t PASS_CIPHER = 2;

std::string Deciphered(const std::vector<uint8_t>& blocks)
{
    std::string text(blocks.size(), 0);
    // Goes in as the room there is and comes back as the length of the text, which may be shorter
    // than the blocks.
    size_t      size = text.size();
    return DecryptBlocks(&_ExecBase.crypto, blocks.data(), blocks.size(), text.data(), &size, PASS_CIPHER) ? text.substr(0, size) : "";
}
}

bool ProfileTransport::Setup(const std::string& keyFolder, const std::string& userFolder)
{
    Idle();
    m_client.keyFolder = keyFolder;
    m_userFolder       = userFolder;

    std::vector<uint8_t> blocks;
    // The folder and the file name are joined as they are, so the folder must end with its
    // separator.
    const std::string    text = ReadWholeFile((userFolder + PASS_FILE).c_str(), &blocks) && !blocks.empty() ? Deciphered(blocks) : "";
    const size_t         line = text.find('\n');
    // Only the first line break divides: "Ann", a break and "abc" give the name Ann and the
    // password abc. A text without a break gives an empty account.
    account = line == std::string::npos ? T_ACCOUNT{} : T_ACCOUNT{text.substr(0, line), text.substr(line + 1)};
    return !account.name.empty();
}

bool ProfileTransport::SavePass() const
{
    const std::string    text = account.name + "\n" + account.password, path = m_userFolder + PASS_FILE;
    std::vector<uint8_t> blocks(GetCryptSize(&_ExecBase.crypto, text.size(), PASS_CIPHER));
    size_t               size = blocks.size();
    // Lives until the function returns, so it covers the making of the folder as well as the
    // writing of the file.
    const cPrivateFiles  ownerAlone;
    MakeEntireDirectory(m_userFolder.c_str());
    // Each step runs only if the one before succeeded, so a failed encryption leaves an existing
    // file as it was.
    return size > 0 && EncryptBlocks(&_ExecBase.crypto, text.data(), text.size(), blocks.data(), &size, PASS_CIPHER) &&
           WriteWholeFile(path.c_str(), blocks.data(), size);
}

// The online script may have to come from the web, so it is read when the service is first wanted.
void ProfileTransport::FindService()
{
    // Once the script has been read it isn't read again; after a failure the next call tries anew.
    m_knowsService = m_knowsService || OnlineScript(&m_client.settings);
}

int32_t ProfileTransport::Connect()
{
    m_client.isGivenUp = isGivenUp;
    // The account's bundle keeps the password that it was made with. With another one, this is a machine like any that has no bundle:
    // the service knows whether the password was changed or misspelt.
    if (!m_client.SetUp(account.name.c_str(), account.password.c_str(), m_userFolder.c_str()) && !m_client.SetUp(nullptr, nullptr, nullptr))
        return ONLINE_NOT_CONNECTED;
    // A small request shows whether the service answers at all. On failure the connection is
    // closed, and the caller gets the reason.
    const int32_t status = Request("GET_ADDRESS", {"GAME"});
    if (status < 0)
        Idle();
    return status < 0 ? status : +PROFILE_CONNECTED;
}

void ProfileTransport::Idle()
{
    m_client.Close();
}

// A request such as RENAME_PROFILE with four fields becomes
// "RENAME_PROFILE|Ann|account|password|Bob|". A separator inside a field would shift all that
// follow, so nothing is sent then.
int32_t ProfileTransport::Request(const char* command, std::initializer_list<std::string_view> fields, std::span<const uint8_t> data)
{
    std::string text = std::string(command) + "|";
    for (const std::string_view field : fields)
    {
        if (field.find_first_of("|>") != std::string_view::npos)
            return ONLINE_NOT_SENT;
        text += std::string(field) + "|";
    }
    if (data.empty())
        return m_client.SSLClientSend(text.data(), text.size());
    text += ">";
    return m_client.SSLClientSend(text.data(), text.size(), data.data(), data.size());
}

std::vector<uint8_t> ProfileTransport::Answer() const
{
    const std::string& answer = m_client.GetAnswer();
    // Skips the status byte. An empty answer has none, and the offset is then 0 instead of 1.
    return {answer.begin() + !answer.empty(), answer.end()};
}

std::vector<std::string> ProfileTransport::AnswerFields() const
{
    std::vector<std::string> fields;
    std::string              field;
    // A field counts only once its "|" has come: "Ann|Bob|" gives two names, "Ann|Bo" only the
    // first.
    for (const uint8_t byte : Answer())
        if (byte == '|')
            fields.push_back(std::exchange(field, ""));
        else
            field += static_cast<char>(byte);
    return fields;
}

// To be called straight after the request whose answer is the bundle, as the client saves the last
// answer it holds.
int32_t ProfileTransport::KeepBundle()
{
    MakeEntireDirectory(m_userFolder.c_str());
    return m_client.SaveAnswerAsBundle(m_userFolder.c_str(), account.name.c_str());
}
