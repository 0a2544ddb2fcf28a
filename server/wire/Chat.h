#pragma once

#include <map>
#include <string>

#include "wire/Channel.h"
#include "wire/Service.h"

// The chat. Every line is sent to all connected players.
//
// A client recognises its player's lines by the uid. The uid is secret, so all other players get the public
// id instead. When a client connects, the server does not know its player yet and sends a history with only
// public ids. The first line that the player writes contains the uid. The server then sends the history
// again, with this player's lines marked by the uid.
//
// Players may write one line per second, no matter how many devices they use. A second line waits for its
// turn, because a slow connection may deliver two lines at once. Any further lines are dropped.
class Chat : public Channel {
public:
    explicit Chat(Service& service) : service(service) {}

    void enter(Peer& peer) override;
    void receive(Peer& peer, const std::string& text) override;
    void leave(Peer& peer) override { listeners.erase(&peer); }
    void tick() override;

private:
    struct Listener {
        std::string uid;                // empty until the player writes the first line
        bool hasMarkedHistory = false;  // the history was sent with the player's own lines marked
    };
    struct Writer {
        Seconds lastTime = 0;     // when the last line was sent
        std::string waitingLine;  // published in the next second
    };

    void publishWaitingLines();
    void sendHistory(Peer& peer, const std::string& readerUid);
    void publish(const std::string& uid, const std::string& words);

    Service& service;
    std::map<Peer*, Listener> listeners;
    std::map<std::string, Writer> writers;  // those who wrote in the last second, by uid
};
