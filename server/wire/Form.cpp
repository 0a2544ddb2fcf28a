#include "wire/Form.h"

#include <openssl/evp.h>

#include <charconv>

namespace {

constexpr int signedBytes = 5;  // of the MD5; each has two digits

// Decodes a form field: "+" is a space and "%XX" a byte.
std::string decode(std::string_view text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        unsigned byte = 0;
        const std::string_view digits = text.substr(i + 1, 2);
        const bool isByte = text[i] == '%' && digits.size() == 2 &&
                            std::from_chars(digits.begin(), digits.end(), byte, 16).ptr == digits.end();
        if (isByte) {
            result += static_cast<char>(byte);
            i += digits.size();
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
        const std::size_t equals = field.find('=');
        const std::string_view name = field.substr(0, equals);
        if (name == "data" && equals != field.npos) data = decode(field.substr(equals + 1));
        if (name == "captcha" && equals != field.npos) signature = decode(field.substr(equals + 1));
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
    for (int i = 0; i < signedBytes; ++i) {
        constexpr char digits[] = "0123456789abcdef";
        hex += digits[digest[i] >> 4];
        hex += digits[digest[i] & 15];
    }
    return hex;
}
