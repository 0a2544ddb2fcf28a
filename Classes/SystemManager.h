#pragma once

#include <vector>

#include "Forward.h"
#include "Parse/ConfigTable.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"

// Holds the few things that outlive a screen: the open story dialogue, the notice board's pages, one
// configuration table, and the overlays that whoever needs to can find and remove.
class SystemManager {
public:
    static SystemManager* getInstance();

    void AttachDialogue();
    void setTalkLayerListener(GuankaBase* script);  // told when the line is closed
    void SetDialogueVec(Vec2 position);
    void SetDialogueContent(TalkDialogue* row);
    void DetachDialogue();

    void UpDateLoadingUIShow();
    void clearSelf();  // takes the overlays off

    WeakPtr<DialogueLayer> dialogue;
    ConfigTable otherConfig{"other"};
    std::vector<NoticeType> notices;
    WeakPtr<WaittingLayer> waitOverlay;
    WeakPtr<Node> settingsLayer;
    WeakPtr<Node> startLoading;
};
