#pragma once

#include <string>
#include <string_view>

// The signed form that contains every request: "data=<encoded JSON>&captcha=<signature>".
struct Form {
    std::string data, captcha;

    explicit Form(std::string_view body);
    // A signature is the first ten hex digits of the MD5 of the text followed by the salt.
    bool isSignedWith(const std::string& salt) const;
};

std::string signature(const std::string& text, const std::string& salt);
