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
//
// A player has one line a second, at however many devices. The next one waits for its second, since a line
// that halted brings two at once; what comes besides is dropped.
class Chat : public Channel {
public:
    explicit Chat(Service& service) : service(service) {}

    void enter(Peer& peer) override;
    void hear(Peer& peer, const std::string& text) override;
    void leave(Peer& peer) override { listeners.erase(&peer); }
    void tick() override;

private:
    struct Listener {
        std::string uid;           // empty until the first line
        bool knowsHisOwn = false;  // has the history with his lines marked
    };
    struct Writer {
        Seconds spoke = 0;
        std::string next;  // words that wait
    };

    void sendHistory(Peer& peer, const std::string& reader);
    void publish(const std::string& uid, const std::string& words);

    Service& service;
    std::map<Peer*, Listener> listeners;
    std::map<std::string, Writer> writers;  // of the last second, by uid
};
