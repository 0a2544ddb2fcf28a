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

constexpr const char* warrior = R"({"lv":20,"coin":9000,"diamond":500,"stamina":90,"capital_city":"0",
    "cards":{"1_card":{"num":2,"lv":4},"2_card":{"num":1},"3_card":{"num":1}},
    "cities":{"0":{"status":2,"cur_conquer":9}},
    "teams":[{"cards":["1_card","2_card","3_card",""],"flag":"0"}]})";

class WarTest : public SessionTest {
protected:
    WarTest() { logInAs({guidesSeen(), warrior}); }

    void openWar() {
        requests->send_CityWarInfo();
        play(1.5f);
        ASSERT_EQ(stage(), Stage::CityWar);
    }
    static void waitFor(const std::string& something) {
        for (int i = 0; i < 20 && !isShown(something); ++i) play(0.5f);
        ASSERT_TRUE(isShown(something)) << something;
    }
    void fight(bool won) {
        play(2);
        startFight();
        game->isFightWin = game->cityWarInfo->fightWon = won;
        requests->send_CityWarFightEnd();
        settle();
        SceneManager::getInctanse()->RunScece(won ? Stage::Victory : Stage::Defeat);
        for (int i = 0; i < 40 && stage() != Stage::CityWar; ++i) tap(Vec2(30, 30));
        play(1);
    }
    // The change is made, but the game does not hear of it and has to ask again.
    void loseReplies(std::initializer_list<const char*> paths) {
        for (const char* path : paths) spoil(path, R"({"do":"lose"})");
    }
    static void askAgain() {
        play(1);
        ASSERT_TRUE(isShown(textOf("key824")));
        tap("OK");
        play(2);
    }
    void becomeAgain(const std::string& uid) {
        game->myMaster->uid = uid;
        logIn();
    }
    // Hands the phone on to Tansy, who searches until she has found him. Gives his uid.
    std::string beFound() {
        const std::string victim = game->myMaster->uid;
        change(R"({"name":"Cobb","coin":10000,"war":{"cup":100,"watch":{"cards":["1_card","","",""]}}})");
        logInAs({guidesSeen(), warrior, R"({"name":"Tansy"})"});
        openWar();
        for (int i = 0; i < 10 && game->cityWarInfo->opponent.name != "Cobb"; ++i) {
            tap("btn_SS");
            waitFor("btn_ZDZB");
        }
        EXPECT_EQ(game->cityWarInfo->opponent.name, "Cobb");
        return victim;
    }
};

TEST_F(WarTest, ARaidIsReadByItsVictimAndPaidBack) {
    const std::string moss = game->myMaster->uid;
    logInAs({guidesSeen(), warrior});
    const std::string victim = beFound(), tansy = game->myMaster->uid;
    tap("btn_ZDZB");
    fight(true);
    EXPECT_EQ(stage(), Stage::CityWar);
    const int tokensOfRaid = stored(tansy)["invade_jeton"].number();

    becomeAgain(victim);
    EXPECT_EQ(game->myMaster->coin, 9800) << "two in a hundred";
    // Moss has been there twice before her and once since. And somebody else has just beaten her.
    const std::string hers = written(stored(victim)["war"]["log"][0].raw());
    const std::string his = R"({"attacker":")" + moss + R"(","name":"Moss","isAnswered":true})";
    change(format(R"({"war":{"log":[%s,%s,%s,%s]}})", his, his, hers, his));
    const auto protect = [&](long until) {
        control("player", format(R"({"uid":"%s","set":{"war":{"shield":%d}}})", tansy, until));
    };
    protect(game->getTimeStamp() + 5000);
    openWar();
    EXPECT_TRUE(isShown("Image_HDT"));
    const auto openLog = [] {
        tap("btn_FSRZ");
        waitFor("Tansy");
        EXPECT_TRUE(isShown(translated("Just now")));
        tap("btn_FS");
    };
    openLog();
    EXPECT_TRUE(isShown("This city is protected for another 2 hours."));
    play(3);
    tap("bnt_FH");
    play(1.5f);
    protect(0);
    openLog();
    fight(false);
    EXPECT_EQ(stored(tansy)["war"]["log"].size(), 1) << "she is whom he has met";
    EXPECT_EQ(stage(), Stage::CityWar);
    tap("btn_FSRZ");
    waitFor("Log_Middle.csb");
    for (const char* part : {"btn_FS", "Fight back"}) EXPECT_FALSE(isShown(part)) << "it was paid back";
    tap("bnt_FH");
    play(1.5f);
    EXPECT_FALSE(isShown("Image_HDT")) << "it was read";
    expectBothSidesAgree();

    becomeAgain(tansy);
    openWar();
    tap("btn_FSRZ");
    waitFor("Log_Middle.csb");
    EXPECT_EQ(textOf(shown("Text_DB")), std::to_string(game->cityWarInfo->invadeJeton - tokensOfRaid))
        << "what her defence has brought";
}

TEST_F(WarTest, ASearchOrALogThatFailsLeavesAScreenThatWorks) {
    struct Case {
        const char *button, *path, *then;
    };
    for (const Case& one : {Case{"btn_SS", "api/invade/find_opponent", "btn_ZDZB"},
                            Case{"btn_FSRZ", "api/invade/history", "Log_Up.csb"}}) {
        for (const char* fault : {refusal, R"({"do":"lose"})", late}) {
            SCOPED_TRACE(std::string(one.button) + fault);
            logInAs({guidesSeen(), warrior});
            openWar();
            spoil(one.path, fault);
            click(one.button);
            if (fault == late) playOn(3);
            play(3);
            if (isShown("OK")) tap("OK");
            play(3);
            if (!isShown(one.then)) {
                ASSERT_TRUE(isShown(one.button));
                tap(one.button);
            }
            waitFor(one.then);
        }
    }
}

TEST_F(WarTest, ARaidOverABadLineCountsOnce) {
    const std::string victim = game->myMaster->uid;
    change(R"({"name":"Cobb","coin":10000,"war":{"cup":100,"watch":{"cards":["1_card","","",""]}}})");
    logInAs({guidesSeen(), warrior});
    loseReplies(
        {"api/invade/info", "api/invade/find_opponent", "api/invade/start_invade", "api/invade/end_invade"});
    requests->send_CityWarInfo();
    askAgain();
    const int price = game->cityWarInfo->refreshCoin;
    tap("btn_SS");
    askAgain();
    waitFor("btn_ZDZB");
    EXPECT_EQ(game->myMaster->coin, 9000 - price);
    const Opponent opponent = game->cityWarInfo->opponent;
    for (const auto& [place, value] : {std::pair("Text_JBIC", opponent.winCup),
                                       {"Text_JBIC1", -opponent.loseCup},
                                       {"Text_DB", opponent.winJeton},
                                       {"Text_DB_0", opponent.winReputation}})
        EXPECT_EQ(textOf(shown(place)), std::to_string(value)) << place;
    tap("btn_ZDZB");
    play(5);
    tap("btn_KSZD");
    play(0.5f);
    if (isShown("btn_QD")) tap("btn_QD");
    askAgain();
    for (int i = 0; i < 20 && stage() != Stage::Battle; ++i) play(0.5f);
    ASSERT_EQ(stage(), Stage::Battle);
    game->isFightWin = game->cityWarInfo->fightWon = true;
    requests->send_CityWarFightEnd();
    askAgain();
    EXPECT_EQ(game->fightRewardItems.back().count, opponent.winJeton) << "the result tells of them";
    openWar();
    EXPECT_EQ(game->cityWarInfo->cup, 100 + opponent.winCup);
    EXPECT_EQ(game->cityWarInfo->invadeJeton, opponent.winJeton);
    EXPECT_EQ(game->getTargetIndexCurentCityData("0")->reputation, opponent.winReputation);
    expectBothSidesAgree();

    becomeAgain(victim);
    EXPECT_EQ(game->myMaster->coin, opponent.name == "Cobb" ? 9800 : 10000);
}

TEST_F(WarTest, AnOpponentWhoseTimeRunsOutMakesRoomForTheNext) {
    openWar();
    game->cityWarInfo->shieldTime = static_cast<int>(game->getTimeStampStr()) + 3600;
    play(1.5f);
    EXPECT_TRUE(isShown("Image_BH"));
    game->cityWarInfo->shieldTime = 0;
    play(1.5f);
    EXPECT_FALSE(isShown("Image_BH"));
    EXPECT_TRUE(isShown(textOf("key537")));
    game->cityWarInfo->awardTime = static_cast<int>(game->getTimeStampStr()) - 7200;
    play(1.5f);
    EXPECT_FALSE(isShown(textOf("key537"))) << "the week has ended, and no time follows";
    tap("btn_SS");
    waitFor("btn_ZDZB");
    game->cityWarInfo->opponent.expireTime = static_cast<int>(game->getTimeStampStr());
    play(2);
    EXPECT_FALSE(isShown("btn_ZDZB"));
    tap("btn_SS");
    waitFor("btn_ZDZB");
}

TEST_F(WarTest, WhomSomebodyElseHasBeatenIsSearchedForAnewAndForNothing) {
    const std::string victim = beFound();
    control("player", R"({"uid":")" + victim + R"(","set":{"war":{"shield":9999999999}}})");
    tap("btn_ZDZB");
    play(5);
    tap("btn_KSZD");
    play(0.5f);
    if (isShown("btn_QD")) tap("btn_QD");
    play(0.5f);
    EXPECT_TRUE(isShown("This city is protected. Search for another."));
    tap("OK");
    play(1);
    tap("btn_FH");
    play(2);
    ASSERT_EQ(stage(), Stage::CityWar);
    EXPECT_FALSE(isShown("btn_ZDZB"));
    const int gold = game->myMaster->coin;
    tap("btn_SS");
    waitFor("btn_ZDZB");
    EXPECT_EQ(game->myMaster->coin, gold);
}

TEST_F(WarTest, TheShopTakesWarTokens) {
    const InvadeShopConfig goods = game->invadeShopGoods.front();
    for (int missing : {1, 0}) {
        change(format(R"({"invade_jeton":%d})", goods.costInvadeJeton - missing));
        logIn();
        openWar();
        tap("btn_CZSD");
        play(1.5f);
        tap(game->getNameFromItemMap(goods.award.front()));
        play(1);
        EXPECT_TRUE(isShown(textOf(missing ? "key98" : "key540")));
    }
    EXPECT_EQ(game->cityWarInfo->invadeJeton, 0);
    expectBothSidesAgree();
}

// One tap buys, and the goods lie below the message.
TEST_F(WarTest, WhoeverTapsTheMessageAwayBuysNothingMore) {
    change(R"({"invade_jeton":900})");
    logIn();
    openWar();
    tap("btn_CZSD");
    play(1.5f);
    const std::string goods = game->getNameFromItemMap(game->invadeShopGoods.front().award.front());
    click(goods);
    play(0.9f);
    const int left = game->cityWarInfo->invadeJeton;
    EXPECT_LT(left, 900);
    const Vec2 message = middleOf(shown(textOf("key540")));
    for (float pause : {0.5f, 2.f}) {  // 0.9 and 1.4 s after buying
        finger(TouchPhase::Began, message);
        finger(TouchPhase::Ended, message);
        play(pause);
    }
    EXPECT_EQ(game->cityWarInfo->invadeJeton, left);
    click(goods);
    play(1);
    EXPECT_LT(game->cityWarInfo->invadeJeton, left);
}

TEST_F(WarTest, TheDefenceIsSetByHandAndACardHasASlotForEachCopy) {
    change(R"({"cities":{"1":{"status":2}}})");
    logIn();
    openWar();
    tap("btn_FSZR");
    play(1.5f);
    const Vec2 slots[] = {middleOf(shown("Image_ZW1")), middleOf(shown("Image_ZW2")),
                          middleOf(shown("Image_ZW3"))};
    const std::string name = game->getCardBaseById("1_card")->name;
    for (const auto& [slot, left] : {std::pair(slots[0], "2"), {slots[1], "1"}}) {
        tap(slot);
        play(1);
        ASSERT_TRUE(isShown(name));
        EXPECT_EQ(textOf(findShown(shown(name)->getParent(), "sp_NUM")), left);
        tap(name);
        play(1);
        tap("btn_SZ");
        play(1);
    }
    drag(slots[1], slots[2]);
    tap(slots[1]);
    play(1);
    // The picker lies over the team, whose cards bear their names, too.
    Node* defence = SceneManager::getInctanse()->m_curLayer->getChildren().back();
    Node* picker = defence->getChildren().back();
    ASSERT_TRUE(dynamic_cast<Handbook*>(picker));
    EXPECT_FALSE(findShown(picker, name)) << "both copies are in the team";
    tap("bnt_FH");
    play(1);
    tap("btn_JTY");  // the next flag
    tap("btn_KSZD");
    play(1.5f);
    EXPECT_EQ(stage(), Stage::CityWar);
    EXPECT_EQ(game->cityWarInfo->watchTeam, (std::vector<std::string>{"1_card", "", "1_card", ""}));
    EXPECT_EQ(game->cityWarInfo->watchTeamIndex, "1");
    EXPECT_EQ(stored()["war"]["watch"]["flag"].text(), "1");

    tap("btn_FSZR");
    play(1.5f);
    const auto onScreen = [this] { return Master::slotIds(game->myMaster->cityWarArmy); };
    finger(TouchPhase::Began, slots[0]);
    finger(TouchPhase::Began, slots[1], 1);
    finger(TouchPhase::Moved, slots[1] + Vec2(0, 30), 1);
    finger(TouchPhase::Ended, slots[1], 1);
    EXPECT_EQ(onScreen().front(), "1_card") << "a second finger drops nothing";
    finger(TouchPhase::Moved, slots[1]);
    finger(TouchPhase::Ended, slots[1]);
    EXPECT_EQ(onScreen(), (std::vector<std::string>{"", "1_card", "1_card", ""}));
}

// The capital is not the first city; no flag is chosen yet.
TEST_F(WarTest, ADefendersFlagCountsOnceItIsSaved) {
    for (const char* arrow : {"btn_JTZ", "btn_JTY"}) {
        for (const auto& [way, flag] : {std::pair("bnt_FH", "0"), std::pair("btn_KSZD", "1")}) {
            logInAs(
                {guidesSeen(), warrior, R"({"capital_city":"2","war":{"watch":{"cards":["1_card","","",""]}},
                "cities":{"0":{"status":1},"1":{"status":2},"2":{"status":2}}})"});
            openWar();
            tap("btn_FSZR");
            play(1.5f);
            tap(arrow);
            play(0.3f);
            tap(way);
            play(1.5f);
            EXPECT_EQ(game->cityWarInfo->watchTeamIndex, flag) << arrow;
        }
    }
}

TEST_F(WarTest, ADefenderWhoseCopyIsSpentLeavesHisSlot) {
    change(R"({"heroSoul":9000,"war":{"watch":{"cards":["1_card","","1_card",""]}}})");
    logIn();
    openWar();
    tap("btn_FSZR");
    play(1.5f);
    tap("Image_ZW1");
    for (const char* button : {"btn_SJ", "Level up", "OK"}) {
        play(1);
        tap(button);
    }
    play(1);
    EXPECT_EQ(game->myMaster->getMyTargetIndexCardBase("1_card")->num, 1);
    EXPECT_EQ(Master::slotIds(game->myMaster->cityWarArmy), (std::vector<std::string>{"1_card", "", "", ""}));
}

}  // namespace
