#include <algorithm>
#include <array>
#include <memory>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/BeBuffData.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"
#include "engine/base/NotificationCenter.h"

namespace {

constexpr int ofRaise = 1, ofLower = 2;  // what a modifying row names these logics

void raiseValue(Skill& row, CardSprite* card, int kind) {
    struct Raise {
        int (CardSprite::*get)(bool withBonus);
        void (*set)(CardSprite*, int);
        const char* message;
    };
    static const std::array<Raise, 4> raises{{
        {&CardSprite::getCurrentAttack, [](CardSprite* c, int n) { c->setCurrentAttack(n); },
         "cmd_skilleffect_enhance_attack"},
        {&CardSprite::getCurrentArror, [](CardSprite* c, int n) { c->setCurrentArror(n); },
         "cmd_sskilleffect_enhance_arror"},
        {&CardSprite::getCurrentHp, [](CardSprite* c, int n) { c->setCurrentHp(n, true, false); },
         "cmd_skilleffect_enhance_hp"},
        {&CardSprite::getCurrentMagic, [](CardSprite* c, int n) { c->setCurrentMagic(n); },
         "cmd_skilleffect_enhance_magic"},
    }};
    const Raise& raise = raises[static_cast<size_t>(kind)];
    // A modifier changes the whole new value, not only what is added.
    raise.set(card, row.modified((card->*raise.get)(false) + row.buffed(0), card, ofRaise));
    post(raise.message, card);
}

}  // namespace

void logics::cleanse(Skill& row, Pick) {
    row.createSelectCSArray(true);
    for (CardSprite* card : row.tempcsArray) {
        const std::vector<Debuff*> statuses = card->debuffArray;
        for (Debuff* status : statuses) {
            if (!status || status->canClean == 0) continue;
            std::erase(card->debuffArray, status);
            status->removeDefbuffStage(card);
            delete status;
        }
    }
}

void logics::raise(Skill& row, Pick) {
    enum { attack, armour, hp, magic, allOfThem, anyOfThem, energy };
    row.createSelectCSArray(true);
    row.applyModifiers();
    const auto targets = row.tempcsArray;
    for (CardSprite* card : targets) {
        if (!card) continue;
        const int kind = row.logicValue(0);
        switch (kind) {
            case attack:
                if (!card->IShaveTargetDebuff(Status::Cirrus)) raiseValue(row, card, attack);
                break;
            case armour:
            case hp:
            case magic: raiseValue(row, card, kind); break;
            case allOfThem:
                for (int each = attack; each <= magic; ++each) raiseValue(row, card, each);
                break;
            case anyOfThem: raiseValue(row, card, SkillManage::draw(attack, magic)); break;
            case energy:
                if (!card->isCanAddMp) break;
                card->mp = bounded(card->mp + row.modified(row.buffed(0), card, ofRaise));
                post("cmd_skilleffect_enhance_power", card);
                break;
            default: break;
        }
    }
}

void logics::lower(Skill& row, Pick) {
    enum { attack, armour, magic, energy };
    row.createSelectCSArray(true);
    row.applyModifiers();
    const auto targets = row.tempcsArray;
    for (CardSprite* card : targets) {
        if (!card) continue;
        const int amount = row.modified(row.buffed(0), card, ofLower);
        auto taken = [amount](int value) { return amount < 0 ? value : amount; };  // below 0: all of it
        switch (row.logicValue(0)) {
            case attack:
                card->loseCurrentAttack(taken(card->getCurrentAttack(true)));
                post("cmd_skilleffect_weaken_attack", card);
                break;
            case armour:
                card->loseCurrentArror(taken(card->getCurrentArror(true)));
                post("cmd_sskilleffect_weaken_arror", card);
                break;
            case magic:
                card->loseCurrentMagic(taken(card->getCurrentMagic(true)));
                post("cmd_skilleffect_weaken_magic", card);
                break;
            case energy: card->mp = std::max(card->mp - taken(card->mp), 0); break;
            default: break;
        }
    }
}

void logics::addStatus(Skill& row, Pick) {
    row.createSelectCSArray(true);
    const auto targets = row.tempcsArray;
    for (CardSprite* card : targets) {
        if (!card) continue;
        int type = row.logicValue(0);
        if (type == Status::Random) type = SkillManage::draw(Status::Poison, Status::Dizzy);
        auto* status = new Debuff(type);
        status->initDeBuffStage(card);
        if (row.logicValue(1) == 1) status->noRelieve = 1;
        if (row.logicValue(2) == 0) status->canClean = 0;
        card->addDebuff(status);
    }
}

void logics::keepTurn(Skill&, Pick) {
    SkillManage::getInstance()->isChangeRight = false;
}

void logics::swapValues(Skill& row, Pick) {
    row.createSelectCSArray(true);
    const auto& cards = row.tempcsArray;
    if (cards.empty()) return;
    CardSprite *first = cards.front(), *second = cards.size() > 1 ? cards[1].get() : first;
    const int ofFirst = row.logicValue(0), ofSecond = row.logicValue(1);
    const int a = row.getTCSStageNum(first, ofFirst), b = row.getTCSStageNum(second, ofSecond);
    row.setTCSStage(first, ofFirst, b);
    row.setTCSStage(second, ofSecond, a);
}

// A bonus for the caster, or for all cards of its side that match when the battle begins.
void logics::grantBonus(Skill& row, Pick) {
    CardSprite* caster = row.haveCardSprite;
    if (!caster) return;
    auto bonus = std::make_shared<BeBuffData>();
    switch (row.logicValue(3)) {
        case 0: bonus->addAttack = row.number(0); break;
        case 1: bonus->addArror = row.number(0); break;
        case 2: bonus->addHp = row.number(0); break;
        case 4: bonus->addMagic = row.number(0); break;
        default: break;
    }
    bonus->matchKind = row.logicValue(1);
    bonus->matchValue = row.logicValue(2);
    bonus->isBuffActive = true;
    bonus->ownerCard = caster;
    if (!row.isShareTarget) {
        caster->beBuffData->beBuffArray.push_back(bonus);
        return;
    }
    auto* shared = ShareBBD::getInstance();
    const bool isOwn = row.myArmy && row.myArmy->ISAmryCard(caster);
    (isOwn ? shared->myBeBuffArray : shared->enemyBeBuffArray).push_back(bonus);
}
