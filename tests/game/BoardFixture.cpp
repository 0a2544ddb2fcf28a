/*
 * Builds a tiny game in which battles can run: generated pictures and scene files, three card
 * definitions and two equal teams. The constructor prepares all of this before `enter()` creates
 * the battle from it, and `begin()` goes on until the player may act. The other helpers then
 * change gems and cards directly, or send touches and notifications that the battle reacts to. A
 * listener counts the battle's messages in `messages`, so that tests can check how often something
 * happened.
 */
#include "BoardFixture.h"

#include "CoreFight/AI.h"
#include "CoreFight/Cards/Formula.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/Trigger.h"
#include "SceneManager.h"
#include "Tools/ParseData.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Touch.h"

namespace {

// A white PNG of 80 x 80 pixels.
const std::string whiteGem(
    "\211\120\116\107\015\012\032\012\000\000\000\015\111\110\104\122\000\000\000\120\000\000\000\120\001\000"
    "\000\000\000\246\152\317\000\000\000\000\024\111\104\101\124\170\332\143\370\017\007\014\243\314\121\346"
    "\050"
    "\223\266\114\000\364\247\035\016\124\127\262\375\000\000\000\000\111\105\116\104\256\102\140\202",
    77);

// The colour of each cell. The board has no matches, and no swap would make a match.
int quietColour(int cell) {
    // Row 0 is 0 1 2 3 4 5 6 0 and row 1 starts with 3. Equal colours in one row or column are
    // seven cells apart, so three cells in a line all differ. A swap brings at most one new gem
    // into such a line, which makes two equal gems at best, not three.
    return (board::colOf(cell) + 3 * board::rowOf(cell)) % 7;
}

}  // namespace

// Writes into the map of the fixture through a reference, so it must not outlive that map.
struct BoardTest::Listener : Ref {
    explicit Listener(std::map<std::string, int>& messages) : messages(messages) {
        auto* center = NotificationCenter::getInstance();
        center->addObserver(this, &Listener::endTurn, "cmd_changeright");
        center->addObserver(this, &Listener::cast, "cmd_enemyfightskill");
        center->addObserver(this, &Listener::win, "cmd_fightWinLayer");
        center->addObserver(this, &Listener::lose, "cmd_fightLoseLayer");
        center->addObserver(this, &Listener::die, "cmd_fightremovedeadcard");
    }
    void endTurn(Ref*) { ++messages["turn over"]; }
    void cast(Ref*) { ++messages["enemy casts"]; }
    void win(Ref*) { ++messages["won"]; }
    void lose(Ref*) { ++messages["lost"]; }
    void die(Ref*) { ++messages["card died"]; }
    std::map<std::string, int>& messages;
};

BoardTest::BoardTest() : listener(std::make_unique<Listener>(messages)) {
    std::string frames;
    // Seven names for the same white picture, one for each result of `quietColour`. Tests tell
    // gems apart by their index, not by their look. The separator goes before the later entries
    // because JSON allows no comma after the last one.
    for (int colour = 0; colour < 7; ++colour) {
        frames += format(R"(%s"stone_%d.png": [0, 0, 80, 80])", colour > 0 ? ", " : "", colour);
    }
    write("sushi.png", whiteGem);
    write("sushi.plist", R"({"picture": "sushi.png", "frames": {)" + frames + "}}");
    write("hurt.csb", R"({"nodes": [{"type": "text", "name": "Text_QD"}]})");
    std::string places;
    for (int number = 1; number <= 8; ++number) {
        // Nodes 1 to 4 stand on the left and 5 to 8 on the right, which makes four places for each
        // side.
        const int x = number <= 4 ? 170 : 1160;
        places += format(R"(%s{"type": "node", "name": "ProjectNode_%d", "at": [%d, 400]})",
                         number > 1 ? ", " : "", number, x);
    }
    write("zhupan.csb", R"({"nodes": [{"type": "panel", "name": "Panel_zhupan"},
        {"type": "node", "name": "our"}, {"type": "node", "name": "enemy"}, )" +
                            places + "]}");
    write("Time.csb", R"({"nodes": [{"type": "text", "name": "Text_WF"}]})");
    write("HuiH.csb", R"({"nodes": [{"type": "bitmap text", "name": "fnt_HHS"}]})");
    Files::refresh();

    std::vector<std::string> ids;
    for (int i = 0; i < 3; ++i) {
        auto* definition = new CardBase;
        // The ids are "900_card" to "902_card". `teach` uses the same number 900 for its skill.
        definition->id = std::to_string(900 + i) + "_card";
        definition->type = {i};
        definition->f_maxmp = energyCost;
        definition->attack = {startAttack};
        definition->defense = {startArmour};
        definition->hp = {startHp};
        definition->maxmp = {startMagic};
        definition->skillAniTime = 0.5f;
        definition->attackAniTime = 0.5f;
        data->allCardBase.push_back(definition);
        ids.push_back(definition->id);
    }
    data->specialMaster = owned(new Master);  // the challenge room lends the player this team
    for (Master* side : {data->specialMaster, data->enemyMaster}) {
        side->setArmy(owned(new Army));
        // The last argument is true for the player's team and false for the enemy's.
        side->createArmy(ids, side->army, side != data->enemyMaster);
    }
    data->fightType = FightType::ChallengeRoom;
}

// These objects outlive the fixture. Without the reset, a later test could start in the tutorial
// or in the enemy's turn.
BoardTest::~BoardTest() {
    SceneManager::getInctanse()->m_isNewBie = false;
    SceneManager::getInctanse()->m_newBieStep = 0;
    MaskLayer::getInstance()->guideStep = 0;
    MaskLayer::getInstance()->battleGuideCounter = 0;
    data->isMyTurn = true;
}

// Fatal assertions need a function without a return value, so the battle is stored in a member
// instead of being returned.
void BoardTest::enter() {
    battle = OpenBattle::create();
    ASSERT_TRUE(battle);
    scene->addChild(battle);
}

// Waits for at most 1200 frames, which are 20 seconds of game time. The stage is checked before
// each frame, so no time passes if it has already been reached.
void BoardTest::awaitStage(int stage) {
    for (int frame = 0; frame < 60 * 20; ++frame) {
        if (battle->gameStage == stage) return;
        playFor(1.0 / 60);
    }
    FAIL() << "The battle is in stage " << battle->gameStage << ", not in stage " << stage << ".";
}

void BoardTest::begin() {
    enter();
    awaitStage(BattleStage::OwnAction);
}

// The strings are listed as seen on the screen, with row 0 last: with two strings, the first one
// is row 1. A dot or a missing character keeps the quiet colour. The gems must exist already, so
// the battle has to be running.
void BoardTest::setBoard(const std::vector<const char*>& rows) {
    for (int cell = 0; cell < board::cells; ++cell) {
        battle->sushiMatrix[cell]->setImgIndex(quietColour(cell));
    }
    // Blue gems in the corner allow a few swaps, far from the rows that tests use.
    gem(7, 5)->setImgIndex(GemColour::Blue);
    gem(6, 6)->setImgIndex(GemColour::Blue);
    // The rows come after the blue gems, so a test can overwrite these as well.
    int row = static_cast<int>(rows.size()) - 1;
    for (const char* line : rows) {
        for (int col = 0; line[col]; ++col) {
            if (line[col] != '.') gem(row, col)->setImgIndex(line[col] - '0');
        }
        --row;
    }
    // The pictures are updated at the end, since a cell may have been given up to three colours by
    // then.
    for (int cell = 0; cell < board::cells; ++cell) battle->sushiMatrix[cell]->updateIMG();
}

// The 1 at (1, 2) goes down to (0, 2) and completes three in row 0, next to (0, 0) and (0, 1).
void BoardTest::setBoardWithMove() {
    setBoard({"..1.....", "11......"});
}

// Unlike `setBoard`, this fills the data from which a duel takes its first board, so it has to be
// called before the battle is created.
void BoardTest::setFirstDuelBoard() {
    auto colourAt = [this](int row, int col) -> int& {
        return data->pvpInitBoard[static_cast<size_t>(board::cellAt(row, col))];
    };
    for (int row = 0; row < board::side; ++row) {
        for (int col = 0; col < board::side; ++col) colourAt(row, col) = quietColour(board::cellAt(row, col));
    }
    // The move: (1, 4) goes down and completes a green run with (0, 2), which is green already, and (0, 3).
    colourAt(0, 3) = GemColour::Green;
    colourAt(1, 4) = GemColour::Green;
    colourAt(0, 4) = GemColour::Red;
}

void BoardTest::setNextGems(std::map<int, std::string> columns) {
    for (const auto& [col, colours] : columns) {
        // The last character belongs to the top row: "12" starts at row 8 - 2 = 6 and puts 1 into
        // row 6 and 2 into row 7. Further calls add to the list and do not replace it.
        int row = board::side - static_cast<int>(colours.size());
        for (char colour : colours) battle->presetColours.push_back({col, row++, colour - '0'});
    }
}

// Uses the same digits as `setBoard`, with "-" for an empty cell, so the index in the string is
// the column.
std::string BoardTest::row(int row) {
    std::string colours;
    for (int col = 0; col < board::side; ++col) {
        colours += gem(row, col) ? static_cast<char>('0' + gem(row, col)->getImgIndex()) : '-';
    }
    return colours;
}

void BoardTest::drag(int row, int col, int toRow, int toCol) {
    const Vec2 start = battle->positionOfItem(row, col) + battle->boardOffset;
    const Vec2 end = battle->positionOfItem(toRow, toCol) + battle->boardOffset;
    Input::touch(0, TouchPhase::Began, start);
    Input::touch(0, TouchPhase::Moved, end);
    Input::touch(0, TouchPhase::Ended, end);
    // The whole gesture happens at one moment. This frame gives the battle the chance to handle
    // it.
    playFor(1.0 / 60);
}

// Slots are counted in the current army: when a card leaves, the ones behind it move up. A test
// that needs the same card later has to keep the pointer. `at` throws if the slot does not exist.
CardSprite* BoardTest::enemy(size_t slot) {
    return battle->enemyMaster->army->cards.at(slot);
}

void BoardTest::kill(CardSprite* card) {
    // With one hit point and no armour, a hit of 1 is deadly, whatever the card had before. The
    // card leaves the army later, while time passes.
    card->currentHp = 1;
    card->currentArror = 0;
    Formula::getInstance()->hurt_normalF(1, card);
    NotificationCenter::getInstance()->postNotification("cmd_dishurt", card);
}

void BoardTest::teach(CardSprite* card, const std::vector<SkillRow>& rows) {
    // Replaces the whole table, so skills from an earlier table are no longer available.
    data->skillConfig = skillTableWith({{900, rows}});
    SkillData* skill = ParseData::getInstance()->getSkillData("900_skill");
    card->skillDataArray.clear();
    card->skillDataArray.pushBack(skill);
    // Given back after the array has taken the skill. In the other order, the skill could be
    // destroyed before it is stored.
    skill->release();
    card->mp = card->f_maxmp;
}

// Takes effect before the call returns: loops that empty an army this way let no time pass. The
// message is the one that the listener counts as "card died".
void BoardTest::takeAway(CardSprite* card) {
    card->isLeave = true;
    NotificationCenter::getInstance()->postNotification("cmd_fightremovedeadcard", card);
}

Trigger* BoardTest::addTrigger(CardSprite* card, int event, int skill) {
    Trigger* trigger = Trigger::create();
    trigger->triggerStage = event;
    trigger->skillID = skill;
    card->triggerArray.pushBack(trigger);
    // Returned so that callers can set more filters, as `countRuns` does with `turnStage`.
    return trigger;
}
