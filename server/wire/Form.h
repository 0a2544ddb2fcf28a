#pragma once

#include <string>
#include <string_view>

// Every request is sent as a form: "data=<encoded JSON>&captcha=<signature>".
struct Form {
    std::string data, signature;

    explicit Form(std::string_view body);
    bool isSignedWith(const std::string& salt) const;
};

// Returns the first ten hex digits of the MD5 of the text followed by the salt.
std::string signatureOf(const std::string& text, const std::string& salt);
