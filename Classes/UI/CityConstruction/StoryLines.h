#pragma once

#include <functional>
#include <string>

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"

// The base of all screens that tell a story line by line. The player's hero is on one side and the other
// speaker on the opposite side; the one who is silent is darkened. A tap shows the next line, and a button
// skips the rest.
//
// Derived classes call `tell` in `init`. They override `goOn`, which runs after the last line, and `skip`,
// which the button runs instead. Only one of the two is called, and only once.
class StoryLines : public UIBaseLayer {
public:
    void onEnterTransitionDidFinish() override;
    void initTalkUI();        // shows the next line or, after the last one, leaves the story
    void menuCallback(Ref*);  // skips the rest

protected:
    bool delaysRewards() const override { return true; }
    void tell(RefVector<TalkDialogue> story, int firstLine, const std::string& title);
    virtual void goOn() = 0;
    virtual void skip() { goOn(); }
    void fadePortraits(const std::function<void()>& then);

private:
    // The widgets of one side.
    struct Speaker {
        WeakPtr<ImageView> portrait;
        WeakPtr<Node> plate;  // the background of the name
        WeakPtr<Text> name;
        Color3B ownColour{};  // of the portrait while it is not darkened
        Vec2 cardPlace{};     // of the portrait while it shows a card
        bool isHero = false;
    };
    void createPanel(const std::string& title);
    void introduceSpeakers();
    Speaker findSpeaker(const char* portrait, const char* plate, const char* name);
    static void light(const Speaker& speaker, bool speaks);
    void dress(Speaker& speaker, const std::string& cardId);
    void dressAsPlayer();
    void show(const TalkDialogue& line);

    RefVector<TalkDialogue> lines;
    size_t next = 0;
    bool isEmpty = true;
    bool isOver = false;
    Speaker hero, counterpart;
    WeakPtr<Node> panel;
    WeakPtr<Text> words;
};
