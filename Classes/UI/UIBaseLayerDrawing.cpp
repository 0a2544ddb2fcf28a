/*
 * Builds rich texts, changes the look of whole node trees, and creates backgrounds and closing
 * effects for screens. Both text builders turn their input into a list of pieces and append these
 * in order to one `RichText`, each piece under a numeric tag. The tree functions call themselves
 * for the children of each node. Greying, colouring and fading in leave the node that was passed
 * in as it is, while fading out includes it.
 */
#include <cstdlib>

#include "Tools/PathTools.h"
#include "Tools/StringTools.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/base/Log.h"
#include "engine/draw/Particle.h"
#include "engine/draw/Sprite.h"
#include "engine/render/ShaderProgram.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"

namespace {

constexpr Vec2 screenCentre{667, 375};

// The look of locked things: a light, bluish, slightly transparent grey.
constexpr const char* greyFragments = R"(
precision mediump float;
void main() {
    vec4 c = colour * texture2D(picture, coordinate);
    float grey = dot(c.rgb, vec3(0.630, 0.570, 0.650));
    gl_FragColor = vec4(vec3(0.490, 0.600, 0.695) * grey, 0.8 * c.a);
}
)";

// Texts and other nodes keep their own shader, but the search still goes on below them. All
// pictures share the one program that the caller has created.
void greyBelow(Node* node, ShaderProgram* program) {
    for (Node* child : node->getChildren()) {
        greyBelow(child, program);
        if (dynamic_cast<ImageView*>(child) || dynamic_cast<Sprite*>(child)) child->setShader(program);
    }
}

// The ending needs a name before it: "icon.png" is a picture, while a bare ".png" is shown as
// words.
bool isPicture(const std::string& segment) {
    size_t at = segment.find(".png");
    return at != std::string::npos && at > 0;
}

// Splits "red,green,blue,size", the style of the text before it. Empty if the segment is not a style.
std::vector<std::string> styleIn(const std::string& segment) {
    // Only the number of pieces decides; nothing checks here that they are numbers.
    auto pieces = StringTools::splitString(segment, ",");
    return pieces.size() == 4 ? pieces : std::vector<std::string>{};
}

Spine* spineNamed(const std::string& name) {
    auto path = [&](const char* ending) {
        return PathTools::getInstance()->convertRealPath(name + ending, PathKind::SpineAnime);
    };
    return Spine::create(path(".json"), path(".atlas"));
}

}  // namespace

std::vector<std::string> UIBaseLayer::split(const std::string& text, const std::string& separator) {
    return StringTools::splitString(text, separator);
}

RichText* UIBaseLayer::createRichText(const std::string& text, Size size, bool plainStyle, int fontSize,
                                      Color3B color) {
    auto* rich = RichText::create(size);
    auto segments = split(text, "#");
    for (size_t i = 0; i < segments.size(); ++i) {
        // Taken before a style is skipped, so tags can have gaps. "5#255,0,0,24# gold #icon.png"
        // gives "5" in red at size 24 with tag 0, " gold " in the default look with tag 2, and the
        // picture with tag 3.
        int tag = static_cast<int>(i);
        if (isPicture(segments[i])) {
            rich->addPicture(tag, {}, 255, segments[i]);
            continue;
        }
        // Bound before `i` moves on to the style, so it still refers to the text.
        const std::string& words = segments[i];
        Color3B used = color;
        int points = fontSize;
        auto style = i + 1 < segments.size() ? styleIn(segments[i + 1]) : std::vector<std::string>{};
        if (!style.empty()) {
            // Skips the style even if `plainStyle` is true; otherwise the next round would display
            // it as words.
            ++i;
            auto number = [&](size_t k) { return std::atoi(style[k].c_str()); };
            if (!plainStyle) {
                used = {number(0), number(1), number(2)};
                points = number(3);
            }
        }
        rich->addText(tag, used, 255, words, Label::defaultFont, static_cast<float>(points));
    }
    return rich;
}

RichText* UIBaseLayer::createRichTextNew(const std::string& json, Size size, int fontSize) {
    auto* rich = RichText::create(size);
    int tag = 0;
    for (const RichData& item : StringTools::getRichTextItems(json)) {
        // Keeps the lowest eight bits, so the opacity stays between 0 and 255: 300 would become
        // 44.
        int opacity = static_cast<int>(item.alpha) & 255;
        if (item.isText) {
            int style = (item.italics ? RichText::Italics : 0) | (item.bold ? RichText::Bold : 0) |
                        (item.underline ? RichText::Underline : 0) |
                        (item.deleteline ? RichText::StrikeThrough : 0);
            rich->addText(tag, item.color, opacity, item.content, Label::defaultFont,
                          static_cast<float>(fontSize), style);
        } else {
            rich->addPicture(tag, {}, opacity, item.content);
        }
        ++tag;
    }
    return rich;
}

void UIBaseLayer::setMultiLanguageForText(Layout* layout, const std::string& widget, const std::string& key) {
    setText(layout, widget, textOf(key));
}

void UIBaseLayer::nodeColorToGrey(Node* node) {
    auto* program = ShaderProgram::create(greyFragments);
    if (int error = glError()) {
        log("OpenGL error 0x%04X in %s %s %d\n", error, __FILE__, "nodeColorToGrey", __LINE__);
    }
    greyBelow(node, program);
}

void UIBaseLayer::shaderColor(Node* node, Color3B color) {
    for (Node* child : node->getChildren()) {
        child->setColor(color);
        shaderColor(child, color);
    }
}

void UIBaseLayer::fadeInAction(Node* node, float seconds) {
    for (Node* child : node->getChildren()) {
        // Starts from invisible, whatever opacity the child had before.
        child->setOpacity(0);
        child->runAction(fadeIn(seconds));
        fadeInAction(child, 0.2f);  // deeper nodes always take 0.2 s
    }
}

void UIBaseLayer::fadeOutAction(Node* node, float seconds) {
    // Unlike in `fadeInAction`, all levels take the same time.
    node->runAction(fadeOut(seconds));
    for (Node* child : node->getChildren()) fadeOutAction(child, seconds);
}

Node* UIBaseLayer::bgActNodeCreate(const std::string& layoutFile, bool withEffects) {
    Node* node = Layouts::load(layoutFile);
    playLayout(node, layoutFile);
    if (!withEffects) return node;

    auto* embers = Particle::create("fire_lizi.plist");
    embers->setPosition(677, 0);
    embers->setAutoRemoveOnFinish(false);
    embers->setDuration(-1);
    node->addChild(embers, 0);
    playSpine("interface_bgeyes", node, {.place = Vec2(663, 703), .z = 0, .isLight = true, .loops = true});
    return node;
}

Node* UIBaseLayer::addBackground(const std::string& layoutFile) {
    Node* background = bgActNodeCreate(layoutFile, true);
    addChild(background);
    return background;
}

// If the caller starts the returned action at once, the pop-up is flat after 0.3 s and gone after
// 0.5 s, and `done` runs after 0.8 s. The light effects start at 0.4 s and 0.5 s. They belong to
// the parent, so they neither shrink with the pop-up nor end with it. Without a parent they are
// left out, but the closing action is still returned.
ActionInterval* UIBaseLayer::effectTipClose(ActionInstant* done) {
    if (Node* host = getParent()) {
        auto play = [host](const char* name) {
            return call([host, name] { playSpine(name, host, {.place = screenCentre, .z = 10000}); });
        };
        host->runAction(sequence(wait(0.4f), play("interface_close1"), wait(0.1f), play("interface_close2")));
    }
    return sequence(scaleTo(0.3f, 1.f, 0.001f), scaleTo(0.2f, 0.f), wait(0.3f), done);
}

// Returns null if the skeleton cannot be created, so callers have to check the result. The spine
// is placed at the middle of the parent's content size, which must therefore be set before this
// call.
Spine* CREATE_COMMON_SPINE(const std::string& name, Node* parent, bool additive, Vec2 anchor) {
    Spine* spine = spineNamed(name);
    if (!spine) return nullptr;
    spine->setAnchorPoint(anchor);
    Size size = parent->getContentSize();
    spine->setPosition(size.width / 2, size.height / 2);
    parent->addChild(spine, 1000);
    if (additive) spine->setBlendFunc(BlendFunc::additive());
    return spine;
}
