#pragma once

#include <algorithm>
#include <cstdlib>
#include <set>
#include <string>

#include "SessionTest.h"
#include "engine/scene/Node.h"
#include "host/NodeTree.h"

inline constexpr int day = 24 * 60 * 60;

// A player who receives awards: from the shop, from events and for tasks. After each test, the game and the
// server must agree on what the player owns.
class AwardFixture : public SessionTest {
protected:
    AwardFixture() { logInAs({R"({"lv":20,"coin":1000,"diamond":100})"}); }
    void TearDown() override { expectServerAgrees(); }

    void openShop(ShopTab::Value tab) {
        game->storeTab = tab;
        requests->send_getStoreConfig();
        awaitStage(Stage::Store);
        letPanelsSlideIn();
    }
    // The award on the screen must be something that the player has received since `before`.
    static void expectShownAward(Belongings before) {
        std::set<int> gains;
        for (const auto& [what, amount] : ownedInGame()) gains.insert(amount - before[what]);
        const int shownAmount = std::atoi(textIn(awardText).c_str());
        EXPECT_GT(shownAmount, 0);
        EXPECT_TRUE(gains.contains(shownAmount)) << shownAmount;
    }
    // Returns the amount of the last award in the row of this button or title.
    static std::string promisedBeside(const std::string& nameOrText) {
        Node* row = shown(nameOrText)->getParent();
        for (const char* amount : {"Text_JL3", "Text_JL2", "Text_JL1"}) {
            if (Node* last = findShown(row, amount)) return textOf(last);
        }
        return textOf(findShown(row, awardText));
    }
    // Claims the award in the row of the topmost claim button.
    static void claimPromisedAward() {
        const Belongings before = ownedInGame();
        const std::string promised = promisedBeside(claimButton);
        tapAndWait(claimButton);
        EXPECT_EQ(textIn(awardText), promised);
        expectShownAward(before);
    }
};
