#pragma once

#include <functional>
#include <map>
#include <string>

#include "CoreFight/Skills/SkillData.h"
#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// A card sets out for a place and leaves the way that it was on: two ways at once would add up.
void sendOut(CardSprite* card, ActionInterval* way);

// Plays the animations of attacks and skills, step by step as the animation table lists them, and carries
// the delayed ends of skill logics.
class SkillEffectManager : public Node {
public:
    static SkillEffectManager* getInstance();

    void setEffectFatherNode(Node* top, Node* bottom);
    void resetCalculatedData();
    void addTargetCardSprite(CardSprite* card);
    void targetArrayChange();  // the next target group begins
    void targetArrayReset();
    CardSprite* getTargetCS(const std::string& key);  // "group_index"
    void createEffect(CardSprite* attacker, CardSprite* target, bool isSkill, Army* army);
    void moveTargetSprite(CardSprite* card, Vec2 place, float seconds);
    void flightEnds(const CardSprite* card);  // it has come back, or it has left the field
    void createEffectForVs(Skill* slot, CardSprite* attacker, CardSprite* target, bool won, int skillId,
                           CardSprite* borrowed);
    void createSimpleEffect(const std::string& name, Node* parent, Vec2 place);
    void clearEffect();

    int targetGroup = 0, targetIndex = 0;
    WeakPtr<Node> topFatherNode, bottomFatherNode;
    WeakPtr<CardSprite> effectCardSprite;
    std::map<std::string, WeakPtr<CardSprite>> targetCardMap;
    bool isMoveOver = true;   // no card is flying
    float skillStartsIn = 0;  // how long the next skill animation waits for the one before

private:
    SkillEffectManager();
    ~SkillEffectManager() override;
    // What a step does when its time comes; null: nothing. A flight of the attacker begins at once.
    std::function<void()> prepare(const SkillEffectData& step, CardSprite* attacker, CardSprite* target,
                                  bool mirrored);
    WeakPtr<CardSprite> flyingCard;
};
