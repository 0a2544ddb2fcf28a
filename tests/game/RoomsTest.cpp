/*
 * Plays challenge rooms to a victory or a defeat and checks whether the bonus is granted.
 * `enterRoom` sets up the teams and the room's script and opens the battle. A test then starts
 * turns and removes cards until `win` or `lose` ends the fight, and `finish` notes whether the
 * request asked for the bonus. `expectBonus` compares this with the script's own answer, so it
 * must come after one of those two. The battles share `data` and `rooms`, which is why every
 * scenario enters its room again.
 */
#include <functional>

#include "BoardFixture.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "NetWork/NetworkManager.h"
#include "Tools/ParseData.h"
#include "engine/base/NotificationCenter.h"

namespace {

using Team = std::vector<std::string>;

// The cards that some rooms ask for.
constexpr const char *rowan = "1_card", *nerine = "4_card", *calder = "7_card";

// Battles in challenge rooms, with the enemies from the game's table. Each room has a bonus condition.
// Players who win and meet the condition get a bonus award.
//
// The battles do not tick by themselves: turns start and cards die only when the test says so.
class RoomsTest : public BoardTest {
protected:
    RoomsTest() {
        // The value 9 is none of the camps 1 to 4 or the races 0 and 7 below, so a plain card such
        // as "red" differs only in its colour.
        constexpr int noCamp = 9, noRace = 9, human = 0, spirit = 7;
        constexpr int blue = GemColour::Blue, red = GemColour::Red, green = GemColour::Green,
                      brown = GemColour::Brown, yellow = GemColour::Yellow;
        const struct {
            const char* id;
            std::vector<int> colours;
            int camp = noCamp, race = noRace;
        } cards[] = {
            {rowan, {blue}},
            {nerine, {blue}},
            {calder, {blue}},
            {"red", {red}},
            {"green", {green}},
            {"brown", {brown}},
            {"yellow", {yellow}},
            {"brown and yellow", {brown, yellow}},
            {"colourless", {}},  // counts as a member of every race
            {"of Thornwick", {blue}, 1},
            {"of Anvil Deep", {blue}, 2},
            {"of Saltspire", {blue}, 3},
            {"of Cinderhold", {blue}, 4},
            {"human", {blue}, noCamp, human},
            {"spirit", {blue}, noCamp, spirit},
        };
        for (const auto& one : cards) {
            // `define` returns a card that exists already, so the fields below are overwritten for
            // it too.
            CardBase* card = define(one.id);
            card->type = one.colours;
            card->camp = one.camp;
            card->race = one.race;
        }
    }
    // The managers are shared with later tests, so this test's room and requests must not stay
    // behind.
    ~RoomsTest() override {
        rooms->createGuanka("");
        NetworkManager::getInstance()->forgetRequests();
    }

    // An unknown id becomes a copy of the first card in the table, which therefore must not be
    // empty. This gives a usable card even to an enemy that only the room table names.
    CardBase* define(const std::string& id) {
        if (CardBase* known = data->getCardBaseById(id)) return known;
        auto* card = new CardBase(*data->allCardBase[0]);
        card->id = id;
        data->allCardBase.push_back(card);
        return card;
    }
    void giveTeam(Master* side, const Team& ids) {
        // `createArmy` leaves a slot empty if it does not know the id, so the cards have to be
        // defined first.
        for (const std::string& id : ids) define(id);
        side->setArmy(owned(new Army));
        // The last argument is true for the player and the lent team. Otherwise, the player would
        // only get cards that they own.
        side->createArmy(ids, side->army, side != data->enemyMaster);
    }

    // The table's row of a room. "1_2_3" is room 3 on floor 2 of the first city.
    Json rowOf(const std::string& room) const {
        const int city = room[0] - '1';  // the table counts cities from 0, floors and rooms from 1
        // "2_4_5" reads city "1", floor "4" and room "5". City and floor must be single digits,
        // because their positions in the name are fixed.
        return roomTable[std::to_string(city)][room.substr(2, 1)]["rooms"][room.substr(4)];
    }
    // The rooms that a name stands for: "2_1_" means all five rooms of this floor.
    static std::vector<std::string> roomsOf(const std::string& name) {
        if (!name.ends_with('_')) return {name};
        std::vector<std::string> all;
        for (int number = 1; number <= 5; ++number) all.push_back(name + std::to_string(number));
        return all;
    }
    std::string conditionOf(const std::string& room) const { return rowOf(room)["ext_term_desc"][0].text(); }

    void enterRoom(const std::string& room, Team team = {"red", "green"}) {
        // The previous battle leaves, and a frame passes, before its teams are replaced below.
        if (battle) battle->removeFromParent();
        playFor(1.0 / 60);
        Team enemies{"53_card", "53_card"};
        // Cleared first, so that a room without a row does not keep the ids of the room before.
        data->presetCardIds.clear();
        // A room without a row keeps the two default enemies.
        if (const Json row = rowOf(room)) {
            enemies.clear();
            for (const Json& enemy : row["enemy"].items()) enemies.push_back(enemy[0].text());
            row.get("params", data->presetCardIds);
        }
        if (room == "1_1_1")
            team = {"104_card", "2_card", "3_card", "4_card"};       // this room lends its own team
        for (const char* id : {"53_card", "5017_card"}) define(id);  // the second wave of room 1_4_5
        // Both masters get the same team, so the battle has the same cards whether it uses the
        // lent team or the player's own.
        giveTeam(data->specialMaster, team);
        giveTeam(data->myMaster, team);
        giveTeam(data->enemyMaster, enemies);
        // `playUntilTurn` derives the side from this count, so a new battle has to start at 0 with
        // the player's turn.
        data->roundCount = 0;
        rooms->levelId = room;
        rooms->createGuanka(room);
        enter();
        tickByHand();
        playFor(1);
        tickByHand();  // again, because the arrival of the cards has started the ticks
    }

    // Starts all turns up to this one. The player has turns 1, 3, 5 ... `MyTurnAtcion` and `EnemyTurnAtcion`
    // count the turns.
    void playUntilTurn(int last) {
        // Turns already started are not repeated: after `playUntilTurn(3)`, a call with 5 starts
        // only turns 4 and 5. The loop also stops when the room's script ends the fight.
        while (data->roundCount < last && battle->isFightActive) {
            // A count of 0 means that turn 1 comes next, which is the player's. A count of 1 leads
            // to the enemy's turn 2.
            data->isMyTurn = data->roundCount % 2 == 0;
            battle->announcedSide = OpenBattle::Side::None;
            if (!data->isMyTurn) {
                battle->EnemyTurnAtcion();
                continue;
            }
            battle->MyTurnAtcion();
            const bool hasBoard = gem(0, 0);  // only after `fillBoard`
            // Tests without a board need only the turn count, so they skip the player's stages.
            if (!hasBoard) continue;
            battle->isBoardSettled = true;
            battle->gameStage = BattleStage::OwnBegin;
            battle->GameStageManager(0);  // tells the script that the player can make a move
        }
    }
    void die(CardSprite* card) {
        // `ASSERT_TRUE` leaves only this function. If `boundEnemy` finds nothing, the failure is
        // reported here and the test goes on.
        ASSERT_TRUE(card);
        takeAway(card);  // without the time of a death animation
    }
    // The first remaining card is taken each time. The script can remove enemies or end the fight
    // itself, so both are checked before each death.
    void win() {
        while (battle->isFightActive && !battle->enemyMaster->army->cards.empty()) die(enemy(0));
        finish();
    }
    void lose() {
        while (!battle->ownArmy->cards.empty()) die(own(0));
        finish();
    }
    // Waits for the last death animations and answers the request with the result.
    void finish() {
        // Waits for at most 50 steps of 0.1, which is 5 seconds. A fight that is still active then
        // fails the next check.
        for (int i = 0; battle->isFightActive && i < 50; ++i) playFor(0.1);
        EXPECT_FALSE(battle->isFightActive);
        const std::string& request = ParseData::getInstance()->requestText;
        // The text must match exactly, without a space after the colon.
        hasRequestedBonus = request.find(R"("get_ext_award":true)") != std::string::npos;
        NotificationCenter::getInstance()->postNotification("cmd_endfight");
    }

    // Checks both sides of the rule: what the script says after a victory, and what the game asked
    // the server for. A met condition does not count after a defeat.
    void expectBonus(bool isExpected) {
        EXPECT_EQ(data->isFightWin && rooms->getISSatisfy(), isExpected);
        EXPECT_EQ(hasRequestedBonus, isExpected);
    }

    JsonDocument roomTable{"rooms", table("challenge_config.json")};
    GuankaManager* rooms = GuankaManager::getInstance();
    // Set by `finish` and kept until the next battle ends.
    bool hasRequestedBonus = false;
};

TEST_F(RoomsTest, ARefusedSurrenderKeepsTheBonus) {
    // This team has no brown card, so it meets the room's condition. The surrender stops the
    // fight, the refused request resumes it, and the later victory must still earn the bonus.
    enterRoom("2_2_1", {"yellow", "red"});
    battle->QuitGame(nullptr);
    EXPECT_FALSE(battle->isFightActive);
    const char* const requestRefused = "cmd_connecterrornotback";
    NotificationCenter::getInstance()->postNotification(requestRefused);
    ASSERT_TRUE(battle->isFightActive);
    win();
    expectBonus(true);
}

TEST_F(RoomsTest, OtherBattlesIgnoreThePreviousRoomsCondition) {
    constexpr const char* loseNoCard = "1_1_4";
    // The first visit leaves the script of this room behind. In the second battle, losing a card
    // would break its condition if the script were still told about it.
    enterRoom(loseNoCard);
    data->fightType = FightType::Conquest;  // instead of `ChallengeRoom`
    enterRoom(loseNoCard);
    die(own(0));
    EXPECT_TRUE(rooms->getISSatisfy()) << "The script gets no events.";
}

TEST_F(RoomsTest, SomeConditionsDependOnThePlayersTeam) {
    struct Case {
        const char* rooms;  // one room or a whole floor, see `roomsOf`
        const char* condition;
        Team allowed, forbidden;
    };
    // A card with two colours counts for both: "brown and yellow" passes "only yellow cards" but
    // breaks "no brown card". Where a condition says "only" or "no", the forbidden team also has a
    // fitting card, so a single wrong one must be enough. The condition's text serves only as a
    // label for failures.
    const Case cases[] = {
        {"1_3_3", "no brown card", {"yellow", "red"}, {"yellow", "brown and yellow"}},
        {"1_4_1", "only humans", {"human", "colourless"}, {"human", "spirit"}},
        {"2_1_", "with Rowan", {"red", rowan}, {"red", calder}},
        {"2_2_", "no brown card", {"yellow", "red"}, {"yellow", "brown and yellow"}},
        {"2_3_", "only yellow cards", {"yellow", "brown and yellow"}, {"yellow", "brown"}},
        {"2_4_", "only Thornwick", {"of Thornwick", "of Thornwick"}, {"of Thornwick", "of Anvil Deep"}},
        {"3_1_", "with Calder", {calder, "red"}, {rowan, "red"}},
        {"3_2_", "no green card", {"brown", "red"}, {"brown", "green"}},
        {"3_3_", "only Anvil Deep", {"of Anvil Deep", "of Anvil Deep"}, {"of Saltspire", "of Anvil Deep"}},
        {"4_1_", "with Nerine", {"red", nerine}, {"red", calder}},
        {"4_2_", "with Calder", {"red", calder}, {"red", nerine}},
        {"4_3_", "no red card", {"brown", "green"}, {"brown", "red"}},
        {"4_4_", "only Saltspire", {"of Saltspire", "of Saltspire"}, {"of Saltspire", "of Cinderhold"}},
        {"5_2_", "only spirits", {"spirit", "colourless"}, {"spirit", "human"}},
        {"5_3_", "no brown card", {"yellow", "red"}, {"brown and yellow", "red"}},
        {"5_4_", "only Cinderhold", {"of Cinderhold", "of Cinderhold"}, {"of Cinderhold", "of Thornwick"}},
    };
    for (const Case& c : cases) {
        for (const std::string& room : roomsOf(c.rooms)) {
            SCOPED_TRACE(room + ": " + c.condition);
            enterRoom(room, c.allowed);
            win();
            expectBonus(true);
            enterRoom(room, c.forbidden);
            win();
            expectBonus(false);
            // The right team alone is not enough, because a defeat gives no bonus.
            enterRoom(room, c.allowed);
            lose();
            expectBonus(false);
        }
    }
}

TEST_F(RoomsTest, SomeConditionsLimitTheNumberOfTurns) {
    const struct {
        const char* room;
        int lastTurn;
    } cases[] = {
        {"1_2_3", 50},  {"1_3_2", 40}, {"3_4_1", 50}, {"3_4_2", 70}, {"3_4_3", 80}, {"3_4_4", 90},
        {"3_4_5", 100}, {"5_1_1", 30}, {"5_1_2", 45}, {"5_1_3", 60}, {"5_1_4", 75}, {"5_1_5", 90},
    };
    for (const auto& [room, lastTurn] : cases) {
        SCOPED_TRACE(room);
        // The text is built from the same number as the battles below, so the promise to the
        // player and the rule cannot drift apart.
        EXPECT_EQ(conditionOf(room), "Win by turn " + std::to_string(lastTurn));
        enterRoom(room);
        // The limit is inclusive: in room 1_2_3, a victory in turn 50 still counts, and one in
        // turn 51 does not.
        playUntilTurn(lastTurn);
        win();
        expectBonus(true);
        enterRoom(room);
        playUntilTurn(lastTurn + 1);
        win();
        expectBonus(false);
    }
}

// --- The rooms of the first city, which have a story

class RoomStoriesTest : public RoomsTest {
protected:
    size_t enemies() { return battle->enemyMaster->army->cards.size(); }

    // Five brown gems on the board create a root, which binds an enemy.
    CardSprite* boundEnemy() {
        // Returns the first enemy with the status, or null if no root holds one.
        for (CardSprite* card : battle->enemyMaster->army->cards) {
            if (card->IShaveTargetDebuff(Status::Cirrus)) return card;
        }
        return nullptr;
    }
    void fillBoard() {
        // The battle ticks by itself only until the player can act. From then on, `playUntilTurn`
        // finds gems and also runs the player's stage.
        battle->IsOpenUpdateLogic(true);
        awaitStage(BattleStage::OwnAction);
        tickByHand();
    }
    void cast(CardSprite* card) {
        // Tells the script directly that a cast has ended, without a real skill. The 3 seconds let
        // the consequences happen, such as a hireling leaving.
        rooms->Pass_UseSkillEndCheck(card);
        playFor(3);
    }
    void clearGreenGems(int count) {
        // The board is filled if its last cell is empty.
        if (!battle->sushiMatrix[board::cells - 1]) fillBoard();
        for (int cell = 0; cell < board::cells && count > 0; ++cell) {
            SushiSprite* gem = battle->sushiMatrix[cell];
            if (!gem || gem->isClearing) continue;
            // Gems are recoloured, so the number of cleared green gems does not depend on which
            // colours the board happens to have.
            gem->setImgIndex(GemColour::Green);
            gem->setIsNeedRemove(true);
            --count;
        }
        battle->removeSushi();
    }
};

TEST_F(RoomStoriesTest, PlayersWhoMeetTheConditionGetTheBonus) {
    struct Case {
        const char *room, *condition;
        std::function<void()> meetCondition;
        std::function<void()> missCondition;  // null if every victory meets the condition
    };
    const auto nothing = [] {};
    // `win` follows each of these functions and removes the enemies that are left, so a function
    // only has to do what decides the condition. Room 1_2_5 recognises its enemies by id, which is
    // why renaming one is enough to miss it.
    const Case cases[] = {
        {"1_1_1", "Keep all 4 alive until turn 13",
         [&] {
             playUntilTurn(13);
             EXPECT_EQ(enemies(), 0u) << "Help has arrived.";
         },
         [&] {
             // With one of the four cards lost, no help comes, and all enemies are still there
             // after turn 13.
             playUntilTurn(3);
             die(own(1));
             playUntilTurn(14);
             EXPECT_EQ(enemies(), 4u);
         }},
        {"1_1_2", "Defeat 2 hirelings held by roots",
         [&] {
             fillBoard();
             playUntilTurn(3);
             die(boundEnemy());
             playUntilTurn(5);
             die(boundEnemy());
         },
         [&] {
             // Only one enemy dies while it is bound, which is one too few.
             fillBoard();
             playUntilTurn(3);
             die(boundEnemy());
         }},
        {"1_1_3", "Let 2 hirelings cast by turn 40",
         [&] {
             playUntilTurn(2);
             cast(enemy(0));
             // The first hireling has left, so `enemy(0)` is a different card now.
             cast(enemy(0));
             EXPECT_EQ(enemies(), 2u) << "Hirelings leave after their cast.";
         },
         [&] {
             playUntilTurn(2);
             cast(enemy(0));
             playUntilTurn(42);
             cast(enemy(0));
         }},
        {"1_1_4", "Lose no card", nothing, [&] { die(own(0)); }},
        {"1_1_5", "Let the garden take 1 enemy",  // for 8 green gems
         [&] {
             playUntilTurn(1);
             clearGreenGems(5);
             playUntilTurn(3);
             // 5 and 3 gems make the 8 that are needed, so the count carries over from turn to
             // turn.
             clearGreenGems(3);
             playUntilTurn(4);
             EXPECT_EQ(enemies(), 3u);
         },
         [&] {
             playUntilTurn(1);
             clearGreenGems(7);
             playUntilTurn(4);
             EXPECT_EQ(enemies(), 4u);
         }},
        {"1_2_1", "Win", nothing, nullptr},
        {"1_2_2", "Win", nothing, nullptr},
        {"1_2_4", "Your first card must survive", [&] { die(own(1)); }, [&] { die(own(0)); }},
        {"1_2_5", "Defeat 3 Torch Riders", nothing, [&] { enemy(1)->id = "another card"; }},
        {"1_3_1", "Let no enemy run away",  // one runs in turns 10, 20, 30 and 40
         [&] {
             // One death before turn 10 and another before turn 20 are enough to keep the enemies
             // from running in those turns. `win` defeats the rest before turn 30.
             playUntilTurn(3);
             die(enemy(0));
             playUntilTurn(19);
             die(enemy(0));
             playUntilTurn(20);
         },
         [&] {
             playUntilTurn(10);
             playFor(1);
             EXPECT_EQ(enemies(), 3u);
         }},
        {"1_3_4", "Defeat both Shieldbearers first",
         [&] {
             die(enemy(2));
             die(enemy(0));
         },
         [&] {
             // The remaining cards move up, so the second call hits the card that was at index 1,
             // which is no Shieldbearer. Above, index 2 goes first and leaves index 0 unchanged.
             die(enemy(0));
             die(enemy(0));
         }},
        {"1_3_5", "Defeat the Smiling Sister first",
         [&] {
             die(enemy(1));
             EXPECT_EQ(enemies(), 3u);
         },
         [&] { die(enemy(0)); }},
        {"1_4_2", "Turn 10: at most 3 enemies left",  // then 2, 1 and 0 in turns 20, 30 and 40
         [&] {
             // Leaves 3 enemies at turn 10, 2 at turn 20 and 1 at turn 30. `win` removes the last
             // before turn 40.
             for (int turn : {10, 20, 30}) {
                 die(enemy(0));
                 playUntilTurn(turn);
             }
         },
         [&] {
             // With one death, 3 enemies are left at turn 20, where only 2 are allowed.
             die(enemy(0));
             playUntilTurn(20);
         }},
        {"1_4_3", "Nobody is hurt before turn 17",
         [&] {
             // Turn 17 itself is already late enough for a card to be hurt.
             playUntilTurn(17);
             kill(own(0));
             playUntilTurn(18);
         },
         [&] {
             playUntilTurn(15);
             kill(own(0));
             playUntilTurn(17);
         }},
        {"1_4_4", "Win. She can’t help it", nothing, nullptr},
        {"1_4_5", "Beat the first wave by turn 70",
         [&] {
             playUntilTurn(70);
             while (enemies() > 1) die(enemy(0));
             // The last card of the first wave is taken separately, so that the loop does not run
             // on into the second wave.
             die(enemy(0));
             // Only the first wave has a time limit, so the second may last beyond turn 70.
             playUntilTurn(90);
         },
         [&] { playUntilTurn(71); }},
    };
    // Three cards, because some scenarios lose one and must still be able to win.
    const Team team{"red", "green", "yellow"};
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.room) + ": " + c.condition);
        EXPECT_EQ(conditionOf(c.room), c.condition);

        enterRoom(c.room, team);
        c.meetCondition();
        win();
        EXPECT_TRUE(data->isFightWin);
        expectBonus(true);

        if (c.missCondition) {
            enterRoom(c.room, team);
            c.missCondition();
            win();
            // Shows that the bonus is missing because of the condition and not because of a
            // defeat.
            EXPECT_TRUE(data->isFightWin);
            expectBonus(false);
        }

        enterRoom(c.room, team);
        lose();
        expectBonus(false);
    }
}

}  // namespace
