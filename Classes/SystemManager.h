#pragma once

#include <vector>

#include "Forward.h"
#include "Parse/ConfigTable.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"

// Contains what does not belong to a single screen: the open story dialogue, the notices, one configuration
// table, and the overlays, which any code can find and remove here.
class SystemManager {
public:
    static SystemManager* getInstance();

    void AttachDialogue();
    void setTalkLayerListener(GuankaBase* script);  // its `doNext` is called after the next tap
    void SetDialogueVec(Vec2 position);
    void SetDialogueContent(TalkDialogue* row);
    void DetachDialogue();

    void UpDateLoadingUIShow();
    void clearSelf();  // removes the overlays

    WeakPtr<DialogueLayer> dialogue;
    ConfigTable otherConfig{"other"};
    std::vector<NoticeType> notices;
    WeakPtr<WaittingLayer> waitOverlay;
    WeakPtr<Node> settingsLayer;
    WeakPtr<Node> startLoading;
};
