#pragma once

#include <string>
#include <vector>

#include "Forward.h"

// The player's messages that have not appeared in the chat yet. If the connection breaks before that, a
// message may be lost, so the player can send it again.
class ChatOutbox {
public:
    static bool isOwn(const ChatContent& message);  // true if the player has written it

    void add(const std::string& words);  // call this after sending a message
    void connectionBroke();              // all messages in the outbox may be lost
    void removeReceived();               // removes the messages that have appeared in the chat
    std::string takeLost();              // returns and removes a lost message; "" if there is none

private:
    struct Message {
        std::string words;
        int time;
    };
    static bool isReceived(const Message& sent);

    std::vector<Message> unconfirmed;  // sent through the present connection
    std::vector<Message> lost;         // sent through an earlier one
};
