// The part of `UIBaseLayer` that creates texts with several colours, sizes and pictures. There are two
// formats: JSON (see `RichData`), and segments with "#" between them. In "5#255,0,0,24# gold #icon.png", the
// second segment is the style of the first one, and the last one is a picture.

#include <algorithm>
#include <cstdlib>

#include "Tools/StringTools.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"

namespace {

struct Style {
    Color3B color;
    int fontSize;
};

bool isPicture(const std::string& segment) {
    const size_t ending = segment.find(".png");
    return ending != std::string::npos && ending > 0;
}

// Reads a segment like "255,0,0,24": red, green, blue and the font size.
std::optional<Style> styleIn(const std::string& segment) {
    const auto numbers = StringTools::splitString(segment, ",");
    if (numbers.size() != 4) return {};
    auto number = [&](size_t i) { return std::atoi(numbers[i].c_str()); };
    return Style{{number(0), number(1), number(2)}, number(3)};
}

int effectsOf(const RichData& item) {
    int effects = 0;
    if (item.italics) effects |= RichText::Italics;
    if (item.bold) effects |= RichText::Bold;
    if (item.underline) effects |= RichText::Underline;
    if (item.deleteline) effects |= RichText::StrikeThrough;
    return effects;
}

}  // namespace

std::vector<std::string> UIBaseLayer::split(const std::string& text, const std::string& separator) {
    return StringTools::splitString(text, separator);
}

RichText* UIBaseLayer::createRichText(const std::string& text, Size size, bool plainStyle, int fontSize,
                                      Color3B color) {
    const Style plain{color, fontSize};
    auto* rich = RichText::create(size);
    const auto segments = split(text, "#");
    for (size_t i = 0; i < segments.size(); ++i) {
        const int tag = static_cast<int>(i);
        const std::string& segment = segments[i];
        if (isPicture(segment)) {
            rich->addPicture(tag, {}, 255, segment);
            continue;
        }
        const bool isLast = i + 1 == segments.size();
        const std::optional<Style> ownStyle = isLast ? std::nullopt : styleIn(segments[i + 1]);
        if (ownStyle) ++i;  // skips the segment with the style
        const Style style = ownStyle && !plainStyle ? *ownStyle : plain;
        rich->addText(tag, style.color, 255, segment, Label::defaultFont, static_cast<float>(style.fontSize));
    }
    return rich;
}

RichText* UIBaseLayer::createRichTextNew(const std::string& json, Size size, int fontSize) {
    auto* rich = RichText::create(size);
    int tag = 0;
    for (const RichData& item : StringTools::getRichTextItems(json)) {
        const int opacity = static_cast<int>(item.alpha) & 255;
        if (item.isText) {
            rich->addText(tag, item.color, opacity, item.content, Label::defaultFont,
                          static_cast<float>(fontSize), effectsOf(item));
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
