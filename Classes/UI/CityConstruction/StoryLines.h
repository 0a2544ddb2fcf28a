#pragma once

#include <string>

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"

// A story told line by line: who speaks stands in the light, the other one in the dark. A tap shows the next
// line, a button leads past all of them.
//
// What follows is up to the screen: it is taken once, and never before the screen stands.
class StoryLines : public UIBaseLayer {
public:
    void onEnterTransitionDidFinish() override;
    void initTalkUI();        // the next line, or what follows the last one
    void menuCallback(Ref*);  // past all lines

protected:
    bool isShowingGain() const override { return true; }
    void tell(RefVector<TalkDialogue> story, int firstLine, const std::string& title);
    virtual void goOn() = 0;
    virtual void skip() { goOn(); }
    void fadePortraits();

private:
    // One of the two places beside the board of words.
    struct Speaker {
        WeakPtr<ImageView> portrait;
        WeakPtr<Node> plate;
        WeakPtr<Text> name;
        Color3B light;
    };
    Speaker findSpeaker(const char* portrait, const char* plate, const char* name);
    void dress(Speaker& speaker, const TalkDialogue& line);  // with the picture and name of who says it
    void dressAsPlayer();
    void show(const TalkDialogue& line);
    void leaveOnce(void (StoryLines::*way)());

    RefVector<TalkDialogue> lines;
    size_t next = 0;
    bool isOver = false, isOnStage = false;
    Speaker hero, counterpart;
    Vec2 heroHome;
    WeakPtr<Node> panel;
    WeakPtr<Text> words;
};
