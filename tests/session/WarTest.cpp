/*
 * Plays the city war on the client and checks it against the server's records: players raid each
 * other, fight back from the log, pay with war tokens and arrange a defending team. The
 * constructor logs in a first player, whom some tests turn into a victim before they log in
 * another one. `game` holds the client's state, while `stored` and `control` reach the server's,
 * so both sides can be compared. When a player goes on after `change`, the test logs in or opens
 * the war again to load the new record. Battles are not played out: the tests dictate their
 * results.
 */
#include "CoreFight/Cards/CardSprite.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/Collection/Handbook.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Touch.h"
#include "host/Finger.h"
#include "host/NodeTree.h"

namespace {

// Several tests calculate with these values: the 9000 gold pays for a search, and the two copies
// of 1_card can both stand in the defending team. Patches that follow this record in `logInAs`
// override single members of it.
constexpr const char* warrior = R"({"lv":20,"coin":9000,"diamond":500,"stamina":90,"capital_city":"0",
    "cards":{"1_card":{"num":2,"lv":4},"2_card":{"num":1},"3_card":{"num":1}},
    "cities":{"0":{"status":2,"cur_conquer":9}},
    "teams":[{"cards":["1_card","2_card","3_card",""],"flag":"0"}]})";

class WarTest : public SessionTest {
protected:
    static constexpr const char *raidLog = "Log_Up.csb", *rowOfLog = "Log_Middle.csb";

    // This player stays on the server when a test logs in somebody else, and can then serve as the
    // victim or as an earlier attacker.
    WarTest() { logInAs({guidesSeen(), warrior}); }

    void openWar() {
        requests->send_CityWarInfo();
        play(1.5f);
        // A failed ASSERT leaves only this helper. The calling test goes on.
        ASSERT_EQ(stage(), Stage::CityWar);
    }
    // Plays up to 20 steps of half a second, so the wait ends after 10 seconds at the latest, and
    // at once if the name or text is already shown.
    static void waitFor(const std::string& nameOrText) {
        for (int i = 0; i < 20 && !isShown(nameOrText); ++i) play(0.5f);
        ASSERT_TRUE(isShown(nameOrText)) << nameOrText;
    }
    // Expects that the way to the team screen has just been opened, by a raid or by fighting back,
    // and ends on the war screen.
    void fight(Outcome outcome) {
        const bool won = outcome == Outcome::Victory;
        play(2);
        startFight();
        // The result is set by hand, and it must be set before the request that reports the end of
        // the fight.
        game->isFightWin = game->cityWarInfo->fightWon = won;
        requests->send_CityWarFightEnd();
        settle();
        SceneManager::getInctanse()->RunScece(won ? Stage::Victory : Stage::Defeat);
        // The result screen needs several taps in its empty corner before it closes. The limit of
        // 40 keeps a stuck screen from hanging the test, so callers check the stage themselves
        // where it matters.
        for (int i = 0; i < 40 && stage() != Stage::CityWar; ++i) tap(Vec2(30, 30));
        play(1);
    }
    // The server carries out the next request to each path, but its reply never arrives.
    void loseReplies(std::initializer_list<const char*> paths) {
        for (const char* path : paths) spoil(path, loseReply);
    }
    // Needs a request whose reply has just been lost. OK repeats that request, whereas Cancel
    // would lead back to the login screen.
    static void sendAgain() {
        play(1);
        ASSERT_TRUE(isShown(connectionLost));
        tap("OK");
        play(2);
    }
    void logInAgainAs(const std::string& uid) {
        game->myMaster->uid = uid;
        logIn();
    }
    // Makes the current player a victim named Cobb and logs in as Tansy, who searches until she finds him.
    // Returns Cobb's uid.
    std::string logInAsTansyAndFindCobb() {
        const std::string victim = game->myMaster->uid;
        // The 10000 gold makes the loss easy to check: a raid takes 2%, which is 200, and leaves
        // 9800. A single defender is enough for a team.
        change(R"({"name":"Cobb","coin":10000,"war":{"cup":100,"watch":{"cards":["1_card","","",""]}}})");
        logInAs({guidesSeen(), warrior, R"({"name":"Tansy"})"});
        openWar();
        // The search can also find other players, so it is repeated up to ten times.
        for (int i = 0; i < 10 && game->cityWarInfo->opponent.name != "Cobb"; ++i) {
            tap(searchVictimButton);
            waitFor(raidButton);
        }
        // ASSERT cannot be used here, because it needs a function that returns nothing.
        EXPECT_EQ(game->cityWarInfo->opponent.name, "Cobb");
        return victim;
    }
};

TEST_F(WarTest, TheVictimOfARaidCanFightBack) {
    // Three players take part: the one from the constructor is Moss, the next one becomes Cobb,
    // and the helper logs in Tansy.
    const std::string moss = game->myMaster->uid;
    logInAs({guidesSeen(), warrior});
    const std::string victim = logInAsTansyAndFindCobb(), tansy = game->myMaster->uid;
    tap(raidButton);
    fight(Outcome::Victory);
    EXPECT_EQ(stage(), Stage::CityWar);
    // Kept so that the tokens she earns later as a defender can be told apart from those of her
    // own raid.
    const int tokensOfRaid = stored(tansy)["invade_jeton"].number();

    logInAgainAs(victim);
    // 10000 - 200 = 9800.
    EXPECT_EQ(game->myMaster->coin, 9800) << "A raid takes 2% of the gold.";
    // The log also contains raids by Moss: two before Tansy's raid and one after it.
    const std::string raidByTansy = toJsonText(stored(victim)["war"]["log"][0].raw());
    // These entries count as answered, so Tansy's raid is the one that can still be fought back.
    const std::string raidByMoss = R"({"attacker":")" + moss + R"(","name":"Moss","isAnswered":true})";
    // Tansy's entry is now third of four. If the client or the server mixed up the positions in
    // the log, the counterattack would hit Moss, which the size of Tansy's log reveals below.
    change(format(R"({"war":{"log":[%s,%s,%s,%s]}})", raidByMoss, raidByMoss, raidByTansy, raidByMoss));
    const auto protectTansy = [&](long until) {
        control("player", format(R"({"uid":"%s","set":{"war":{"shield":%d}}})", tansy, until));
    };
    // 5000 seconds are about 1 hour and 23 minutes, which the message rounds up to 2 hours.
    protectTansy(game->getTimeStamp() + 5000);
    openWar();
    EXPECT_TRUE(isShown(unreadRaidsSign));
    const auto fightBack = [] {
        tap(raidLogButton);
        waitFor("Tansy");
        EXPECT_TRUE(isShown(translated("Just now")));
        tap(fightBackButton);
    };
    fightBack();
    EXPECT_TRUE(isShown("This city is protected for another 2 hours."));
    play(3);
    tap(barBackButton);
    play(1.5f);
    // An end at time 0 lies in the past, so the same tap now leads to the fight.
    protectTansy(0);
    fightBack();
    fight(Outcome::Defeat);
    EXPECT_EQ(stored(tansy)["war"]["log"].size(), 1) << "Cobb has attacked Tansy, not Moss.";
    EXPECT_EQ(stage(), Stage::CityWar);
    tap(raidLogButton);
    waitFor(rowOfLog);
    // The button is looked for by its layout name and by its caption.
    for (const char* button : {fightBackButton, "Fight back"})
        EXPECT_FALSE(isShown(button)) << "only once per raid";
    tap(barBackButton);
    play(1.5f);
    EXPECT_FALSE(isShown(unreadRaidsSign)) << "The log has no unread entries.";
    expectBothSidesAgree();

    logInAgainAs(tansy);
    openWar();
    tap(raidLogButton);
    waitFor(rowOfLog);
    // Cobb lost, so Tansy has tokens from two sources: her raid and her defence. Subtracting the
    // first leaves what the row of the log must show.
    EXPECT_EQ(textOf(shown(tokensText)), std::to_string(game->cityWarInfo->invadeJeton - tokensOfRaid))
        << "the tokens for the successful defence";
}

TEST_F(WarTest, AFailedSearchOrLogCanBeRepeated) {
    struct Case {
        const char *button, *path, *result;
    };
    for (const Case& one : {Case{searchVictimButton, "api/invade/find_opponent", raidButton},
                            Case{raidLogButton, "api/invade/history", raidLog}}) {
        // Two buttons and three faults make six runs, each with a new player, so no run inherits
        // an opponent or a log from the one before.
        for (const char* fault : {refusal, loseReply, late}) {
            SCOPED_TRACE(std::string(one.button) + fault);
            logInAs({guidesSeen(), warrior});
            openWar();
            spoil(one.path, fault);
            click(one.button);
            // The reply is held back for three seconds and can arrive during the next `play`.
            if (fault == late) playWithoutReplies(3);
            play(3);
            if (isShown("OK")) tap("OK");  // closes the refusal, or sends a request without a reply again
            play(3);
            if (!isShown(one.result)) {  // after a refusal, the player taps the button again
                ASSERT_TRUE(isShown(one.button));
                tap(one.button);
            }
            waitFor(one.result);
        }
    }
}

TEST_F(WarTest, ARaidWithLostRepliesCountsOnce) {
    const std::string victim = game->myMaster->uid;
    change(R"({"name":"Cobb","coin":10000,"war":{"cup":100,"watch":{"cards":["1_card","","",""]}}})");
    logInAs({guidesSeen(), warrior});
    // Each path loses one reply, and each `sendAgain` below makes up for one of them, in the order
    // of this list.
    loseReplies(
        {"api/invade/info", "api/invade/find_opponent", "api/invade/start_invade", "api/invade/end_invade"});
    requests->send_CityWarInfo();
    sendAgain();
    // The price is known only after the repeated request for the war has been answered.
    const int price = game->cityWarInfo->refreshCoin;
    tap(searchVictimButton);
    sendAgain();
    waitFor(raidButton);
    // The server has carried out the search twice. Paying twice would leave 9000 - 2 * price.
    EXPECT_EQ(game->myMaster->coin, 9000 - price);
    // This is a copy, so the amounts compared after the fight do not depend on what later replies
    // write to `cityWarInfo`.
    const Opponent opponent = game->cityWarInfo->opponent;
    // The screen shows the possible loss of cups as a negative number, hence the minus sign.
    for (const auto& [place, value] : {std::pair("Text_JBIC", opponent.winCup),
                                       {"Text_JBIC1", -opponent.loseCup},
                                       {"Text_DB", opponent.winJeton},
                                       {"Text_DB_0", opponent.winReputation}})
        EXPECT_EQ(textOf(shown(place)), std::to_string(value)) << place;
    tap(raidButton);
    play(5);
    tap(startButton);
    play(0.5f);
    if (isShown(okButton)) tap(okButton);
    sendAgain();
    awaitBattle();
    game->isFightWin = game->cityWarInfo->fightWon = true;
    requests->send_CityWarFightEnd();
    sendAgain();
    EXPECT_EQ(game->fightRewardItems.back().count, opponent.winJeton) << "the tokens on the result screen";
    openWar();
    // The record of this player sets no cups, so 100 is the number to start with. A victory
    // counted twice would add `winCup` twice.
    EXPECT_EQ(game->cityWarInfo->cup, 100 + opponent.winCup);
    EXPECT_EQ(game->cityWarInfo->invadeJeton, opponent.winJeton);
    EXPECT_EQ(game->getTargetIndexCurentCityData("0")->reputation, opponent.winReputation);
    expectBothSidesAgree();

    logInAgainAs(victim);
    // The search may have found somebody else, and then Cobb keeps all his gold.
    EXPECT_EQ(game->myMaster->coin, opponent.name == "Cobb" ? 9800 : 10000);
}

TEST_F(WarTest, TheShieldAndTheWeeklyCountdownDisappearOnTime) {
    openWar();
    // The times are changed only on the client. The open screen has to notice them by itself,
    // without a new request.
    game->cityWarInfo->shieldTime = static_cast<int>(game->getTimeStampStr()) + 3600;
    play(1.5f);
    EXPECT_TRUE(isShown(shieldSign));
    game->cityWarInfo->shieldTime = 0;
    play(1.5f);
    EXPECT_FALSE(isShown(shieldSign));
    EXPECT_TRUE(isShown("Next war reward in"));
    game->cityWarInfo->awardTime = static_cast<int>(game->getTimeStampStr()) - 7200;
    play(1.5f);
    EXPECT_FALSE(isShown("Next war reward in")) << "The week is over, so there is no countdown.";
}

TEST_F(WarTest, AnExpiredOpponentDisappears) {
    openWar();
    tap(searchVictimButton);
    waitFor(raidButton);
    // The offer ends at this very second, so two seconds of play are enough to pass it.
    game->cityWarInfo->opponent.expireTime = static_cast<int>(game->getTimeStampStr());
    play(2);
    EXPECT_FALSE(isShown(raidButton));
    tap(searchVictimButton);
    waitFor(raidButton);
}

// The opponent is protected because another player has won against them in the meantime.
TEST_F(WarTest, ReplacingAProtectedOpponentIsFree) {
    const std::string victim = logInAsTansyAndFindCobb();
    // Only the server learns of the shield, which ends far in the future. The client still offers
    // the raid, and the refusal comes when the fight is about to start.
    control("player", R"({"uid":")" + victim + R"(","set":{"war":{"shield":9999999999}}})");
    tap(raidButton);
    play(5);
    tap(startButton);
    play(0.5f);
    if (isShown(okButton)) tap(okButton);
    play(0.5f);
    EXPECT_TRUE(isShown("This city is protected. Search for another."));
    tap("OK");
    play(1);
    tap(backButton);
    play(2);
    ASSERT_EQ(stage(), Stage::CityWar);
    EXPECT_FALSE(isShown(raidButton));
    // Read after the refused raid and before the new search, so that any charge for the
    // replacement would show. An ordinary search costs `refreshCoin`.
    const int gold = game->myMaster->coin;
    tap(searchVictimButton);
    waitFor(raidButton);
    EXPECT_EQ(game->myMaster->coin, gold);
}

TEST_F(WarTest, TheShopTakesWarTokens) {
    const InvadeShopConfig goods = game->invadeShopGoods.front();
    // First the player is one token short, then has exactly the price, which must leave 0 tokens.
    for (int missing : {1, 0}) {
        change(format(R"({"invade_jeton":%d})", goods.costInvadeJeton - missing));
        logIn();
        openWar();
        tap(tokenShopButton);
        play(1.5f);
        tap(game->getNameFromItemMap(goods.award.front()));
        play(1);
        EXPECT_TRUE(isShown(missing ? "You need more war tokens." : "It is yours!"));
    }
    EXPECT_EQ(game->cityWarInfo->invadeJeton, 0);
    expectBothSidesAgree();
}

TEST_F(WarTest, SixGoodsFitOnOnePageOfTheShop) {
    logIn();
    openWar();
    // With fewer goods, `resize` would add empty ones instead of cutting the list to one full
    // page.
    ASSERT_GT(game->invadeShopGoods.size(), 6u);
    game->invadeShopGoods.resize(6);
    tap(tokenShopButton);
    play(1.5f);
    const std::string first = game->getNameFromItemMap(game->invadeShopGoods.front().award.front());
    const Vec2 place = middleOf(shown(first));
    drag({900, 350}, {200, 350});
    play(1);
    EXPECT_EQ(middleOf(shown(first)), place) << "There is no second page.";
}

// One tap is enough to buy something, and the message covers the goods.
TEST_F(WarTest, TappingTheMessageBuysNothing) {
    change(R"({"invade_jeton":900})");
    logIn();
    openWar();
    tap(tokenShopButton);
    play(1.5f);
    const std::string goods = game->getNameFromItemMap(game->invadeShopGoods.front().award.front());
    click(goods);
    play(0.9f);
    const int left = game->cityWarInfo->invadeJeton;
    EXPECT_LT(left, 900);
    // The place is stored because the message may have gone by the second tap, which must still
    // land on the same spot.
    const Vec2 message = middleOf(shown("It is yours!"));
    for (float pause : {0.5f, 2.f}) {  // the taps come 0.9 and 1.4 s after the purchase
        finger(TouchPhase::Began, message);
        finger(TouchPhase::Ended, message);
        play(pause);
    }
    EXPECT_EQ(game->cityWarInfo->invadeJeton, left);
    click(goods);
    play(1);
    EXPECT_LT(game->cityWarInfo->invadeJeton, left);
}

TEST_F(WarTest, ADefendingTeamCanContainEachOwnedCopy) {
    // A second conquered city provides a second flag to choose.
    change(R"({"cities":{"1":{"status":2}}})");
    logIn();
    openWar();
    tap(defenceButton);
    play(1.5f);
    const Vec2 slots[] = {middleOf(shown(defenceSlots[0])), middleOf(shown(defenceSlots[1])),
                          middleOf(shown(defenceSlots[2]))};
    const std::string name = game->getCardBaseById("1_card")->name;
    // The number beside the card counts the copies that are still free: 2 before the first pick
    // and 1 before the second.
    for (const auto& [slot, left] : {std::pair(slots[0], "2"), {slots[1], "1"}}) {
        tap(slot);
        play(1);
        ASSERT_TRUE(isShown(name));
        EXPECT_EQ(textOf(findShown(shown(name)->getParent(), "sp_NUM")), left);
        tap(name);
        play(1);
        tap(addToTeamButton);
        play(1);
    }
    // Moves the second copy to the third slot, so the tap on the emptied second slot opens the
    // picker for a team that already holds both copies.
    drag(slots[1], slots[2]);
    tap(slots[1]);
    play(1);
    // The team under the picker shows the same names, so only the picker is searched.
    Node* defence = SceneManager::getInctanse()->m_curLayer->getChildren().back();
    Node* picker = defence->getChildren().back();
    ASSERT_TRUE(dynamic_cast<Handbook*>(picker));
    EXPECT_FALSE(findShown(picker, name)) << "Both copies are in the team.";
    tap(barBackButton);
    play(1);
    tap(rightArrow);  // the next flag
    tap(saveDefenceButton);
    play(1.5f);
    EXPECT_EQ(stage(), Stage::CityWar);
    // Empty slots stay in the list as empty strings, so each card keeps its position.
    EXPECT_EQ(game->cityWarInfo->watchTeam, (std::vector<std::string>{"1_card", "", "1_card", ""}));
    EXPECT_EQ(game->cityWarInfo->watchTeamIndex, "1");
    EXPECT_EQ(stored()["war"]["watch"]["flag"].text(), "1");

    tap(defenceButton);
    play(1.5f);
    const auto defenders = [this] { return Master::slotIds(game->myMaster->cityWarArmy); };
    // The first finger holds the card of slot 0 while finger 1 touches, moves and leaves slot 1.
    // The card may drop only when the first finger lifts. It then changes places with the empty
    // slot 1.
    finger(TouchPhase::Began, slots[0]);
    finger(TouchPhase::Began, slots[1], 1);
    finger(TouchPhase::Moved, slots[1] + Vec2(0, 30), 1);
    finger(TouchPhase::Ended, slots[1], 1);
    EXPECT_EQ(defenders().front(), "1_card") << "A second finger does not drop the card.";
    finger(TouchPhase::Moved, slots[1]);
    finger(TouchPhase::Ended, slots[1]);
    EXPECT_EQ(defenders(), (std::vector<std::string>{"", "1_card", "1_card", ""}));

    // While a card is dragged, its slot is drawn above the others. A cancelled touch has to undo
    // this just as a lifted finger does.
    const Node* draggedSlot = find(shown("BianDui_Left.csb"), "ProjectNode_2");
    finger(TouchPhase::Began, slots[1]);
    EXPECT_GT(draggedSlot->getLocalZOrder(), 0);
    finger(TouchPhase::Cancelled, slots[1]);  // an incoming call
    EXPECT_EQ(draggedSlot->getLocalZOrder(), 0) << "The card no longer covers its neighbours.";
}

// The capital is not the first city, and no flag has been chosen yet.
TEST_F(WarTest, ADefendersFlagChangesOnlyWhenItIsSaved) {
    for (const char* arrow : {leftArrow, rightArrow}) {
        constexpr const char *back = barBackButton, *save = saveDefenceButton;
        // City 0 is not conquered here, so only the flags 1 and 2 are on offer. From the capital,
        // 2, the left arrow leads to 1 and the right arrow wraps around to 1 as well. Going back
        // must leave the index at "0", the value before any choice.
        for (const auto& [button, flag] : {std::pair(back, "0"), std::pair(save, "1")}) {
            logInAs(
                {guidesSeen(), warrior, R"({"capital_city":"2","war":{"watch":{"cards":["1_card","","",""]}},
                "cities":{"0":{"status":1},"1":{"status":2},"2":{"status":2}}})"});
            openWar();
            tap(defenceButton);
            play(1.5f);
            tap(arrow);
            play(0.3f);
            tap(button);
            play(1.5f);
            EXPECT_EQ(game->cityWarInfo->watchTeamIndex, flag) << arrow;
        }
    }
}

TEST_F(WarTest, SpendingACopyRemovesItFromTheDefence) {
    // Both copies defend the city, so the one that the new level costs has to come out of the
    // team.
    change(R"({"heroSoul":9000,"war":{"watch":{"cards":["1_card","","1_card",""]}}})");
    logIn();
    openWar();
    tap(defenceButton);
    play(1.5f);
    tap(defenceSlots[0]);
    // Each button appears only after the one before it has been tapped, hence the pause before
    // every tap.
    for (const char* button : {levelUpButton, "Level up", "OK"}) {
        play(1);
        tap(button);
    }
    play(1);
    EXPECT_EQ(game->myMaster->getMyTargetIndexCardBase("1_card")->num, 1);
    // One copy is left and may fill only one slot. The first slot keeps it, and the third is
    // emptied.
    EXPECT_EQ(Master::slotIds(game->myMaster->cityWarArmy), (std::vector<std::string>{"1_card", "", "", ""}));
}

}  // namespace
