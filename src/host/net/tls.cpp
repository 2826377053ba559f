/*
 * Runs the client's end of TLS with OpenSSL, whose reads and writes go through a stream of our own
 * to a cTcpConnection. SetUp fills a context with certificate, key and authorities, and Connect
 * makes a connection from it, which Send, FinishSending and Receive then use. A Receive that meets
 * an orderly end keeps the session, and the next Connect offers a copy of it. All of this lives in
 * one T_STATE, so Release forgets everything by putting a new one in its place.
 */
#include "host/net/tls.h"

#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <openssl/ssl.h>
#include <strings.h>

#include <algorithm>
#include <cstring>

namespace
{
// The library's free function is part of the type, so the deleter carries no data.
template <auto Free>
struct T_FREE
{
    void operator()(auto* object) const { Free(object); }
};

template <class T, auto Free>
using T_OWNED       = std::unique_ptr<T, T_FREE<Free>>;
using T_STREAM      = T_OWNED<BIO, BIO_free>;
using T_CERTIFICATE = T_OWNED<X509, X509_free>;
using T_KEY         = T_OWNED<EVP_PKEY, EVP_PKEY_free>;

// The stream reads the caller's bytes in place, so they must outlive it. No bytes give an empty
// stream, because BIO_new_mem_buf refuses a null pointer.
T_STREAM ReadFrom(std::span<const uint8_t> bytes)
{
    return T_STREAM(bytes.empty() ? BIO_new(BIO_s_mem()) : BIO_new_mem_buf(bytes.data(), int(bytes.size())));
}

// The library reads and writes through our own connection, which has the time limit and raises no signal.
struct T_WIRE
{
    cTcpConnection connection;
    // Set by Connect, and valid for all reads and writes until the next one.
    uint32_t       patience = 0;    // milliseconds
};

// All or nothing. No retry flag is set, so the library takes -1 as final.
int WriteToWire(BIO* stream, const char* data, int length)
{
    auto* wire = static_cast<T_WIRE*>(BIO_get_data(stream));
    return wire->connection.Send(data, size_t(length), wire->patience) ? length : -1;
}

int ReadFromWire(BIO* stream, char* buffer, int size)
{
    auto* wire = static_cast<T_WIRE*>(BIO_get_data(stream));
    // Raises TCP_TIMED_OUT to TCP_FAILED, since -2 means "not implemented" to the library: max(-2,
    // -1) is -1, while 0 and real lengths pass unchanged.
    return std::max(wire->connection.Receive(buffer, size_t(size), wire->patience), TCP_FAILED);
}

// The table of functions is made once, on the first call, and kept. The stream only points to the
// wire and doesn't own it, so the wire must live longer.
BIO* NewWireStream(T_WIRE* wire)
{
    static const BIO_METHOD* const METHOD = []
    {
        BIO_METHOD* method = BIO_meth_new(BIO_get_new_index() | BIO_TYPE_SOURCE_SINK, "connection");
        BIO_meth_set_write(method, WriteToWire);
        BIO_meth_set_read(method, ReadFromWire);
        // The handshake flushes its output and fails unless that succeeds. Nothing is held back
        // here, so 1 is the whole answer. Other commands get 0.
        BIO_meth_set_ctrl(method, [](BIO*, int command, long, void*) -> long { return command == BIO_CTRL_FLUSH; });
        return method;
    }();
    BIO* stream = BIO_new(METHOD);
    BIO_set_data(stream, wire);
    // Until this is set the library refuses to read or write.
    BIO_set_init(stream, 1);
    return stream;
}

// Reads one certificate after another until none comes. The store takes a reference of its own, so
// each can be let go at the end of its turn.
bool TrustAuthorities(SSL_CTX* context, std::span<const uint8_t> pem)
{
    const T_STREAM stream = ReadFrom(pem);
    uint32_t       count  = 0;
    while (const T_CERTIFICATE authority{PEM_read_bio_X509(stream.get(), nullptr, nullptr, nullptr)})
        count += X509_STORE_add_cert(SSL_CTX_get_cert_store(context), authority.get());
    // With no certificate added the errors stay, for TakeTlsErrors to report.
    if (count > 0)
        ERR_clear_error();      // it reports the end of the list as one
    return count > 0;
}

TlsSetUp Equip(SSL_CTX* context, std::span<const uint8_t> bundleBytes, const char* passPhrase, std::span<const uint8_t> authorities)
{
    const T_OWNED<PKCS12, PKCS12_free> bundle(d2i_PKCS12_bio(ReadFrom(bundleBytes).get(), nullptr));
    EVP_PKEY*                          foundKey         = nullptr;
    X509*                              foundCertificate = nullptr;
    if (!bundle || !PKCS12_parse(bundle.get(), passPhrase, &foundKey, &foundCertificate, nullptr))
        return TlsSetUp::BadBundle;

    // Both are ours after the parsing. Owned from here on, they are freed on every return below;
    // the context keeps its own references.
    const T_KEY         key(foundKey);
    const T_CERTIFICATE certificate(foundCertificate);
    if (!TrustAuthorities(context, authorities))
        return TlsSetUp::BadAuthorities;
    // Goes before the key, because the library then checks the key against it: one that doesn't
    // match ends as BadKey. A bundle without a certificate ends here.
    if (SSL_CTX_use_certificate(context, certificate.get()) != 1)
        return TlsSetUp::BadCertificate;
    if (SSL_CTX_use_PrivateKey(context, key.get()) != 1)
        return TlsSetUp::BadKey;
    // A server whose certificate can't be traced to the authorities now fails the handshake
    // itself.
    SSL_CTX_set_verify(context, SSL_VERIFY_PEER, nullptr);
    return TlsSetUp::Done;
}

// Empty for a name with a zero inside, which would compare as a shorter one.
std::string CommonNameOf(const X509* certificate)
{
    char      name[256];
    // The length counts a zero inside the name, strlen stops at it: "host", a zero and "x" give 6
    // against 4, so the result is empty. A missing certificate or name gives -1 and ends the same
    // way.
    const int length = certificate ? X509_NAME_get_text_by_NID(X509_get_subject_name(certificate), NID_commonName, name, sizeof(name)) : -1;
    return length > 0 && strlen(name) == size_t(length) ? name : "";
}
}

// The order of the members matters: they are destroyed from the last to the first, so the
// connection, whose stream points to the wire, goes before it.
struct cTlsClient::T_STATE
{
    T_WIRE                                 wire;
    T_OWNED<SSL_CTX, SSL_CTX_free>         context;
    T_OWNED<SSL_SESSION, SSL_SESSION_free> session;     // of the last exchange that ended in order
    T_OWNED<SSL, SSL_free>                 connection;
    // This and the name outlast Disconnect, so that the caller can ask why Connect failed.
    int32_t                                verifyCode = X509_V_OK;
    std::string                            peerName;
};

cTlsClient::cTlsClient() : m_state(std::make_unique<T_STATE>()) {}
// Defined here because the pointer can only delete a T_STATE that is complete.
cTlsClient::~cTlsClient() = default;

// The context is built aside and moved in when every step has succeeded. An earlier one is gone in
// either case, along with its session and connection.
TlsSetUp cTlsClient::SetUp(std::span<const uint8_t> bundle, const char* passPhrase, std::span<const uint8_t> authorities)
{
    Release();
    T_OWNED<SSL_CTX, SSL_CTX_free> context(SSL_CTX_new(TLS_client_method()));
    const TlsSetUp                 result = context ? Equip(context.get(), bundle, passPhrase, authorities) : TlsSetUp::NoContext;
    if (result == TlsSetUp::Done)
        m_state->context = std::move(context);
    return result;
}

bool cTlsClient::SetKeyExchangeGroup(std::span<const uint8_t> pem)
{
    T_KEY group(PEM_read_bio_Parameters(ReadFrom(pem).get(), nullptr));
    // The context takes the group over only on success; after a failure it is still ours and freed
    // on return.
    if (!IsSetUp() || !group || SSL_CTX_set0_tmp_dh_pkey(m_state->context.get(), group.get()) != 1)
        return false;
    static_cast<void>(group.release());     // the context has it now
    return true;
}

bool cTlsClient::IsSetUp() const
{
    return m_state->context != nullptr;
}

void cTlsClient::Release()
{
    m_state = std::make_unique<T_STATE>();
}

TlsConnect cTlsClient::Connect(uint32_t address, uint16_t port, const char* commonName, uint32_t milliseconds,
                               std::function<bool()> isGivenUp)
{
    Disconnect();
    // Errors left on this thread by earlier calls would be mixed up with those of this connection.
    ERR_clear_error();
    T_STATE& state                  = *m_state;
    state.wire.patience             = milliseconds;
    state.wire.connection.isGivenUp = std::move(isGivenUp);
    if (!IsSetUp() || !state.wire.connection.Connect(address, port, milliseconds))
        return TlsConnect::Unreachable;

    state.connection.reset(SSL_new(state.context.get()));
    SSL* const connection = state.connection.get();
    // One stream serves both directions. The connection takes it over and frees it.
    BIO* const stream     = NewWireStream(&state.wire);
    SSL_set_bio(connection, stream, stream);
    if (state.session)      // a copy, because a connection that fails spoils its session
        SSL_set_session(connection, T_OWNED<SSL_SESSION, SSL_SESSION_free>(SSL_SESSION_dup(state.session.get())).get());

    // A resumed session brings the certificate and the verdict of its first handshake along.
    const bool shaken = SSL_connect(connection) == 1;
    // Both are read now, as Disconnect below frees the connection they come from.
    state.verifyCode  = int32_t(SSL_get_verify_result(connection));
    state.peerName    = CommonNameOf(SSL_get0_peer_certificate(connection));
    if (shaken && state.verifyCode == X509_V_OK && strcasecmp(state.peerName.c_str(), commonName) == 0)
        return TlsConnect::Done;

    Disconnect();
    // Asked first, because a refused certificate breaks the handshake too and would pass for
    // HandshakeFailed. If the handshake ends before any certificate came, the code is still
    // X509_V_OK.
    if (state.verifyCode != X509_V_OK)
        return TlsConnect::NotTrusted;
    return shaken ? TlsConnect::WrongName : TlsConnect::HandshakeFailed;
}

int32_t cTlsClient::GetVerifyCode() const
{
    return m_state->verifyCode;
}

std::string cTlsClient::GetPeerName() const
{
    return m_state->peerName;
}

// The library reports success only once all bytes are written, so the count isn't needed.
bool cTlsClient::Send(const void* data, size_t length)
{
    size_t written = 0;
    return m_state->connection && SSL_write_ex(m_state->connection.get(), data, length, &written) == 1;
}

bool cTlsClient::FinishSending()
{
    // 0 means that our farewell is out and the other end's hasn't come yet, which is enough here.
    // Receive still works afterwards.
    return m_state->connection && SSL_shutdown(m_state->connection.get()) >= 0;
}

int32_t cTlsClient::Receive(void* buffer, size_t size)
{
    SSL* const connection = m_state->connection.get();
    if (!connection)
        return TCP_FAILED;
    // SSL_read takes an int, so a larger buffer is filled only in part.
    const int length = SSL_read(connection, buffer, int(std::min<size_t>(size, INT32_MAX)));
    if (length > 0)
        return length;
    if (SSL_get_error(connection, length) != SSL_ERROR_ZERO_RETURN)
        return TCP_FAILED;

    // Only now: since TLS 1.3 the ticket for the next time comes after the handshake.
    m_state->session.reset(SSL_get1_session(connection));
    return TCP_CLOSED;
}

// The connection goes first, as its stream uses the wire. Freeing it sends no farewell; that is
// left to FinishSending. The context and the session stay for the next Connect.
void cTlsClient::Disconnect()
{
    m_state->connection.reset();
    m_state->wire.connection.Close();
}

std::string TakeTlsErrors()
{
    std::string lines;
    // Each call takes the oldest error off the queue, so a second TakeTlsErrors finds nothing.
    while (const unsigned long error = ERR_get_error())
    {
        char text[256];
        ERR_error_string_n(error, text, sizeof(text));
        lines += std::string(text) + "\n";
    }
    return lines;
}
