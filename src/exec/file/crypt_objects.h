// The cryptographic library's objects, owned.
#pragma once

#include <openssl/evp.h>
#include <openssl/pkcs12.h>
#include <openssl/x509.h>

#include <memory>
#include <string>

template <auto Free>
struct T_FREE
{
    template <class T>
    void operator()(T* object) const { Free(object); }
};
using T_KEY         = std::unique_ptr<EVP_PKEY, T_FREE<EVP_PKEY_free>>;
using T_KEY_CONTEXT = std::unique_ptr<EVP_PKEY_CTX, T_FREE<EVP_PKEY_CTX_free>>;
using T_CERTIFICATE = std::unique_ptr<X509, T_FREE<X509_free>>;
using T_STREAM      = std::unique_ptr<BIO, T_FREE<BIO_free>>;
using T_BUNDLE      = std::unique_ptr<PKCS12, T_FREE<PKCS12_free>>;

// What the bundle of the second pair holds, and the secret beside it; no key when that doesn't open it.
struct T_OWN_PAIR
{
    std::string   secret;
    T_KEY         key;
    T_CERTIFICATE certificate;
};
T_OWN_PAIR OpenOwnPair(const std::string& folder);
