#pragma once

#include <string>

#include "UI/UIBaseLayer.h"

// The dialogue box for stories during a battle. It shows one line at a time. The speaker is either the
// player's hero on the left or the character of a card on the right, and slides in with their first line.
//
// A tap notifies the battle's script (`listener`). Unless the script sets another line, the box then closes.
class DialogueLayer : public UIBaseLayer {
public:
    static DialogueLayer* create();
    bool init() override;

    // The hero speaks if `side` is "0", otherwise the card's character. An empty line hides the box.
    void SetDialogueContent(const std::string& line, const std::string& cardId, const std::string& side);

    WeakPtr<Node> root;
    WeakPtr<GuankaBase> listener;  // the script that is notified of the next tap only

private:
    struct Speaker {
        WeakPtr<Text> name;
        WeakPtr<ImageView> portrait;
        WeakPtr<Node> plate;
        Vec2 home;
        float entranceX = 0;  // where the portrait starts to slide in, relative to `home`
        void show(bool shown) const;
    };
    Speaker speakerOf(const char* name, const char* portrait, const char* plate, float entranceX);
    void nameCard(const std::string& cardId);
    void appear(const Speaker& speaker, bool isFirst);
    void setWordsOpacity(const Speaker& speaker, int opacity);
    void tapped();
    void closeOrStay();

    Speaker hero, npc;
    WeakPtr<Text> text;
    WeakPtr<Node> textBox, arrow;
    bool ready = false;       // the line is completely visible
    bool closing = false;     // the player has tapped, and the box will close unless a new line comes
    bool hasNewLine = false;  // a line has been set since that tap
};
