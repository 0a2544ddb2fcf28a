// Requests from the screen of a single card that fail. However often the player taps, they pay exactly once.
#include "CardScreenFixture.h"

namespace {

struct Action {
    const char* path;
    int card, mode;
    const char *firstButton, *sendingButton;  // the second one sends the request
    int newLevels, newCopies;                 // what the request changes
};
constexpr Action actions[] = {
    {"api/card/upgrade", cardWithSpares, Cardmoreinfolayer::OfHandbook, levelUpTab, buyLevelButton, 1, 0},
    {"api/card/dismiss", cardWithSpares, Cardmoreinfolayer::OfHandbook, releaseTab, releaseOneButton, 0, -1},
    {"api/card/summon", missingCard, Cardmoreinfolayer::ToSummon, getCardButton, okButton, 0, 1}};

class CardRetryTest : public CardScreenFixture, public testing::WithParamInterface<Action> {
protected:
    CardRetryTest() {
        startAs(R"({"coin":90000,"cards":{"3_card":{"num":9,"lv":3}}})");
        openCard(action.card, action.mode);
        level = card(action.card).lv;
        copies = card(action.card).num;
    }
    void sendWithFault(const char* fault) {
        spoil(action.path, fault);
        for (const char* button : {action.firstButton, action.sendingButton}) {
            play(0.1f);
            tapWithoutWaiting(button);
        }
    }
    void expectNoChange() const {
        EXPECT_EQ(card(action.card).lv, level);
        EXPECT_EQ(card(action.card).num, copies);
    }
    void expectOneChange() const {
        EXPECT_EQ(card(action.card).lv, level + action.newLevels);
        EXPECT_EQ(card(action.card).num, copies + action.newCopies);
    }

    const Action action = GetParam();
    int level = 0, copies = 0;  // before the request
};

TEST_P(CardRetryTest, ARefusedRequestCanBeRepeated) {
    sendWithFault(refusal);
    play(1);
    closeRefusal();
    expectNoChange();
    tapAndWait(action.sendingButton);
    expectOneChange();
}

TEST_P(CardRetryTest, ALateReplyCounts) {
    sendWithFault(late);
    playWithoutReplies(3);
    play(1);
    expectOneChange();
}

TEST_P(CardRetryTest, ARequestWithALostReplyIsChargedOnce) {
    sendWithFault(loseReply);
    play(1);
    sendAgain();
    expectOneChange();
}

INSTANTIATE_TEST_SUITE_P(, CardRetryTest, testing::ValuesIn(actions), [](const auto& info) {
    return std::string(info.param.path).substr(std::string("api/card/").size());
});

}  // namespace
