#pragma once

#include <string>
#include <string_view>

// The signed form that every request comes in: "data=<encoded JSON>&captcha=<signature>".
struct Form {
    std::string data, captcha;

    explicit Form(std::string_view body);
    // The first ten characters of the MD5 of the text followed by the salt.
    bool isSignedWith(const std::string& salt) const;
};

std::string signature(const std::string& text, const std::string& salt);
