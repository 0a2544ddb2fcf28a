/*
 * Parses a JSON text, changes its tree at random places and writes it out again, so the result
 * stays well-formed unless its end is cut off. A recursive walk picks the place, and small helpers
 * let it treat arrays and objects alike, by index. A string that holds JSON goes through the same
 * cycle of parsing, damage and writing, so the recursion also reaches texts within texts.
 */
#pragma once

#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <cstdint>
#include <limits>
#include <string>

#include "engine/base/Random.h"

// Damages valid JSON at random, for fuzzing: values are removed, duplicated, swapped or replaced with another
// type, and sometimes the end is missing. JSON inside strings is damaged, too.
class Spoiler {
public:
    // Returns a random number from 0 to n - 1.
    static size_t below(size_t n) { return n ? engine::Random::arc4random() % n : 0; }

    static std::string spoilt(const std::string& good, size_t mostChanges) {
        rapidjson::Document document;
        document.Parse(good.c_str());
        // The limit is drawn again before each step. With `mostChanges` 5, the first change is
        // certain, the second follows in about 4 of 5 cases, the third in 3 of 5, and a sixth is
        // impossible, as `below(5)` is at most 4. Zero still gives one change.
        for (size_t i = 0; i <= below(mostChanges); ++i) spoil(document, document.GetAllocator());
        rapidjson::StringBuffer buffer;
        rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
        document.Accept(writer);
        std::string text = buffer.GetString();
        // The new length is less than the old one, so a cut removes at least one character and can
        // leave nothing.
        if (below(20) == 0) text.resize(below(text.size()));
        return text;
    }

private:
    using Value = rapidjson::Value;
    using Memory = rapidjson::Document::AllocatorType;

    static void spoil(Value& value, Memory& memory) {
        if (containsJson(value)) {
            constexpr size_t mostChanges = 5;
            // `SetString` must copy into `memory`, because the spoilt text is a temporary.
            value.SetString(spoilt(value.GetString(), mostChanges).c_str(), memory);
            return;
        }
        const size_t size = sizeOf(value);
        if (size == 0) return mistype(value, memory);
        const size_t index = below(size);
        Value& child = childOf(value, index);
        const bool isChangeDeeper = below(4) != 0;
        if (isChangeDeeper) return spoil(child, memory);
        switch (below(4)) {
            case 0: mistype(child, memory); break;
            // Both draws can pick the same child, which then stays as it is.
            case 1: child.Swap(childOf(value, below(size))); break;
            case 2:
                // `PushBack` takes over the value that it is given, so a deep copy keeps the
                // original in place.
                if (value.IsArray()) value.PushBack(Value(child, memory), memory);
                break;
            default: removeChild(value, index);
        }
    }

    static bool containsJson(const Value& value) {
        constexpr size_t shortText = 20;
        if (!value.IsString() || value.GetStringLength() <= shortText) return false;
        const char first = value.GetString()[0];
        return first == '{' || first == '[';
    }

    // The children of an array are its elements, those of an object are the values of its members.
    static size_t sizeOf(const Value& value) {
        return value.IsArray() ? value.Size() : value.IsObject() ? value.MemberCount() : 0;
    }
    static Value& childOf(Value& value, size_t index) {
        if (value.IsArray()) return value[static_cast<rapidjson::SizeType>(index)];
        return (value.MemberBegin() + static_cast<std::ptrdiff_t>(index))->value;
    }
    static void removeChild(Value& value, size_t index) {
        if (value.IsArray()) {
            value.Erase(value.Begin() + index);
        } else {
            // RapidJSON fills the gap with the last member, so the order can change.
            value.RemoveMember(value.MemberBegin() + static_cast<std::ptrdiff_t>(index));
        }
    }

    // Replaces a value with one that may have another type or be out of range.
    static void mistype(Value& value, Memory& memory) {
        using Ints = std::numeric_limits<int>;
        using Longs = std::numeric_limits<int64_t>;
        switch (below(10)) {
            case 0: value.SetNull(); break;
            case 1: value.SetInt(below(2) ? -1000000000 : 1000000000); break;
            // The cast comes first, because an unsigned 0 - 20 would wrap round. The range is -20
            // to 19.
            case 2: value.SetInt(static_cast<int>(below(40)) - 20); break;
            case 3: value.SetDouble(-1e300); break;
            case 4: value.SetString("../%s&key1&", memory); break;
            case 5: value.SetBool(true); break;
            case 6: value.SetArray(); break;
            case 7: value.SetObject(); break;
            case 8: value.SetInt(below(2) ? Ints::min() : Ints::max()); break;
            default: value.SetInt64(below(2) ? Longs::min() : Longs::max());
        }
    }
};
