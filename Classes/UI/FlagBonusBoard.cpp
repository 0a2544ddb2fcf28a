#include "UI/FlagBonusBoard.h"

#include <algorithm>

#include "Parse/CGameData.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/NineSlice.h"

// The board lists the bonuses of the flag's level and of all lower ones. The first bonus is in the same panel
// as the heading, the others are below it.
Node* createFlagBonusBoard(const CurentCityData& city) {
    constexpr float lineHeight = 100;
    const int levels = city.reputationLevel + 1;  // level 0 has a bonus, too
    const int lines = std::min(levels, static_cast<int>(city.teamSkills.size()));
    const float heightBelowHead = lineHeight * static_cast<float>(std::max(lines - 1, 0));
    Node* board = Node::create();
    Node* head = addLayout(board, "junqiXQ.csb", 1);
    head->setPosition(0, heightBelowHead);
    Node* panel = find(head, "Panel_1");
    const Size headSize = panel ? panel->getContentSize() : Size(240, 200);
    setPicture(panel, "Image_TT", format("tuteng_%s.png", city.cityId));
    setText(panel, "Text_MC", city.teamName);

    board->setContentSize({headSize.width, heightBelowHead + headSize.height});
    NineSlice* ground = NineSlice::create("panel_2.png");
    ground->setAnchorPoint({0, 0});
    ground->setPreferredSize(board->getContentSize());
    board->addChild(ground);
    for (int i = 0; i < lines; ++i) {
        const std::string& skill = city.teamSkills[static_cast<size_t>(i)];
        Node* line = addLayout(board, "junqiXQ1.csb", 1);
        setText(line, "Text_NR", CGameData::getInstance()->getSkillTextFromConfig(skill));
        line->setPosition(headSize.width / 2, heightBelowHead - lineHeight * static_cast<float>(i));
    }
    return board;
}
