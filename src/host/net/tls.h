// The client's end of TLS, with a certificate of its own. The library chooses version and ciphers.
//
//     SetUp once; then for each exchange Connect, Send, FinishSending, Receive until it is closed, Disconnect
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "host/net/tcp_connection.h"

enum class TlsSetUp
{
    Done,
    NoContext,
    BadBundle,          // or the wrong pass phrase
    BadAuthorities,
    BadCertificate,
    BadKey,
};

enum class TlsConnect
{
    Done,
    Unreachable,
    HandshakeFailed,
    NotTrusted,         // GetVerifyCode says why
    WrongName,          // GetPeerName says which it has
};

class cTlsClient
{
public:
    cTlsClient();
    ~cTlsClient();

    // The contents of two files: a PKCS#12 bundle, and the PEM certificates of those who may vouch for a server.
    // A failure leaves nothing behind.
    TlsSetUp SetUp(std::span<const uint8_t> bundle, const char* passPhrase, std::span<const uint8_t> authorities);
    bool     SetKeyExchangeGroup(std::span<const uint8_t> pem);
    bool     IsSetUp() const;
    void     Release();

    // The server's certificate must have that common name, in whatever case. Offers the last connection's session again.
    // This and the calls after it each give up after so many milliseconds without progress, or when they are told to.
    TlsConnect  Connect(uint32_t address, uint16_t port, const char* commonName, uint32_t milliseconds,
                        std::function<bool()> isGivenUp = nullptr);
    int32_t     GetVerifyCode() const;
    std::string GetPeerName() const;

    bool    Send(const void* data, size_t length);
    bool    FinishSending();
    int32_t Receive(void* buffer, size_t size);     // bytes, TCP_CLOSED or TCP_FAILED; an end without TLS's farewell is a failure
    void    Disconnect();

private:
    struct T_STATE;
    std::unique_ptr<T_STATE> m_state;
};

std::string TakeTlsErrors();        // the library's complaints on this thread, a line each
