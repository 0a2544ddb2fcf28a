#pragma once

#include <array>
#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"
#include "engine/ui/EditBox.h"

// A new player takes one of two portraits and a name, typed or drawn from those that the server offers.
class ChooseRoleLayer : public UIBaseLayer, public EditBoxDelegate {
public:
    static ChooseRoleLayer* create();
    ~ChooseRoleLayer() override;
    bool init() override;

    void initCsb();
    void editBoxReturn(EditBox* box) override;
    static std::string changeInputString(const std::string& text);  // without blanks of any kind
    void chooseOverBack(Ref*);
    void chooseRoleBack(Ref* sender);
    void callBack(Ref*);
    Spine* effectShow(int kind, Node* parent);
    void removeEffect(int kind);
    void roleEffectShow(int portrait);

private:
    void addNameBox();
    void nextName();
    void choose(int portrait);
    void swapPortrait(int portrait);

    WeakPtr<Node> effectHolder;
    WeakPtr<ImageView> portraitImage;
    Vec2 portraitHome;
    std::array<WeakPtr<Node>, 2> marks;
    WeakPtr<EditBox> nameBox;
    std::vector<WeakPtr<Spine>> effects;
    size_t nameCursor = 0;  // of the offered name that comes next
    int chosen = 0;
};

// Half of the characters that the text has, rounded down.
int utf8CharCount(const char* text);
