// The tools on the battle screen that only developers see.
#include "BattleScreenFixture.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Tools/Settings.h"

namespace {

TEST_F(BattleScreenTest, PlayersDoNotSeeTheDeveloperTools) {
    EXPECT_FALSE(hasTools());
    EXPECT_FALSE(skillEditor()->isVisible());
}

class DeveloperToolsTest : public BattleScreenTest {
protected:
    DeveloperToolsTest() { Settings::current().developer = true; }
    ~DeveloperToolsTest() override {
        Settings::current().developer = false;
        // Clears the rows that the skill editor has changed, because all battles use them. Each skill fills
        // the rows that it needs.
        SkillCoreData emptyRow;
        for (Skill* row : SkillManage::getInstance()->skillArray) row->initSkillData(&emptyRow);
    }

    // The positions of the buttons.
    static constexpr Vec2 chargeEnemies{1284, 730}, openSkillEditor{400, 730}, killEnemies{1150, 730};
};

TEST_F(DeveloperToolsTest, DevelopersCanChargeAllEnemies) {
    tap(chargeEnemies);
    EXPECT_EQ(enemy(0)->mp, enemy(0)->f_maxmp);
    EXPECT_EQ(own(0)->mp, 0);
}

TEST_F(DeveloperToolsTest, DevelopersCanKillAllEnemies) {
    tap(killEnemies);
    EXPECT_TRUE(battle->enemyMaster->army->cards.empty());
}

TEST_F(DeveloperToolsTest, TheSkillEditorReportsAnEmptyFormButSavesIt) {
    const char *saveButton = "Button_2", *error = "Text_Error";
    constexpr int valueOfEmptyField = 123456789;
    tap(openSkillEditor);
    ASSERT_TRUE(skillEditor()->isVisible());
    tap(saveButton);
    EXPECT_TRUE(isShown(error));
    EXPECT_EQ(SkillManage::getInstance()->skillArray[0]->LogicP, std::vector<int>(4, valueOfEmptyField));
}

}  // namespace
