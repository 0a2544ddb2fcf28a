// Failed requests on the screen of a single card. The player pays exactly once.
#include "CardScreenFixture.h"

namespace {

// One kind of request, and how it changes the card when it is carried out once. Changes that are
// not listed stay 0 and are checked as well.
struct Action {
    const char* path;
    int card, mode;
    const char *firstButton, *sendingButton;  // The second tap sends the request.
    int newLevels = 0, newCopies = 0;         // added by this request
};
constexpr Action actions[] = {
    {.path = "api/card/upgrade",
     .card = cardWithSpares,
     .mode = Cardmoreinfolayer::OfHandbook,
     .firstButton = levelUpTab,
     .sendingButton = buyLevelButton,
     .newLevels = 1},
    {.path = "api/card/dismiss",
     .card = cardWithSpares,
     .mode = Cardmoreinfolayer::OfHandbook,
     .firstButton = releaseTab,
     .sendingButton = releaseOneButton,
     .newCopies = -1},
    {.path = "api/card/summon",
     .card = missingCard,
     .mode = Cardmoreinfolayer::ToSummon,
     .firstButton = summonButton,
     .sendingButton = okButton,
     .newCopies = 1},
};

class CardRetryTest : public CardScreenFixture, public testing::WithParamInterface<Action> {
protected:
    // The action is declared further down but is already set here, because members are initialized
    // before the constructor's body runs. The level and copies are read only after the new login,
    // which replaces the player of the base class.
    CardRetryTest() {
        startAs(R"({"coin":90000,"cards":{"3_card":{"num":9,"lv":3}}})");
        openCard(action.card, action.mode);
        level = card(action.card).lv;
        copies = card(action.card).num;
    }
    // The last tap does not wait for the request to finish, since each fault needs its own way to
    // go on.
    void sendWithFault(const char* fault) {
        spoil(action.path, fault);
        tapAndWait(action.firstButton);
        tapWithoutWaiting(action.sendingButton);
    }
    void expectNoChange() const {
        EXPECT_EQ(card(action.card).lv, level);
        EXPECT_EQ(card(action.card).num, copies);
    }
    void expectOneChange() const {
        EXPECT_EQ(card(action.card).lv, level + action.newLevels);
        EXPECT_EQ(card(action.card).num, copies + action.newCopies);
        expectServerAgrees();
    }

    const Action action = GetParam();
    int level = 0, copies = 0;  // before the request
};

// Only the sending button is tapped again, so the tab or the question must still be open after the
// refusal.
TEST_P(CardRetryTest, ARefusedRequestCanBeRepeated) {
    sendWithFault(refusal);
    closeRefusal();
    expectNoChange();
    tapAndWait(action.sendingButton);
    expectOneChange();
}

TEST_P(CardRetryTest, ALateReplyIsApplied) {
    constexpr float secondsWithoutReply = 3;
    sendWithFault(late);
    playWithoutReplies(secondsWithoutReply);
    settle();
    expectOneChange();
}

// The request reaches the server twice but may count only once: a release takes the nine copies to
// 8, not 7.
TEST_P(CardRetryTest, ARequestWithALostReplyIsChargedOnce) {
    sendWithFault(loseReply);
    sendAgain();
    expectOneChange();
}

// Names each variant after the end of its path, such as "upgrade". GoogleTest allows no slashes in
// these names, and every path must begin with the part that is cut off.
INSTANTIATE_TEST_SUITE_P(, CardRetryTest, testing::ValuesIn(actions), [](const auto& info) {
    return std::string(info.param.path).substr(std::string("api/card/").size());
});

}  // namespace
