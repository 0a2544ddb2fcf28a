#pragma once

#include <array>
#include <string>

#include "Forward.h"
#include "Prelude.h"

// Darkens the screen but for the control that the player is to use, decides which touches get through, and
// shows the guide's hands and speech. It is no node itself: it builds some on the screen that it is attached
// to and forgets them when they go.
//
// The guiders and the scripted battles also keep their steps here, since nothing else outlives a screen.
class MaskLayer {
public:
    static MaskLayer* getInstance();

    void AttachMaskLayer(Node* host);
    void DetachMaskLayer();
    void SetTouchArea(Vec2 stencilPos, Rect area, bool eat);
    void SetCurrentStep(int step);
    void SetMaskLayerZorder(int z);
    void SetMaskSwallowTouches(bool swallow);
    void MaskColorVisble(bool visible);
    void setCanClick(bool on);
    void MaskUITarget(Callback callback);
    void MaskCallbackTarget();                 // goes on with the guide
    void forget(const FunctionGuide* guider);  // it has ended: nothing calls it any more
    void reset();                              // before a login: a guide that was left begins anew
    void dropScriptedTeam();                   // every battle that finds one ends as a scripted one

    // --- The story box
    void AttachDialogue();
    void DetachDialogue();
    void SetDialogueVec(Vec2 position);
    void SetDialogueContent(const std::string& text, const std::string& leftCardId,
                            const std::string& rightCardId);

    // --- The guide's box
    void SetDialogueContentForType(const std::string& spec);
    void SetDialogueContentNew(const std::string& text, const std::string& left, const std::string& right);
    void SetDialogueContentNewForAirCell(const std::string& text, const std::string& left,
                                         const std::string& right);
    void SetDialogueVecNew(Vec2 position);
    void DetachDialogueNew();

    // --- Hands
    void AttachMoveHand(Vec2 start, Vec2 offset, float seconds);
    void AttachLongMoveHand(Vec2 start, Vec2 offset, float seconds);
    void DetachMoveHand();
    void AttachClickHand(Vec2 position);
    void DetachClickHand();

    int guideStep = 0;              // what the running guider does next
    int currentStep = -1;           // the step that a touch outside the hole has already moved on
    int battleGuideCounter = 0;     // how much of a riddle is solved
    bool dropHookArmed = false;     // the next new gem reports its landing
    RefPtr<Master> tutorialMaster;  // the player's side in a scripted battle

    RefVector<Node> highlights;  // the shapes of the hole
    bool canClick = false;
    bool eatOutsideTouches = false;
    Rect touchRect;  // touches in it get through
    Callback stepCallback;
    WeakPtr<Node> maskRoot, stencil;
    WeakPtr<ColorLayer> dimLayer;
    WeakPtr<ClippingNode> clipper;
    WeakPtr<TouchListener> touchListener;
    WeakPtr<Spine> moveHand, clickHand, clickWave;
    Vec2 dragFrom, dragTo;  // the way of `moveHand`

    WeakPtr<Node> storyDialogue;
    WeakPtr<Text> storyText;
    WeakPtr<ImageView> storyBackground;
    struct Speaker {
        WeakPtr<ImageView> portrait, plate;
        WeakPtr<Text> name;  // empty until he has been introduced
        Vec2 entrance;       // from where he slides in, seen from his place
        Vec2 home{};
    };
    std::array<Speaker, 2> speakers;  // left, right

    WeakPtr<Node> guideDialogue;
    WeakPtr<ImageView> guidePortrait;
    WeakPtr<Text> guideText;
    bool guideSpeakerRight = true;
    bool guideBubbleShown = false;

private:
    bool claims(Vec2 place);
    void introduce(Speaker& speaker, const std::string& cardId);
    bool prepareSpeech(const std::string& text, const std::string& left, const std::string& right,
                       bool isBubble);
    void drag(Vec2 start, Vec2 offset, float seconds, bool trembles);

    MaskLayer();
    ~MaskLayer();
};
