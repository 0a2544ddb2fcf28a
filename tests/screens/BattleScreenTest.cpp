// What the battle screen announces: special moves, the next turn, and a lost connection.
#include <algorithm>
#include <vector>

#include "BattleScreenFixture.h"
#include "engine/base/NotificationCenter.h"

namespace {

// The same gems can cause an extra turn, a surge of mana and a critical hit at once.
class AnnouncementTest : public BattleScreenTest {
protected:
    void announceThree(Vec2 place) {
        const char *extraTurn = "pic_ewaihuihe.png", *manaSurge = "pic_baojixuneng.png",
                   *criticalHit = "pic_gongjibaoji.png";
        for (const char* picture : {extraTurn, manaSurge, criticalHit}) announce(picture, place);
    }
    // Returns the heights of all visible announcements, the lowest first.
    std::vector<float> shownHeights() {
        std::vector<float> heights;
        for (Node* announcement : announcements()) {
            if (announcement) heights.push_back(announcement->getPositionY());
        }
        std::ranges::sort(heights);
        return heights;
    }
};

TEST_F(AnnouncementTest, AnnouncementsDoNotOverlap) {
    constexpr float letterHeight = 80;
    const Vec2 middleOfBoard(320, 320), topLeft(20, 620), bottomRight(620, 20);
    for (Vec2 place : {middleOfBoard, topLeft, bottomRight}) {
        announceThree(place);
        const std::vector<float> heights = shownHeights();
        ASSERT_EQ(heights.size(), 3u);
        EXPECT_GT(heights[1] - heights[0], letterHeight);
        EXPECT_GT(heights[2] - heights[1], letterHeight);
        ASSERT_TRUE(playUntil([this] { return shownHeights().empty(); }));
    }
}

TEST_F(AnnouncementTest, CastingASkillRemovesAllAnnouncements) {
    announceThree({320, 320});
    charge(own(1));
    battle->OpenTargeCP_Skill(own(1));
    EXPECT_TRUE(shownHeights().empty());
}

// The board is darkened while a skill is cast, and the banner must not keep glowing above it.
TEST_F(BattleScreenTest, TheTurnBannerMovesUnderTheCardsBeforeTheFirstCast) {
    const auto expectBannerMovesDown = [this] {
        const auto isBannerUnderCards = [this] {
            return turnBanner()->getLocalZOrder() < cardLayer()->getLocalZOrder();
        };
        constexpr double secondsUntilFirstCast = 0.85;
        EXPECT_FALSE(isBannerUnderCards()) << "The banner must be readable at first.";
        play(secondsUntilFirstCast);
        EXPECT_TRUE(isBannerUnderCards());
    };
    battle->EnemyTurnAtcion();
    expectBannerMovesDown();
    battle->MyTurnAtcion();
    expectBannerMovesDown();
}

TEST_F(BattleScreenTest, ALostConnectionOpensOnlyOneMessageBox) {
    const char* lostConnection = "CMD_BackToArmLayer";
    const char* message = "The connection to the duel was lost. Please log in again.";
    const size_t childrenBefore = battle->getChildren().size();
    for (int reports = 0; reports < 2; ++reports) post(lostConnection);
    EXPECT_EQ(battle->getChildren().size(), childrenBefore + 1);
    EXPECT_TRUE(isShown(message));
    letScreenChange();
    tap("OK");
    awaitHidden(message);
}

}  // namespace
