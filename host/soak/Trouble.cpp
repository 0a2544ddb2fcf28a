// Freezes the game or disturbs its connection during a duel.
#include "host/soak/Trouble.h"

#include <chrono>
#include <cstdio>
#include <span>
#include <thread>

#include "NetWork/HelperPVP.h"
#include "engine/base/Format.h"
#include "host/NewPlayer.h"
#include "host/soak/DuelRecord.h"

namespace {

constexpr double shortFreeze = 5, longFreeze = 35;  // seconds of game time; a turn takes at most 30

// Makes the server lose or double the next command of a duel. `fault` is "lose" or "twice".
void disturbNextCommand(const char* fault) {
    tellServer("fault", format(R"({"on":"inf_fight_command","do":"%s"})", fault));
}

// Disturbs the connection to the opponent, unless it has already been lost.
void disturbConnection(Trouble::Kind kind) {
    const auto& socket = HelperPVP::getInstance()->m_socket;
    if (!socket) return;
    std::printf("%s\n", duelrecord::badConnection);
    if (kind == Trouble::Kind::Disconnect) socket->close();
    if (kind == Trouble::Kind::LostMessage) disturbNextCommand("lose");
    if (kind == Trouble::Kind::DoubledMessage) disturbNextCommand("twice");
}

}  // namespace

Trouble Trouble::planFor(int duelNumber, int player, bool areMessagesDelayed) {
    const int playerWithTrouble = duelNumber % 2;
    if (player != playerWithTrouble) return {};

    static constexpr Kind allKinds[] = {Kind::None,       Kind::ShortFreeze, Kind::LongFreeze,
                                        Kind::Disconnect, Kind::LostMessage, Kind::DoubledMessage};
    // A message that the server delays cannot also be lost or doubled.
    static constexpr Kind kindsWithDelays[] = {Kind::None, Kind::ShortFreeze, Kind::LongFreeze,
                                               Kind::Disconnect};
    std::span<const Kind> kinds = allKinds;
    if (areMessagesDelayed) kinds = kindsWithDelays;

    constexpr int times = 7;  // a prime, so that the same kind does not always come at the same time
    constexpr double earliestTime = 20, secondsBetweenTimes = 10;
    return {.kind = kinds[static_cast<size_t>(duelNumber / 2) % kinds.size()],
            .time = earliestTime + secondsBetweenTimes * (duelNumber % times)};
}

void Trouble::cause(int speed) const {
    const auto freeze = [speed](double gameSeconds) {
        std::this_thread::sleep_for(std::chrono::duration<double>(gameSeconds / speed));
    };
    switch (kind) {
        case Kind::None: return;
        case Kind::ShortFreeze: return freeze(shortFreeze);
        case Kind::LongFreeze: return freeze(longFreeze);
        case Kind::Disconnect:
        case Kind::LostMessage:
        case Kind::DoubledMessage: return disturbConnection(kind);
    }
}

void delayDuelMessages(int milliseconds) {
    for (const char* message :
         {"inf_readying_pvp", "inf_opponent_information", "inf_start_fight", "inf_random_sequence",
          "inf_fight_command", "inf_heart_beat", "inf_fight_result"}) {
        tellServer("fault", format(R"({"on":"%s","do":"late","seconds":%.3f,"times":1000000000})", message,
                                   milliseconds / 1000.0));
    }
}
