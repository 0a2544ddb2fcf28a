#pragma once

#include <string>

#include "CoreFight/Cards/CardSprite.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "engine/base/Format.h"

// The numbers of some cards, named after the copies that the player owns.
inline constexpr int cardInTeam = 1;      // two copies on level 1, both in the first team
inline constexpr int cardWithSpares = 3;  // five copies on level 3
inline constexpr int missingCard = 5;
inline constexpr int singleCard = 6;  // one copy on level 2

// A player who opens the screen of a single card. After each test, the game and the server must agree on what
// the player owns.
class CardScreenFixture : public SessionTest {
protected:
    CardScreenFixture() { startAs(); }
    void TearDown() override { expectServerAgrees(); }

    // Logs in a new player and opens the list of all cards. `patch` changes the player's record first.
    void startAs(const std::string& patch = "{}") {
        logInAs({R"({"lv":20,"coin":5000,"heroSoul":5000,"capital_city":"0",
            "cards":{"1_card":{"num":2,"lv":1},"2_card":{"num":1,"lv":1},"3_card":{"num":5,"lv":3},
                     "5_card":{"num":0,"lv":1},"6_card":{"num":1,"lv":2}},
            "teams":[{"cards":["1_card","1_card","2_card",""],"flag":"0"}]})",
                 withCity("0", CityStatus::Conquered), patch});
        open(Stage::Handbook);
    }
    Cardmoreinfolayer* openCard(int number, int mode = Cardmoreinfolayer::OfHandbook) {
        auto* screen = Cardmoreinfolayer::create(number, mode, {&cardChanges, &Ear::hear});
        SceneManager::getInctanse()->m_curLayer->addChild(screen, 10);
        playFrame();
        return screen;
    }
    const CardData& card(int number) const {
        return *game->myMaster->getMyTargetIndexCardBase(format("%d_card", number));
    }

    Ear cardChanges;  // counts how often the card screen reports a change to the screen below it
};
