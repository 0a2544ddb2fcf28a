// The fixture for tests of how duels end.
#include "FightFixture.h"

#include <algorithm>

#include "TestClock.h"

void FightFixture::pass(int seconds, std::initializer_list<Duelist*> online) {
    constexpr int longestPause = 6;  // far below the 25 seconds after which a silent player loses
    while (seconds > 0) {
        for (Duelist* player : online) player->settle();
        const int pause = std::min(seconds, longestPause);
        advanceClock(server, pause);
        seconds -= pause;
    }
}

void FightFixture::expectWinner(const Duelist& winner, const char* reason) {
    for (Duelist* player : {&first, &second}) {
        const Json result = player->skipTo("inf_fight_result");
        EXPECT_EQ(result["winner"], player == &winner ? winner.client.uid : winner.publicId);
        EXPECT_EQ(result["end_reason"], reason);
    }
}

void FightFixture::expectThatFightGoesOn() {
    first.giveUp();
    expectWinner(second, endReason::gaveUp);
}
