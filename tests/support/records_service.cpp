/*
 * Runs a TLS server for tests, with certificates made in memory at the start. The constructor
 * makes an authority and a server certificate, fills one shared TLS context, and only then opens
 * the TCP server, whose connections go through Serve. There a request is read to its end, answered
 * by the test's function, listed under the lock and sent back. Clients get in with a bundle signed
 * by the same authority, which EquipKeyFolder or MakeBundle hands out.
 */
#include "support/records_service.h"

#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <openssl/ssl.h>
#include <signal.h>

#include <filesystem>
#include <fstream>

namespace
{
// Copies share the same OpenSSL objects, which are freed with the last of them.
struct T_IDENTITY
{
    std::shared_ptr<EVP_PKEY> key;
    std::shared_ptr<X509>     certificate;
};

// Without an issuer it signs itself.
T_IDENTITY MakeIdentity(const std::string& name, const T_IDENTITY* issuer)
{
    constexpr long DAY = 24 * 60 * 60;

    // The signer may be the new identity itself, so key and certificate must both exist before it
    // is chosen.
    const T_IDENTITY  made{{EVP_EC_gen("P-256"), EVP_PKEY_free}, {X509_new(), X509_free}};
    const T_IDENTITY& signer      = issuer ? *issuer : made;
    X509* const       certificate = made.certificate.get();
    // Valid from a day ago until a day ahead, so a clock that is slightly off does no harm.
    X509_gmtime_adj(X509_getm_notBefore(certificate), -DAY);
    X509_gmtime_adj(X509_getm_notAfter(certificate), DAY);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_UTF8, reinterpret_cast<const uint8_t*>(name.c_str()), -1,
                               -1, 0);
    // The subject must be set by now: a certificate that signs itself copies its own name here.
    X509_set_issuer_name(certificate, X509_get_subject_name(signer.certificate.get()));
    X509_set_pubkey(certificate, made.key.get());
    // Signing comes last because the signature covers the fields set above.
    X509_sign(certificate, signer.key.get(), EVP_sha256());
    return made;
}

// The memory stream owns the bytes, so they are copied out before it is freed. The explicit size
// keeps zero bytes inside binary data.
std::string Written(const std::function<void(BIO*)>& write)
{
    const std::shared_ptr<BIO> stream(BIO_new(BIO_s_mem()), BIO_free);
    write(stream.get());
    char*      bytes = nullptr;
    const long size  = BIO_get_mem_data(stream.get(), &bytes);
    return {bytes, size_t(size)};
}

std::string ClientName(const SSL* connection)
{
    char name[256] = "";
    X509_NAME_get_text_by_NID(X509_get_subject_name(SSL_get0_peer_certificate(connection)), NID_commonName, name, sizeof(name));
    return name;
}

// Only on the service's thread: the client must do without.
void BlockBrokenPipes()
{
    // Writing to a connection that the client has closed would raise SIGPIPE and end the whole
    // test program. Blocked, the write just fails.
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
}
}

struct cRecordsService::T_KEYS
{
    // The object's address in the name keeps authorities apart when several services live at once.
    T_IDENTITY               authority = MakeIdentity("Test authority " + std::to_string(reinterpret_cast<uintptr_t>(this)), nullptr);
    std::shared_ptr<SSL_CTX> context{SSL_CTX_new(TLS_server_method()), SSL_CTX_free};
};

cRecordsService::cRecordsService(T_ANSWER answer, const T_OPTIONS& options)
    : m_answer(answer), m_options(options), m_keys(std::make_unique<T_KEYS>())
{
    const uint8_t    SESSIONS[] = "records";
    // Without vouching the certificate signs itself, and a client that trusts only the authority
    // has no reason to accept it.
    const T_IDENTITY own        = MakeIdentity(options.name, options.vouched ? &m_keys->authority : nullptr);
    SSL_CTX* const   context    = m_keys->context.get();
    SSL_CTX_use_certificate(context, own.certificate.get());
    SSL_CTX_use_PrivateKey(context, own.key.get());
    // Client certificates are checked against this store, so those signed by this authority pass.
    X509_STORE_add_cert(SSL_CTX_get_cert_store(context), m_keys->authority.certificate.get());
    SSL_CTX_set_verify(context, SSL_VERIFY_PEER | SSL_VERIFY_FAIL_IF_NO_PEER_CERT, nullptr);
    // OpenSSL needs this context to resume sessions when it also verifies the client.
    SSL_CTX_set_session_id_context(context, SESSIONS, sizeof(SESSIONS));
    m_server = std::make_unique<cTcpServer>([this](int socket) { Serve(socket); }, options.port);
}

// Defined here because the unique_ptr needs the complete T_KEYS to delete it.
cRecordsService::~cRecordsService() = default;

void cRecordsService::Serve(int socket)
{
    BlockBrokenPipes();
    const std::shared_ptr<SSL> owner(SSL_new(m_keys->context.get()), SSL_free);
    SSL* const                 connection = owner.get();
    SSL_set_fd(connection, socket);
    if (SSL_accept(connection) != 1)
        return cTcpServer::StaySilent(socket);

    std::string request;
    char        piece[4096];
    // The request has no length: it ends when the client closes its sending side or the connection
    // fails. Longer ones arrive in several pieces.
    for (int length; (length = SSL_read(connection, piece, sizeof(piece))) > 0;)
        request.append(piece, size_t(length));
    if (request.empty())
        return;

    const std::optional<std::string> answer = m_answer(request);
    {
        // The test's function has run outside the lock, so it may call Exchanges itself. Listing
        // comes before sending, so a client that has its answer is already in the list.
        const std::scoped_lock guard(m_lock);
        m_exchanges.push_back({ClientName(connection), request, SSL_session_reused(connection) == 1});
    }
    if (!answer)
        return cTcpServer::StaySilent(socket);
    SSL_write(connection, answer->data(), int(answer->size()));
    // Without the farewell the client gets the answer but no TLS notice that the stream is
    // complete.
    if (m_options.farewell)
        SSL_shutdown(connection);
}

std::vector<cRecordsService::T_EXCHANGE> cRecordsService::Exchanges() const
{
    const std::scoped_lock guard(m_lock);
    return m_exchanges;
}

std::string cRecordsService::MakeBundle(const std::string& user, const std::string& passPhrase) const
{
    const T_IDENTITY              identity = MakeIdentity(user, &m_keys->authority);
    const std::shared_ptr<PKCS12> bundle(
        PKCS12_create(passPhrase.c_str(), user.c_str(), identity.key.get(), identity.certificate.get(), nullptr, 0, 0, 0, 0, 0),
                        PKCS12_free);
    return Written([&](BIO* stream) { i2d_PKCS12_bio(stream, bundle.get()); });
}

void cRecordsService::EquipKeyFolder(const std::string& folder) const
{
    std::filesystem::create_directories(folder);
    std::string secret;
    // A secret that is already there is kept, read up to the first white space.
    if (!(std::ifstream(folder + "/ExecCrypto_RW.secret") >> secret))
        std::ofstream(folder + "/ExecCrypto_RW.secret") << (secret = "only-for-this-test") << "\n";
    std::ofstream(folder + "/Default.p12", std::ios::binary) << MakeBundle("Default", secret);
    // Appended, so the authorities of other services stay listed. The bundle above is replaced
    // instead, and belongs to the service that equipped the folder last.
    std::ofstream(folder + "/CA_CertList.pem", std::ios::app)
        << Written([&](BIO* stream) { PEM_write_bio_X509(stream, m_keys->authority.certificate.get()); });
}
