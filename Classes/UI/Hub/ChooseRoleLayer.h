#pragma once

#include <array>
#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"
#include "engine/ui/EditBox.h"

// The screen where a new player chooses one of two portraits and a name. The player can type a name or accept
// one of the names that the server suggests.
class ChooseRoleLayer : public UIBaseLayer, public EditBoxDelegate {
public:
    static ChooseRoleLayer* create();
    ~ChooseRoleLayer() override;
    bool init() override;

    void initCsb();
    void editBoxReturn(EditBox* box) override;
    static std::string changeInputString(const std::string& text);  // removes all white space
    void chooseOverBack(Ref*);
    void chooseRoleBack(Ref* sender);
    void callBack(Ref*);
    Spine* effectShow(int kind, Node* parent);
    void removeEffect(int kind);
    void roleEffectShow(int portrait);

private:
    void addPortraitButtons(Node* panel);
    void addNameBox();
    void suggestName();
    void changePortrait(int portrait);
    void choose(int portrait);
    void slideInChosen();
    void prepareToSlideIn();
    void playArrival();

    WeakPtr<Node> effectHolder;
    WeakPtr<ImageView> portraitImage;
    Vec2 portraitHome;
    std::array<WeakPtr<Node>, 2> marks;
    WeakPtr<EditBox> nameBox;
    std::vector<WeakPtr<Spine>> effects;
    size_t nextSuggestion = 0;
    int chosen = 0;
};

// Despite its name, returns half the number of characters in the text, rounded down.
int utf8CharCount(const char* text);
