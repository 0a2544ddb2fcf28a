#include <cstdlib>

#include "CoreFight/AI.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/SkillEditor.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/Master.h"
#include "Tools/SaveLoadData.h"
#include "Tools/Settings.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/Menu.h"

// Test tools for developers: buttons that charge or kill cards, and an editor for skill rows.

namespace {

constexpr int fillOwn = 1, fillEnemy = 6;  // tags of the two "FullMP" items
constexpr int missingLogicValue = 123456789;

Skill* slotAt(int number) {
    const auto& slots = SkillManage::getInstance()->skillArray;
    return number >= 1 && static_cast<size_t>(number) <= slots.size() ? slots[static_cast<size_t>(number - 1)]
                                                                      : nullptr;
}

// Replaces a text field of the layout by an edit box.
enum class Content { Text, Number };

EditBox* editBox(Node* panel, const std::string& field, const std::string& hint, Content content) {
    Node* place = find(panel, field);
    if (!place) return nullptr;
    auto* box = EditBox::create({180, 50}, "Frd11.png");
    box->setAnchorPoint({0, 0});
    box->setPosition(place->getPosition());
    box->setPlaceHolder(hint);
    box->setNumeric(content == Content::Number);
    place->getParent()->addChild(box);
    place->setVisible(false);
    return box;
}

template <class T>
void showNumber(EditBox* box, const std::vector<T>& values, size_t i) {
    if (!box || i >= values.size()) return;
    if constexpr (std::is_same_v<T, std::string>) {
        box->setText(values[i]);
    } else {
        box->setText(std::to_string(values[i]));
    }
}

void showNumber(EditBox* box, int value) {
    if (box) box->setText(std::to_string(value));
}

}  // namespace

// Adds the buttons of the test tools if the developer mode is on.
void PlayLayer::createTestButton() {
    struct Item {
        const char* text;
        Vec2 place;
        int tag;
        void (PlayLayer::*handler)(Ref*);
    };
    static constexpr Item items[] = {
        {"check", {150, 730}, 0, &PlayLayer::checkcallback},
        {"FullMP", {50, 730}, fillOwn, &PlayLayer::fullmpcallback},
        {"ReBuild", {250, 730}, 2, &PlayLayer::rebuildcallback},
        {"SkillTest", {400, 730}, 3, &PlayLayer::openSkillTestcallback},
        {"FullMP", {1284, 730}, fillEnemy, &PlayLayer::fullmpcallback},
        {"Test", {1150, 730}, 7, &PlayLayer::testcallback},
    };
    if (!Settings::current().developer) return;
    Menu* menu = Menu::create();
    for (const Item& item : items) {
        menu->add(MenuItem::createText(item.text, 24, {this, item.handler}), item.place, item.tag);
    }
    testMenu = menu;
    addChild(menu, 8);
}

void PlayLayer::createSetSkillLayer() {
    Node* layout = addLayout(this, "SkillLayer.csb", 10);
    skillEditorLayer = layout;
    editor = std::make_unique<SkillEditor>();
    Node* panel = find(layout, "Panel_100");
    for (size_t i = 0; i < editor->selection.size(); ++i) {
        editor->selection[i] = editBox(panel, "TextField_XZ" + std::to_string(i + 1), "SP1", Content::Number);
    }
    editor->id = editBox(panel, "TextField_ID", "ID", Content::Number);
    editor->type = editBox(panel, "TextField_Type", "Type", Content::Number);
    editor->dothing = editBox(panel, "TextField_Dothing", "Dothing", Content::Number);
    editor->logicStage = editBox(panel, "TextField_LogicStage", "LogicStage", Content::Number);
    for (size_t i = 0; i < editor->logic.size(); ++i) {
        const std::string name = "Parameter" + std::to_string(i + 1);
        editor->logic[i] = editBox(panel, "TextField_" + name, name, Content::Number);
    }
    for (size_t i = 0; i < editor->numbers.size(); ++i) {
        const std::string name = "Num" + std::to_string(i + 1);
        editor->numbers[i] = editBox(panel, "TextField_" + name, name, Content::Text);
    }
    for (size_t i = 0; i < editor->slots.size(); ++i) {
        const int number = static_cast<int>(i) + 1;
        editor->slots[i] = find<CheckBox>(panel, "CheckBox_Skill" + std::to_string(number));
        if (editor->slots[i])
            editor->slots[i]->onChange([this, number](Ref* box) { changeSkillData(box, number); });
    }
    editor->sharesTarget = find<CheckBox>(panel, "CheckBox_Skill7");
    if (editor->sharesTarget) editor->sharesTarget->onChange({this, &PlayLayer::changeOpenSTFlog});
    editor->error = find(panel, "Text_Error");
    if (editor->error) editor->error->setVisible(false);
    bindClick(panel, "Button_2", {this, &PlayLayer::createSKillForLayer});
    layout->setVisible(false);
}

void PlayLayer::checkcallback(Ref*) {
    if (isLookOn) AI::getInstance()->createTwoConnectArray(sushiMatrix);
    isLookOn = !isLookOn;
}

void PlayLayer::fullmpcallback(Ref* sender) {
    const int tag = static_cast<Node*>(sender)->getTag();
    Army* army = tag == fillOwn ? ownArmy : tag == fillEnemy ? enemyMaster->army : nullptr;
    if (!army) return;
    for (CardSprite* card : army->cards) card->mp = card->f_maxmp;
    army->updateALLCardColor();
}

void PlayLayer::openSkillTestcallback(Ref*) {
    loadSKill(nullptr);
    if (skillEditorLayer) skillEditorLayer->setVisible(true);
    isSkillEditorOpen = true;
}

void PlayLayer::testcallback(Ref*) {
    for (CardSprite* card : cardsOf(enemyMaster->army)) {
        if (!card) continue;
        card->isLive = false;
        post("cmd_fightremovedeadcard", card);
    }
}

// --- The editor of the six skill slots

void PlayLayer::loadSKill(Ref*) {
    SaveLoadData::getInstance()->loadSkillData();
    updateSkillLayer(nullptr);
}

void PlayLayer::updateSkillLayer(Ref*) {
    const Skill* slot = slotAt(editorSlot);
    if (!editor || !slot) return;
    for (size_t i = 0; i < editor->selection.size(); ++i)
        showNumber(editor->selection[i], slot->selectParameter, i);
    showNumber(editor->id, slot->id);
    showNumber(editor->type, slot->type);
    showNumber(editor->dothing, slot->dothing);
    showNumber(editor->logicStage, slot->logicStage);
    for (size_t i = 0; i < editor->logic.size(); ++i) showNumber(editor->logic[i], slot->LogicP, i);
    for (size_t i = 0; i < editor->numbers.size(); ++i) showNumber(editor->numbers[i], slot->NumP1, i);
}

void PlayLayer::changeSkillData(Ref*, int number) {
    Skill* slot = slotAt(editorSlot);
    if (!editor || !slot) return;
    auto textOfBox = [](EditBox* box) { return box ? box->getText() : std::string(); };
    // An empty box is an error and does not change the value.
    auto read = [&](EditBox* box, int& value) {
        const std::string text = textOfBox(box);
        if (text.empty()) {
            editorError = true;
        } else {
            value = std::atoi(text.c_str());
        }
    };
    int unused = 0;  // for boxes without a value in the slot
    for (size_t i = 0; i < editor->selection.size(); ++i) {
        read(editor->selection[i], i < slot->selectParameter.size() ? slot->selectParameter[i] : unused);
    }
    read(editor->id, slot->id);
    read(editor->type, slot->type);
    read(editor->dothing, slot->dothing);
    read(editor->logicStage, slot->logicStage);
    std::vector<int> logic(editor->logic.size(), missingLogicValue);
    for (size_t i = 0; i < logic.size(); ++i) read(editor->logic[i], logic[i]);
    slot->setLogic(logic);
    slot->setNumP1({textOfBox(editor->numbers[0]), textOfBox(editor->numbers[1])});
    editorSlot = number;
    updateSkillLayer(nullptr);
}

void PlayLayer::changeOpenSTFlog(Ref*) {
    Skill* slot = slotAt(editorSlot);
    if (slot && editor && editor->sharesTarget) slot->isShareTarget = editor->sharesTarget->isSelected();
}

void PlayLayer::createSKillForLayer(Ref*) {
    if (!editor) return;
    editorError = false;
    changeSkillData(nullptr, editorSlot);
    if (editor->error) editor->error->setVisible(editorError);
    if (!editorError && skillEditorLayer) skillEditorLayer->setVisible(false);
    for (size_t i = 0; i < editor->slots.size(); ++i) {
        Skill* slot = slotAt(static_cast<int>(i) + 1);
        if (slot && editor->slots[i]) slot->isActive = editor->slots[i]->isSelected();
    }
    SaveLoadData::getInstance()->saveSkillData();
}
