#pragma once

#include <map>
#include <string>

#include "wire/Channel.h"
#include "wire/Service.h"

// The chat: every line goes to everybody who listens.
//
// A client knows its own lines by its own uid, which nobody else may ever see: others get the public id. On
// connecting nobody has said who listens, so the first history holds public ids alone. The first line that a
// player writes names him; he gets the history once more then, with his own lines marked as his.
class Chat : public Channel {
public:
    explicit Chat(Service& service) : service(service) {}

    void enter(Peer& peer) override;
    void hear(Peer& peer, const std::string& text) override;
    void leave(Peer& peer) override { listeners.erase(&peer); }

private:
    struct Listener {
        std::string uid;  // empty until the first line
        Seconds spoke = 0;
    };

    void sendHistory(Peer& peer, const std::string& reader);
    void publish(const Player& writer, const std::string& words, Peer& from, bool isFirst);

    Service& service;
    std::map<Peer*, Listener> listeners;
};
