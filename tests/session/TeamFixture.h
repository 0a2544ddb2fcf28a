#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

// The screen on which players choose the cards and the flag of their teams.
//
// In these tests, a team is written as the numbers of its cards, with "-" for an empty slot: "12-3". The
// first team is "123-" with flag 2, the second one is "-6--" with flag 3, and the team of the arena is
// "1235".
class TeamFixture : public SessionTest {
protected:
    TeamFixture() { startAs(); }
    // Logs in a new player and opens the first team. `patch` changes the player's record first.
    void startAs(const std::string& patch = "{}") {
        constexpr int firstStage = 1, afterLastStage = 9;
        open(Stage::Login);  // closes the previous player's team screen
        logInAs({R"({"lv":20,"diamond":0,"stamina":90,"capital_city":"0",
            "cards":{"1_card":{"num":1,"lv":4},"2_card":{"num":1},"3_card":{"num":1},"6_card":{"num":1},
                     "5_card":{"num":1}},
            "teams":[{"cards":["1_card","2_card","3_card",""],"flag":"2"},
                     {"cards":["","6_card","",""],"flag":"3"},{},{}],
            "pve":{"step":5,"picks":["1_card","2_card","3_card","5_card"],
                   "order":["1_card","2_card","3_card","5_card"]}})",
                 withCity("0", CityStatus::Conquered, afterLastStage),
                 withCity("1", CityStatus::BeingConquered, firstStage), withCity("2", CityStatus::Conquered),
                 withCity("3", CityStatus::Conquered), patch});
        openTeams();
    }
    static void openTeams() {
        SceneManager::getInctanse()->m_armyMode = ArmyMode::Normal;
        open(Stage::TeamFormation);
    }
    // The next battle is the second stage of the second city.
    void prepareConquest() const {
        game->fightType = FightType::Conquest;
        game->currentCityId = "1";
        game->currentStage = 1;
    }

    static std::string written(const std::vector<std::string>& ids) {
        std::string text;
        for (const std::string& id : ids) text += id.empty() ? "-" : id.substr(0, id.find('_'));
        return text;
    }
    static std::string shownTeam() {
        constexpr Vec2 middleOfCard{217, 124};  // relative to its lower left corner
        std::vector<std::string> ids(4);
        for (const CardSprite* card : cardsBelow(Director::getInstance()->getRunningScene())) {
            const Vec2 middle = card->getParent()->convertToWorldSpace(card->getPosition()) + middleOfCard;
            const auto* slot = std::ranges::find(teamSlots, middle);
            if (slot == std::end(teamSlots)) return "a card beside its slot";
            std::string& id = ids[static_cast<size_t>(slot - teamSlots)];
            if (!id.empty()) return "two cards in a slot";
            id = card->id;
        }
        return written(ids);
    }
    // The team that the game uses for the next fight.
    std::string usedTeam() const { return written(Master::slotIds(game->myMaster->army)); }
    std::string storedTeam(int number) {
        return written(stored()["teams"][number]["cards"].places<std::string>());
    }
    std::string storedFlag(int number) { return stored()["teams"][number]["flag"].text(); }

private:
    static std::vector<CardSprite*> cardsBelow(Node* node) {
        std::vector<CardSprite*> cards;
        for (Node* child : node->getChildren()) {
            if (auto* card = dynamic_cast<CardSprite*>(child)) cards.push_back(card);
            for (CardSprite* card : cardsBelow(child)) cards.push_back(card);
        }
        return cards;
    }
};
