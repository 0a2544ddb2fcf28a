#include "engine/ui/EditBox.h"

#include <algorithm>
#include <climits>
#include <utility>

#include "engine/base/Utf8.h"
#include "engine/draw/Quad.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

namespace engine {
namespace {

int countCodePoints(const std::string& text) {
    return static_cast<int>(std::count_if(text.begin(), text.end(), beginsCharacter));
}

Label* makeLine(Color4B color) {
    Label* line = Label::create("", Label::defaultFont, 24);
    line->setTextColor(color);
    return line;
}

}  // namespace

EditBox* EditBox::create(Size size, const std::string& ground, std::optional<Margins> margins) {
    EditBox* box = make<EditBox>();
    loadFace(box->ground, ground, margins);
    box->setContentSize(size);
    if (margins) {
        box->left = std::max(box->left, margins->left);
        box->right = std::max(box->right, margins->right);
    }
    return box;
}

EditBox::EditBox() : shown(makeLine({255, 255, 255, 255})), hint(makeLine({166, 166, 166, 255})) {
    setTouchEnabled(true);
}

void EditBox::setText(const std::string& value) {
    isSuggested = false;
    lateLetters.clear();
    text.clear();
    takeAll(value);
    showUnderWay(lettersUnderWay);
}

void EditBox::suggest(const std::string& value) {
    setText(value);
    isSuggested = true;
}

void EditBox::setFont(const std::string& font, float points) {
    shown->setFontName(font);
    shown->setFontSize(points);
}

void EditBox::setFontColor(Color4B color) {
    shown->setTextColor(color);
}

void EditBox::setPlaceHolder(const std::string& value) {
    hint->setString(value);
}

void EditBox::setPlaceholderFont(const std::string& font, float points) {
    hint->setFontName(font);
    hint->setFontSize(points);
}

void EditBox::setPlaceholderFontColor(Color4B color) {
    hint->setTextColor(color);
}

void EditBox::openKeyboard() {
    if (open || !isRunning()) return;
    open = true;
    Input::setTextReader(
        this, [this](const std::string& characters) { typed(characters); },
        [this](const std::string& letters) { showUnderWay(letters); });
    watchTaps();
}

void EditBox::closeKeyboard() {
    if (!open) return;
    open = false;
    Input::setTextReader(nullptr, nullptr);
    showUnderWay("");
    if (watcher) watcher->removeFromParent();
}

// Adds a node above the whole scene that sees every touch first. A touch outside the box finishes typing.
void EditBox::watchTaps() {
    Scene* scene = Director::getInstance()->getRunningScene();
    if (!scene) return;
    watcher = Node::create();
    auto* taps = TouchListener::create();
    taps->onTouchBegan = [box = WeakPtr<EditBox>(this)](Touch* touch, Event*) {
        if (box && !box->hit(touch->getLocation())) box->done();
        return false;
    };
    taps->isTappedAt = [](Vec2) { return false; };
    watcher->addListener(taps);
    scene->addChild(watcher, INT_MAX);
}

void EditBox::onExit() {
    Widget::onExit();
    closeKeyboard();
}

void EditBox::clicked(Touch* touch) {
    openKeyboard();
    Widget::clicked(touch);
}

// Takes letters that are still being composed, because the player already sees them in the box.
void EditBox::done() {
    RefPtr<EditBox> alive(this);
    takeAll(lettersUnderWay);
    closeKeyboard();
    if (delegate) delegate->editBoxReturn(this);
}

// Appends the character. False if it is invalid, invisible (such as a line break), not allowed or too long.
bool EditBox::take(std::string_view character) {
    const std::u32string codePoints = readUtf8(character);
    if (isInvisible(codePoints.front()) || codePoints.find(U'\ufffd') != codePoints.npos) return false;
    const bool isDigit = character[0] >= '0' && character[0] <= '9';
    if (numeric && !isDigit && !(character == "-" && text.empty())) return false;
    std::string longer = text;
    longer += character;
    if (limit > 0 && countVisible(longer) > limit) return false;
    if (codePointLimit > 0 && countCodePoints(longer) > codePointLimit) return false;
    text = std::move(longer);
    return true;
}

void EditBox::takeAll(std::string_view characters) {
    while (!characters.empty()) take(takeVisible(characters));
}

void EditBox::typed(const std::string& characters) {
    // Some Korean input methods send the key that ends a syllable first, then the syllable.
    const bool isLate = !lateLetters.empty() && characters == lateLetters;
    lateLetters.clear();
    if (isLate) {
        const char key = text.back();
        text.pop_back();
        takeAll(characters + key);
        return showUnderWay("");
    }
    const bool isKey = characters.size() == 1 && characters != lettersUnderWay;
    const std::string composed = isKey ? lettersUnderWay : "";
    for (std::string_view rest = characters; !rest.empty();) {
        std::string_view character = takeVisible(rest);
        // Some input methods send their last letters after this key, so `done` takes them from
        // `lettersUnderWay`.
        if (character == "\n" || character == "\r") return done();
        lettersUnderWay.clear();
        if (character == "\b") {
            isSuggested = false;
            dropLastVisible(text);
        } else {
            if (isSuggested) text.clear();
            isSuggested = false;
            if (take(character)) lateLetters = composed;
        }
    }
    showUnderWay("");
}

void EditBox::showUnderWay(const std::string& letters) {
    lettersUnderWay = letters;
    if (!letters.empty()) {
        if (isSuggested) text.clear();
        isSuggested = false;
        lateLetters.clear();
    }
    shown->setString(text);
    const float width = shown->getContentSize().width;
    shown->setString(text + letters);
    underWayWidth = shown->getContentSize().width - width;
}

void EditBox::visit(Renderer& renderer, const DrawState& parentState) {
    visitClipped(renderer, parentState);
}

// If the text is too long for the box, shows its end while the player types, otherwise its beginning.
void EditBox::draw(Renderer& renderer, const DrawState& own) {
    drawFace(ground, renderer, own);
    Label* line = text.empty() && !open ? hint : shown;
    Size box = getContentSize(), size = line->getContentSize();
    float x = open ? std::min(left, box.width - right - size.width) : left;
    DrawState state = own;
    state.transform = own.transform * Affine{1, 0, 0, 1, x, (box.height - size.height) / 2};
    line->draw(renderer, state);
    if (open) {
        float height = shown->getFontSize();
        drawBox(renderer, own, {x + size.width + 1, (box.height - height) / 2, 2, height},
                shown->getTextColor());
        drawBox(renderer, own, {x + size.width - underWayWidth, (box.height - height) / 2, underWayWidth, 2},
                shown->getTextColor());
    }
}

}  // namespace engine
