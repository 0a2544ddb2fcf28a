// The form in which each request arrives: "data=<encoded JSON>&captcha=<signature>". The signature is the
// start of an MD5, which the client calculates from the JSON and a text that it shares with the server.
#include "wire/Form.h"

#include <openssl/evp.h>

#include <charconv>
#include <optional>

namespace {

constexpr int signatureBytes = 5;  // the first bytes of the MD5, written as ten hex digits
constexpr char hexDigits[] = "0123456789abcdef";

// Returns the byte that two hex digits stand for, or nothing if the text does not start with two of them.
std::optional<char> byteFrom(std::string_view text) {
    if (text.size() < 2) return std::nullopt;
    const char* end = text.data() + 2;
    unsigned byte = 0;
    const bool areDigits = std::from_chars(text.data(), end, byte, 16).ptr == end;
    return areDigits ? std::optional(static_cast<char>(byte)) : std::nullopt;
}

// Decodes a form field: "+" is a space and "%XX" a byte.
std::string decode(std::string_view text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const auto byte = text[i] == '%' ? byteFrom(text.substr(i + 1)) : std::nullopt;
        if (byte) {
            result += *byte;
            i += 2;
        } else {
            result += text[i] == '+' ? ' ' : text[i];
        }
    }
    return result;
}

}  // namespace

Form::Form(std::string_view body) {
    while (!body.empty()) {
        const std::string_view field = body.substr(0, body.find('&'));
        const std::size_t equals = std::min(field.size(), field.find('='));
        const std::string_view name = field.substr(0, equals);
        const std::string_view value = field.substr(std::min(field.size(), equals + 1));
        if (name == "data") data = decode(value);
        if (name == "captcha") signature = decode(value);
        body.remove_prefix(std::min(body.size(), field.size() + 1));
    }
}

bool Form::isSignedWith(const std::string& salt) const {
    return signature == signatureOf(data, salt);
}

std::string signatureOf(const std::string& text, const std::string& salt) {
    const std::string signedText = text + salt;
    unsigned char digest[EVP_MAX_MD_SIZE];
    EVP_Digest(signedText.data(), signedText.size(), digest, nullptr, EVP_md5(), nullptr);
    std::string hex;
    for (int i = 0; i < signatureBytes; ++i) {
        hex += hexDigits[digest[i] >> 4];
        hex += hexDigits[digest[i] & 15];
    }
    return hex;
}
