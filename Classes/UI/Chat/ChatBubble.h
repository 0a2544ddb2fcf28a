#pragma once

#include <string>

#include "Prelude.h"

// The speech bubble around a message in the chat.
class ChatBubble {
public:
    explicit ChatBubble(const std::string& message);

    float extraHeight() const;         // how much taller the bubble is than a normal row
    Node* draw(bool isOnRight) const;  // for the widget "Image_BG", which is next to the portrait

private:
    std::string lines;
    Size size;
};
