// Loads JSON files. Files that are too large or nested too deeply are refused, because reading them would
// take too long.
#include "engine/io/JsonFile.h"

#include <rapidjson/document.h>
#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>

#include <algorithm>

#include "engine/base/Faults.h"
#include "engine/io/Files.h"

namespace engine {
namespace {

constexpr unsigned parseFlags = rapidjson::kParseIterativeFlag | rapidjson::kParseValidateEncodingFlag;

// Checks a file before it is loaded: parsing stops if there are too many objects or if they are nested too
// deeply.
struct SizeCheck : rapidjson::BaseReaderHandler<rapidjson::UTF8<>, SizeCheck> {
    int depth = 0, objects = 0;

    bool StartObject() { return ++objects <= JsonFile::maxObjects && down(); }
    bool StartArray() { return down(); }
    bool EndObject(rapidjson::SizeType) { return up(); }
    bool EndArray(rapidjson::SizeType) { return up(); }
    bool Default() { return true; }  // all other events

    bool down() { return ++depth <= JsonFile::maxDepth; }
    bool up() {
        --depth;
        return true;
    }
};

std::string describePosition(const std::string& text, size_t offset) {
    const std::string before = text.substr(0, offset);
    const auto line = 1 + std::ranges::count(before, '\n');
    const size_t lineStart = before.rfind('\n') + 1;  // 0 in the first line
    const size_t column = before.size() - lineStart + 1;
    return "line " + std::to_string(line) + ", column " + std::to_string(column);
}

}  // namespace

JsonFile::JsonFile() = default;
JsonFile::~JsonFile() = default;

std::shared_ptr<const JsonFile> JsonFile::read(const std::string& name, const std::string& kind) {
    if (!Files::exists(name)) {
        Faults::report(kind, name);
        return nullptr;
    }
    return parse(Files::read(name), name, kind);
}

std::shared_ptr<const JsonFile> JsonFile::parse(std::string text, const std::string& name,
                                                const std::string& kind) {
    auto refuse = [&](const std::string& why) {
        Faults::report(kind, name, why);
        return nullptr;
    };
    if (text.size() > maxBytes) return refuse("more than " + std::to_string(maxBytes >> 20) + " MB");

    SizeCheck check;
    rapidjson::StringStream stream(text.c_str());
    rapidjson::Reader reader;
    if (auto result = reader.Parse<parseFlags>(stream, check); !result) {
        std::string why = result.Code() == rapidjson::kParseErrorTermination
                              ? "too many objects, or nested too deeply"
                              : rapidjson::GetParseError_En(result.Code());
        return refuse(describePosition(text, result.Offset()) + ": " + why);
    }
    std::shared_ptr<JsonFile> file(new JsonFile);
    file->name = name;
    file->kind = kind;
    file->document = std::make_unique<rapidjson::Document>();
    file->document->Parse<parseFlags>(text.c_str());  // cannot fail, because the text has just been checked
    if (!file->document->IsObject()) return refuse("line 1, column 1: not an object");
    return file;
}

JsonPart JsonFile::top() const {
    return {this, document.get()};
}

void JsonFile::report(const std::string& fault, std::string_view member, std::string_view where) const {
    Faults::report(fault, name + ": " + std::string(member),
                   kind + (where.empty() ? "" : ", " + std::string(where)));
}

}  // namespace engine
