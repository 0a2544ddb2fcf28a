#pragma once

#include <string>
#include <string_view>

// The text of the messages in the chat.
struct ChatText {
    static constexpr const char* font = "msyh.ttf";
    static constexpr float fontSize = 24;

    // Adds line breaks to a message, and removes invalid UTF-8.
    static std::string wrapped(std::string_view message);
};
