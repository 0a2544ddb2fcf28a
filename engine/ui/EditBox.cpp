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

EditBox::EditBox() : line(makeLine({255, 255, 255, 255})), hint(makeLine({166, 166, 166, 255})) {
    setTouchEnabled(true);
}

void EditBox::setFont(const std::string& font, float points) {
    line->setFontName(font);
    line->setFontSize(points);
}

void EditBox::setFontColor(Color4B color) {
    line->setTextColor(color);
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

// --- The keyboard

void EditBox::clicked(Touch* touch) {
    openKeyboard();
    Widget::clicked(touch);
}

void EditBox::openKeyboard() {
    if (open || !isRunning()) return;
    open = true;
    Input::setTextReader(
        this, [this](const std::string& characters) { type(characters); },
        [this](const std::string& letters) { compose(letters); });
    finishOnTapOutside();
}

// Adds a node above everything else in the scene. It receives every touch first.
void EditBox::finishOnTapOutside() {
    Scene* scene = Director::getInstance()->getRunningScene();
    if (!scene) return;
    tapWatcher = Node::create();
    auto* taps = TouchListener::create();
    taps->onTouchBegan = [box = WeakPtr<EditBox>(this)](Touch* touch, Event*) {
        if (box && !box->hit(touch->getLocation())) box->done();
        return false;
    };
    taps->isTappedAt = [](Vec2) { return false; };  // for `Input`, this node does not cover anything
    tapWatcher->addListener(taps);
    scene->addChild(tapWatcher, INT_MAX);
}

// Accepts letters that are still being composed, because the player already sees them in the box.
void EditBox::done() {
    const RefPtr<EditBox> alive(this);
    appendAll(composedLetters);
    closeKeyboard();
    if (delegate) delegate->editBoxReturn(this);
}

void EditBox::closeKeyboard() {
    if (!open) return;
    open = false;
    Input::removeTextReader(this);
    compose("");
    if (tapWatcher) tapWatcher->removeFromParent();
}

void EditBox::onExit() {
    Widget::onExit();
    closeKeyboard();
}

// --- Typing

void EditBox::setText(const std::string& value) {
    isSuggested = false;
    lateSyllable.clear();
    text.clear();
    appendAll(value);
    updateLine();
}

void EditBox::suggest(const std::string& value) {
    setText(value);
    isSuggested = true;
}

void EditBox::dropSuggestion() {
    if (isSuggested) text.clear();
    isSuggested = false;
}

void EditBox::compose(const std::string& letters) {
    composedLetters = letters;
    if (!letters.empty()) {
        dropSuggestion();
        lateSyllable.clear();
    }
    updateLine();
}

void EditBox::type(const std::string& characters) {
    if (insertLateSyllable(characters)) return;
    // A key ends the syllable that is being composed. Some Korean input methods send the key first: if the
    // player types "한" and a space, " " arrives before "한".
    const bool isKey = characters.size() == 1 && characters != composedLetters;
    const std::string endedSyllable = isKey ? composedLetters : "";
    for (std::string_view rest = characters; !rest.empty();) {
        const std::string_view character = takeGrapheme(rest);
        // Some input methods send their last letters after this key. `done` has taken them from
        // `composedLetters` by then.
        if (character == "\n" || character == "\r") return done();
        composedLetters.clear();
        if (character == "\b") {
            isSuggested = false;  // the player edits the suggestion
            dropLastGrapheme(text);
        } else {
            dropSuggestion();
            const bool isAppended = append(character);
            if (isAppended) lateSyllable = endedSyllable;
        }
    }
    compose("");
}

// If these are the letters of a syllable that was ended by a key, inserts them before that key. Otherwise
// returns false.
bool EditBox::insertLateSyllable(const std::string& characters) {
    const bool isLate = !lateSyllable.empty() && characters == lateSyllable;
    lateSyllable.clear();
    if (!isLate) return false;
    const char key = text.back();  // a single byte, see `type`
    text.pop_back();
    appendAll(characters + key);
    compose("");
    return true;
}

// Returns false if the character is invalid, invisible (such as a line break), not allowed or too long.
bool EditBox::append(std::string_view character) {
    const std::u32string codePoints = readUtf8(character);
    if (isInvisible(codePoints.front()) || codePoints.find(U'\ufffd') != codePoints.npos) return false;
    const bool isDigit = character[0] >= '0' && character[0] <= '9';
    const bool isMinus = character == "-" && text.empty();
    if (numeric && !isDigit && !isMinus) return false;
    std::string longer = text;
    longer += character;
    if (limit > 0 && countGraphemes(longer) > limit) return false;
    if (codePointLimit > 0 && countCodePoints(longer) > codePointLimit) return false;
    text = std::move(longer);
    return true;
}

void EditBox::appendAll(std::string_view characters) {
    while (!characters.empty()) append(takeGrapheme(characters));
}

// --- Drawing

void EditBox::updateLine() {
    line->setString(text);
    const float textWidth = line->getContentSize().width;
    line->setString(text + composedLetters);
    composedWidth = line->getContentSize().width - textWidth;
}

void EditBox::visit(Renderer& renderer, const DrawState& parentState) {
    visitClipped(renderer, parentState);
}

void EditBox::draw(Renderer& renderer, const DrawState& own) {
    drawFace(ground, renderer, own);
    Label* shown = text.empty() && !open ? hint : line;
    const Size box = getContentSize(), size = shown->getContentSize();
    // If the text is too long for the box, show its end while the player types, otherwise its beginning.
    const float x = open ? std::min(left, box.width - right - size.width) : left;
    DrawState state = own;
    state.transform = own.transform * Affine{1, 0, 0, 1, x, (box.height - size.height) / 2};
    shown->draw(renderer, state);
    if (!open) return;
    const float end = x + size.width, height = line->getFontSize(), bottom = (box.height - height) / 2;
    const Rect caret(end + 1, bottom, 2, height);
    const Rect underline(end - composedWidth, bottom, composedWidth, 2);
    drawBox(renderer, own, caret, line->getTextColor());
    drawBox(renderer, own, underline, line->getTextColor());
}

}  // namespace engine
