/*
 * Hashes with OpenSSL and writes the digest as text.
 */
#include "Tools/Md5.h"

#include <openssl/evp.h>

#include <array>
#include <cstdio>

std::string md5(const std::string& text) {
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest{};
    unsigned length = 0;
    EVP_Digest(text.data(), text.size(), digest.data(), &length, EVP_md5(), nullptr);
    std::string hex;
    for (unsigned i = 0; i < length; ++i) {
        // Two digits and the final null: a byte of 10 becomes "0a".
        char pair[3];
        std::snprintf(pair, sizeof pair, "%02x", digest[i]);
        hex += pair;
    }
    return hex;
}
