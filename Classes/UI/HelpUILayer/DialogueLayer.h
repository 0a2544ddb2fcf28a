#pragma once

#include <string>

#include "UI/UIBaseLayer.h"

// One line of a story at a time, said by the hero on the left or by a card's character on the right. A tap
// closes it, unless the battle's script, which hears of the tap first, goes on with another line.
//
// The speaker slides in with his first line; further lines of the same side are there at once.
class DialogueLayer : public UIBaseLayer {
public:
    static DialogueLayer* create();
    bool init() override;

    // side "0": the hero speaks. An empty line hides the box.
    void SetDialogueContent(const std::string& line, const std::string& cardId, const std::string& side);

    WeakPtr<Node> root;
    WeakPtr<GuankaBase> listener;  // told of the next tap, once

private:
    struct Speaker {
        WeakPtr<Text> name;
        WeakPtr<ImageView> portrait;
        WeakPtr<Node> plate;
        Vec2 home;
        float comesFrom = 0;  // so far beside his place he begins
        void show(bool shown) const;
    };
    Speaker speakerOf(const char* name, const char* portrait, const char* plate, float comesFrom);
    void nameCard(const std::string& cardId);
    void appear(const Speaker& speaker, bool isFirst);
    void setWordsOpacity(const Speaker& speaker, int opacity);
    void tapped();
    void closeOrStay();

    Speaker hero, npc;
    WeakPtr<Text> text;
    WeakPtr<Node> textBox, arrow;
    bool ready = false;       // the line is fully shown
    bool closing = false;     // a tap has been taken
    bool hasNewLine = false;  // set since that tap
};
