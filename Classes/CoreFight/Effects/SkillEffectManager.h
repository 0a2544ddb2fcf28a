#pragma once

#include <functional>
#include <map>
#include <string>

#include "CoreFight/Skills/SkillData.h"
#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// Moves a card to another place and stops its previous movement, because both would add up.
void sendOut(CardSprite* card, ActionInterval* movement);

// Plays the animations of attacks and skills. The animation table lists their steps. It also runs the delayed
// last steps of skill logics.
class SkillEffectManager : public Node {
public:
    static SkillEffectManager* getInstance();

    void setEffectFatherNode(Node* top, Node* bottom);
    void resetCalculatedData();
    void addTargetCardSprite(CardSprite* card);
    void targetArrayChange();  // starts the next group of targets
    void targetArrayReset();
    CardSprite* getTargetCS(const std::string& key);  // "group_index"
    void createEffect(CardSprite* attacker, CardSprite* target, bool isSkill, Army* army);
    void moveTargetSprite(CardSprite* card, Vec2 place, float seconds);
    void flightEnds(const CardSprite* card);  // call it when the card has come back or left the field
    void createEffectForVs(Skill* slot, CardSprite* attacker, CardSprite* target, bool won, int skillId,
                           CardSprite* borrowed);
    void createSimpleEffect(const std::string& name, Node* parent, Vec2 place);
    void clearEffect();

    int targetGroup = 0, targetIndex = 0;
    WeakPtr<Node> topFatherNode, bottomFatherNode;
    WeakPtr<CardSprite> effectCardSprite;
    std::map<std::string, WeakPtr<CardSprite>> targetCardMap;
    bool isMoveOver = true;   // no card is flying to a target
    float skillStartsIn = 0;  // seconds that the next skill animation waits for the previous one

private:
    SkillEffectManager();
    ~SkillEffectManager() override;
    // Returns what to do when it is the step's turn, or null for nothing. The attacker's own flight starts
    // during this call.
    std::function<void()> prepare(const SkillEffectData& step, CardSprite* attacker, CardSprite* target,
                                  bool mirrored);
    WeakPtr<CardSprite> flyingCard;
};
