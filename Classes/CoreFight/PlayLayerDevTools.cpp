#include <algorithm>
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

// Test tools for developers: buttons that charge or kill cards, and an editor that changes the rows of a
// skill. All casts then use the edited rows.

namespace {

constexpr int fillOwn = 1, fillEnemy = 6;  // tags of the two "FullMP" items
constexpr int codeOfEmptyBox = 123456789;

// Returns the skill row with this number, from 1 to 6, or null.
Skill* rowAt(int number) {
    const auto& rows = SkillManage::getInstance()->skillArray;
    return number >= 1 && number <= std::ssize(rows) ? rows[static_cast<size_t>(number - 1)] : nullptr;
}

enum class Content { Text, Number };

// Replaces a text field of the layout by an edit box.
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

void show(EditBox* box, const std::string& text) {
    if (box) box->setText(text);
}

void show(EditBox* box, int value) {
    show(box, std::to_string(value));
}

// Fills the boxes with the values. If there are fewer values than boxes, the last boxes keep their text.
template <class Boxes, class Values>
void showAll(const Boxes& boxes, const Values& values) {
    for (size_t i = 0; i < std::min(boxes.size(), values.size()); ++i) show(boxes[i], values[i]);
}

std::string textIn(EditBox* box) {
    return box ? box->getText() : "";
}

// Reads the number in a box. An empty box is an error and does not change `value`.
bool read(EditBox* box, int& value) {
    const std::string text = textIn(box);
    if (text.empty()) return false;
    value = std::atoi(text.c_str());
    return true;
}

// Stores the boxes in a row. False if a number is missing.
bool storeBoxes(const SkillEditor& editor, Skill& row) {
    bool isComplete = true;
    const auto store = [&isComplete](EditBox* box, int& value) {
        if (!read(box, value)) isComplete = false;
    };
    store(editor.id, row.id);
    store(editor.type, row.type);
    store(editor.dothing, row.dothing);
    store(editor.logicStage, row.logicStage);
    const size_t choices = std::min(editor.selection.size(), row.selectParameter.size());
    for (size_t i = 0; i < choices; ++i) store(editor.selection[i], row.selectParameter[i]);
    std::vector<int> codes(editor.logic.size(), codeOfEmptyBox);
    for (size_t i = 0; i < codes.size(); ++i) store(editor.logic[i], codes[i]);
    row.setLogic(codes);
    row.setNumP1({textIn(editor.numbers[0]), textIn(editor.numbers[1])});
    return isComplete;
}

}  // namespace

// --- Buttons

// Adds the buttons of the test tools if the developer mode is on.
void PlayLayer::createTestButton() {
    if (!Settings::current().developer) return;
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
    Menu* menu = Menu::create();
    for (const Item& item : items) {
        menu->add(MenuItem::createText(item.text, 24, {this, item.handler}), item.place, item.tag);
    }
    testMenu = menu;
    addChild(menu, 8);
}

// Lists the possible swaps again at every second press. This shows nothing; set a breakpoint here.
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

// Kills all enemies.
void PlayLayer::testcallback(Ref*) {
    for (CardSprite* card : cardsOf(enemyMaster->army)) {
        if (!card) continue;
        card->isLive = false;
        post("cmd_fightremovedeadcard", card);
    }
}

// --- The editor of the six rows of a skill

void PlayLayer::createSetSkillLayer() {
    Node* layout = addLayout(this, "SkillLayer.csb", 10);
    skillEditorLayer = layout;
    editor = std::make_unique<SkillEditor>();
    Node* panel = find(layout, "Panel_100");
    const auto numberBox = [panel](const std::string& name) {
        return editBox(panel, "TextField_" + name, name, Content::Number);
    };
    editor->id = numberBox("ID");
    editor->type = numberBox("Type");
    editor->dothing = numberBox("Dothing");
    editor->logicStage = numberBox("LogicStage");
    for (size_t i = 0; i < editor->selection.size(); ++i) {
        editor->selection[i] = editBox(panel, "TextField_XZ" + std::to_string(i + 1), "SP1", Content::Number);
    }
    for (size_t i = 0; i < editor->logic.size(); ++i) {
        editor->logic[i] = numberBox("Parameter" + std::to_string(i + 1));
    }
    for (size_t i = 0; i < editor->numbers.size(); ++i) {
        const std::string name = "Num" + std::to_string(i + 1);
        editor->numbers[i] = editBox(panel, "TextField_" + name, name, Content::Text);
    }
    // A click on one of these boxes opens its row. The tick says whether the row will run.
    for (size_t i = 0; i < editor->slots.size(); ++i) {
        const int number = static_cast<int>(i) + 1;
        CheckBox* box = find<CheckBox>(panel, "CheckBox_Skill" + std::to_string(number));
        editor->slots[i] = box;
        if (box) box->onChange([this, number](Ref* sender) { changeSkillData(sender, number); });
    }
    editor->sharesTarget = find<CheckBox>(panel, "CheckBox_Skill7");
    if (editor->sharesTarget) editor->sharesTarget->onChange({this, &PlayLayer::changeOpenSTFlog});
    editor->error = find(panel, "Text_Error");
    if (editor->error) editor->error->setVisible(false);
    bindClick(panel, "Button_2", {this, &PlayLayer::createSKillForLayer});
    layout->setVisible(false);
}

void PlayLayer::openSkillTestcallback(Ref*) {
    loadSKill(nullptr);
    if (skillEditorLayer) skillEditorLayer->setVisible(true);
    isSkillEditorOpen = true;  // from now on, casts use the edited rows, even if the editor is closed
}

void PlayLayer::loadSKill(Ref*) {
    SaveLoadData::getInstance()->loadSkillData();
    updateSkillLayer(nullptr);
}

// Shows the open row.
void PlayLayer::updateSkillLayer(Ref*) {
    const Skill* row = rowAt(editorSlot);
    if (!editor || !row) return;
    show(editor->id, row->id);
    show(editor->type, row->type);
    show(editor->dothing, row->dothing);
    show(editor->logicStage, row->logicStage);
    showAll(editor->selection, row->selectParameter);
    showAll(editor->logic, row->LogicP);
    showAll(editor->numbers, row->NumP1);
}

// Stores the boxes in the open row, and then opens another row.
void PlayLayer::changeSkillData(Ref*, int next) {
    Skill* row = rowAt(editorSlot);
    if (!editor || !row) return;
    if (!storeBoxes(*editor, *row)) editorError = true;
    editorSlot = next;
    updateSkillLayer(nullptr);
}

void PlayLayer::changeOpenSTFlog(Ref*) {
    Skill* row = rowAt(editorSlot);
    if (row && editor && editor->sharesTarget) row->isShareTarget = editor->sharesTarget->isSelected();
}

// Saves all rows. Closes the editor if no box is empty. Only the ticked rows will run.
void PlayLayer::createSKillForLayer(Ref*) {
    if (!editor) return;
    editorError = false;
    changeSkillData(nullptr, editorSlot);  // stores the open row, which stays open
    if (editor->error) editor->error->setVisible(editorError);
    if (!editorError && skillEditorLayer) skillEditorLayer->setVisible(false);
    for (size_t i = 0; i < editor->slots.size(); ++i) {
        Skill* row = rowAt(static_cast<int>(i) + 1);
        if (row && editor->slots[i]) row->isActive = editor->slots[i]->isSelected();
    }
    SaveLoadData::getInstance()->saveSkillData();
}
