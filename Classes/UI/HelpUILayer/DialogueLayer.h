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

    // The hero speaks if `side` is "0", otherwise the card's character. An empty line hides the box; the next
    // line shows it again.
    void SetDialogueContent(const std::string& line, const std::string& cardId, const std::string& side);

    WeakPtr<Node> root;
    WeakPtr<GuankaBase> listener;  // the script to notify of the next tap; cleared after that

private:
    struct Speaker {
        WeakPtr<Text> name;
        WeakPtr<ImageView> portrait;
        WeakPtr<Node> plate;
        Vec2 home{};
        float entranceX = 0;     // where the portrait starts to slide in, relative to `home`
        bool isOnStage = false;  // the portrait has slid in
        void show(bool shown) const;
    };
    Speaker findSpeaker(const char* name, const char* portrait, const char* plate, float entranceX);
    Speaker& introduceHero();
    Speaker& introduceCard(const std::string& cardId);
    void slideIn(Speaker& speaker);
    void setWordsOpacity(const Speaker& speaker, int opacity);
    void tapped();
    void continueOrClose();

    Speaker hero, npc;
    WeakPtr<Text> text;
    WeakPtr<Node> textBox, arrow;
    bool mayContinue = false;  // the player has had time to read the line, so a tap can end it
    // The script's reaction to the last tap.
    enum class Answer { NotAsked, Awaited, NewLine };
    Answer answer = Answer::NotAsked;
};
