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
        for (size_t i = 0; i <= below(mostChanges); ++i) spoil(document, document.GetAllocator());
        rapidjson::StringBuffer buffer;
        rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
        document.Accept(writer);
        std::string text = buffer.GetString();
        if (below(20) == 0) text.resize(below(text.size()));
        return text;
    }

private:
    using Value = rapidjson::Value;
    using Memory = rapidjson::Document::AllocatorType;

    static void spoil(Value& value, Memory& memory) {
        bool containsJson = value.IsString() && value.GetStringLength() > 20 &&
                            (value.GetString()[0] == '{' || value.GetString()[0] == '[');
        if (containsJson) return void(value.SetString(spoilt(value.GetString(), 5).c_str(), memory));
        size_t size = value.IsArray() ? value.Size() : value.IsObject() ? value.MemberCount() : 0;
        if (size == 0) return mistype(value, memory);
        size_t at = below(size);
        auto child = [&](size_t i) -> Value& {
            return value.IsArray() ? value[static_cast<rapidjson::SizeType>(i)]
                                   : (value.MemberBegin() + static_cast<std::ptrdiff_t>(i))->value;
        };
        if (below(4) != 0) return spoil(child(at), memory);
        switch (below(4)) {
            case 0: return mistype(child(at), memory);
            case 1: return void(child(at).Swap(child(below(size))));
            case 2:
                if (value.IsArray()) value.PushBack(Value(child(at), memory), memory);
                return;
            default:
                if (value.IsArray())
                    value.Erase(value.Begin() + at);
                else
                    value.RemoveMember(value.MemberBegin() + static_cast<std::ptrdiff_t>(at));
        }
    }

    static void mistype(Value& value, Memory& memory) {
        using Ints = std::numeric_limits<int>;
        using Longs = std::numeric_limits<int64_t>;
        switch (below(10)) {
            case 0: value.SetNull(); break;
            case 1: value.SetInt(below(2) ? -1000000000 : 1000000000); break;
            case 8: value.SetInt(below(2) ? Ints::min() : Ints::max()); break;
            case 9: value.SetInt64(below(2) ? Longs::min() : Longs::max()); break;
            case 2: value.SetInt(static_cast<int>(below(40)) - 20); break;
            case 3: value.SetDouble(-1e300); break;
            case 4: value.SetString("../%s&key1&", memory); break;
            case 5: value.SetBool(true); break;
            case 6: value.SetArray(); break;
            default: value.SetObject();
        }
    }
};
