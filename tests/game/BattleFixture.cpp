/*
 * Builds the small world in which battle tests run: layouts, pictures and skeletons are written as
 * files, then a scene with an empty field is started. The constructor keeps this order because the
 * scene and the cards load those files. Tests then put cards on the field with `addCard` and let
 * time pass with `playFor`. Much of the state sits in singletons and caches that outlive a test,
 * so the destructor clears them.
 */
#include "BattleFixture.h"

#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "SceneManager.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"

namespace {

// A PNG file.
const std::string whitePixel(
    "\211\120\116\107\015\012\032\012\000\000\000\015\111\110\104\122\000\000\000\001\000\000\000\001\010\000"
    "\000\000\000\072\176\233\125"
    "\000\000\000\012\111\104\101\124\170\234\143\370\017\000\001\001\001\000\261\070\366\024\000\000\000\000"
    "\111\105\116\104\256\102\140\202",
    67);

// The layout of a card, with all parts that `CardSprite` looks for.
const char* const cardLayout = R"({"size": [272, 172], "nodes": [
  {"type": "panel", "name": "Panel_CARD", "size": [272, 172], "nodes": [
    {"type": "image", "name": "Image_YH"},
    {"type": "sprite", "name": "sp_BK", "nodes": [{"type": "image", "name": "Image_COLORBG0"}]},
    {"type": "sprite", "name": "sp_MJBK", "nodes": [{"type": "image", "name": "Image_COLORBG0"}]},
    {"type": "node", "name": "sp_YSBK", "nodes": [
      {"type": "node", "name": "sp_COST", "size": [64, 64], "scale": 0.7}, {"type": "text", "name": "Text_COST"}]},
    {"type": "node", "name": "sp_MJYSBK", "nodes": [
      {"type": "node", "name": "sp_MCOST", "size": [64, 64], "scale": 0.7}, {"type": "text", "name": "Text_MCOST"}]},
    {"type": "node", "name": "sp_FS", "nodes": [{"type": "text", "name": "Text_FS"}]},
    {"type": "sprite", "name": "sp_ATK"}, {"type": "node", "name": "sp_HP"}, {"type": "node", "name": "sp_HJ"},
    {"type": "node", "name": "Node_TXD", "at": [136, 86]}, {"type": "image", "name": "sp_COLOR"},
    {"type": "text", "name": "Text_ATK"}, {"type": "text", "name": "Text_HJ"}, {"type": "text", "name": "Text_HP"}
  ]}]})";

// All animations that the effects play. If one is missing, its effect shows nothing and ends at once.
const char* const spineNames[] = {
    "ice",
    "tengmanshengzhang",
    "tengmanchixu",
    "tengmanweisuo",
    "fire",
    "yunxuan",
    "zhondgupaopao",
    "duwu",
    "zhongdujiechu",
    "chengmojiechu",
    "techniquebaohuzhao01_0",
    "techniquebaohuzhao02_1",
    "techniquebaohuzhao03_0",
    "techniquebaohuzhao04_1",
    "techniquebaohuzhao05_1",
    "techniquebaohuzhao06_0",
    "techniquebaohuzhao07_1",
    "techniquebiaoji01_0",
    "techniquebiaoji01_1",
    "daoguang",
    "battle_magic_yadi",
    "battle_magic_mofa",
    "battle_magic_dd",
    "zhua01",
    "zhua",
    "wuligongji",
    "battle_cardactivation",
    "Attackvalue_strengthen",
    "protectivevalue_strengthen",
    "hp_strengthen",
    "guide_redzhuzi",
    "Attackvalue_Weaken",
    "protectivevalue_weaken",
    "hp_Weaken",
    "mana_weaken",
    "interfaceflzgd_0",
    "xishou",
};

// Returns a skeleton with all animations that the effects play.
std::string skeleton() {
    // Collects entries such as `"animation": {"length": 30}, "ice_glow": {"length": 30}`. Every
    // skeleton gets all seven names, so one text serves for each effect. A length of 30 is half a
    // second.
    std::string animations;
    for (const char* name :
         {"animation", "ice_glow", "ice_xuanhuan", "ice_sui", "fire_xunhuan", "daoguang", "xishou"}) {
        animations += (animations.empty() ? "" : ", ") + ("\"" + std::string(name)) + R"(": {"length": 30})";
    }
    return R"({"parts": [{"name": "all"}], "animations": {)" + animations + "}}";
}

}  // namespace

BattleTest::BattleTest() {
    Files::setSearchPaths({folder.string()});
    for (const char* layout : {"BTC.csb", "BTC2.csb"}) write(layout, cardLayout);
    write("BTC_0.csb", R"({"size": [272, 172]})");
    write("upMp.csb", R"({"nodes": [{"type": "bitmap text", "name": "fnt_FS"}]})");
    write("fightRES1.plist", R"({"picture": "fightRES1.png", "frames": {
        "stonex_0.png": [0, 0, 64, 64], "stonex_1.png": [0, 0, 64, 64], "stone_ban_1.png": [0, 0, 64, 64]}})");
    for (const char* name : {"fightRES1.png", "transparent.png", "stone_7.png", "pic_card1_blur.png"}) {
        write(name, whitePixel);
    }
    // The names are copied into strings because `+` cannot join two plain character arrays.
    for (const std::string name : spineNames) {
        write("SpineAnime/" + name + ".json", skeleton());
        write("SpineAnime/" + name + ".atlas", R"({"picture": "transparent.png"})");
    }
    Files::refresh();

    SceneManager::getInctanse();  // the first call starts a scene, so make it before starting ours
    scene = Scene::create();
    Director::getInstance()->replaceScene(scene);
    // One frame lets the scene change take place before anything is added.
    playFor(1.0 / 60);
    // `field` is only a weak pointer. The scene owns the layer, so the field disappears together
    // with the scene.
    field = Layer::create();
    scene->addChild(field);
}

// Effects are cleared while the scene still exists, and the scene is released before the director
// is reset. Loaded skeletons and layouts are forgotten because the next test writes files with the
// same names.
BattleTest::~BattleTest() {
    SceneManager::getInctanse()->m_isNewBie = false;
    CardEffectcyManger::getInstance()->ClearEffectData();
    scene = nullptr;
    Director::getInstance()->reset();
    Spine::forget();
    Layouts::forget();
    Files::setSearchPaths({});
}

void BattleTest::write(const std::string& name, const std::string& bytes) {
    written.write(name, bytes);
}

void BattleTest::playFor(double seconds) {
    constexpr double rounding = 0.01;
    // A started frame counts as a whole one: 0.02 seconds are 1.2 frames, so two are played. The
    // small deduction keeps rounding errors from adding a frame: 0.3 seconds give a limit of 17.99
    // and thus 18 frames, even if the product comes out slightly above 18.
    for (int frame = 0; frame < seconds * 60 - rounding; ++frame) Director::getInstance()->step(1.f / 60);
}

void BattleTest::giveStatus(CardSprite* card, int status) {
    auto* given = new Debuff(status);
    given->initDeBuffStage(card);
    card->addDebuff(given);
}

// The field owns the card, and the caller gets a plain pointer. `standAt` has to come before the
// position is computed, because the height depends on `arrayID`: each step is 150 lower, so an
// `arrayID` of 2 gives y = 300. Own cards stand on the left at x = 200, enemy cards at x = 1100.
CardSprite* BattleTest::addCard(int place) {
    const bool isOwn = place < 4;
    CardSprite* made = CardSprite::create("", isOwn);
    made->standAt(place);
    made->name = "Anna";
    made->type = {GemColour::Blue};
    made->currentAttack = 7;
    made->currentArror = 5;
    made->setCurrentHp(20, false, false);
    made->originPosition = {isOwn ? 200.f : 1100.f, 600 - 150 * static_cast<float>(made->arrayID)};
    made->effectPosition = made->originPosition;
    made->setPosition(made->originPosition);
    field->addChild(made);
    // This comes last so that the card shows the values set above.
    made->updateCardDataUI();
    return made;
}
