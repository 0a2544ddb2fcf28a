#include "store/Packages.h"

#include <unzip.h>
#include <zip.h>
#include <zlib.h>

#include <algorithm>
#include <charconv>
#include <fstream>
#include <iterator>

#include "store/Log.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view updates = "update_";

bool isPlainName(const std::string& name) {
    const bool isFine = std::ranges::all_of(name, [](unsigned char letter) {
        return std::isalnum(letter) || letter == '_' || letter == '-' || letter == '.';
    });
    return isFine && !name.empty() && name.front() != '.' && name.find("..") == std::string::npos;
}

int numberIn(std::string_view text) {
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

bool addEntry(zipFile zip, const std::string& name, const std::string& content) {
    return zipOpenNewFileInZip(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                               Z_DEFAULT_COMPRESSION) == ZIP_OK &&
           zipWriteInFileInZip(zip, content.data(), static_cast<unsigned>(content.size())) == ZIP_OK &&
           zipCloseFileInZip(zip) == ZIP_OK;
}

std::string contentOf(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// Tells what a folder holds from what it held before.
std::string markOf(const fs::path& folder) {
    std::set<std::string> files;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        const auto time = entry.last_write_time().time_since_epoch().count();
        files.insert(fs::relative(entry.path(), folder).generic_string() + "\n" +
                     std::to_string(entry.file_size()) + "\n" + std::to_string(time) + "\n");
    }
    uLong sum = 0;
    for (const std::string& file : files)
        sum = crc32_z(sum, reinterpret_cast<const Bytef*>(file.data()), file.size());
    return std::to_string(sum);
}

// The mark of the folder that a zip was made of; "" when there is none.
std::string markIn(const fs::path& zip) {
    const unzFile file = unzOpen(zip.c_str());
    if (!file) return "";
    char mark[32] = "";
    unzGetGlobalComment(file, mark, sizeof mark - 1);
    unzClose(file);
    return mark;
}

// False when there is no room for it.
bool zipFolder(const fs::path& folder, const fs::path& target, const std::string& mark) {
    // Written under another name first: neither a killed server nor a full disk leaves half a package behind.
    const fs::path half = target.string() + ".half";
    const zipFile zip = zipOpen(half.c_str(), APPEND_STATUS_CREATE);
    if (!zip) return false;
    bool isWhole = addEntry(zip, folder.filename().string() + "/", "");
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        const std::string name = fs::relative(entry.path(), folder.parent_path()).generic_string();
        if (entry.is_regular_file()) isWhole = isWhole && addEntry(zip, name, contentOf(entry.path()));
    }
    isWhole = zipClose(zip, mark.c_str()) == ZIP_OK && isWhole;
    if (isWhole) fs::rename(half, target);
    fs::remove(half);  // what a full disk cut off would leave the players no room
    return isWhole;
}

}  // namespace

Packages::Packages(fs::path folder, fs::path made)
    : folder(std::move(folder)), made(std::move(made)), watch(this->folder) {}

std::optional<fs::path> Packages::find(const std::string& name) const {
    const fs::path finished = folder / name;
    if (!isPlainName(name) || finished.extension() != ".zip") return std::nullopt;
    if (fs::is_regular_file(finished)) return finished;
    const fs::path source = folder / finished.stem();
    if (!fs::is_directory(source)) return std::nullopt;
    std::error_code hasNoRoom;  // then the next step fails, too
    fs::create_directories(made, hasNoRoom);
    const fs::path zip = made / name;
    if (watch.hasChanged()) current.clear();
    if (current.contains(name) && fs::exists(zip)) return zip;
    const std::string mark = markOf(source);
    if (markIn(zip) != mark && !zipFolder(source, zip, mark)) {
        note(name + " cannot be packed.");
        return std::nullopt;
    }
    current.insert(name);
    return zip;
}

std::vector<int> Packages::versions() const {
    std::vector<int> all;
    if (!fs::is_directory(folder)) return all;
    for (const auto& entry : fs::directory_iterator(folder)) {
        const std::string name = entry.path().stem().string();
        if (name.starts_with(updates)) all.push_back(numberIn(std::string_view(name).substr(updates.size())));
    }
    std::ranges::sort(all);
    all.erase(std::ranges::unique(all).begin(), all.end());
    return all;
}

void Packages::describeUpdates(const std::string& version, Json& reply) const {
    Json files = Json::list();
    double megabytes = 0;
    for (const int newer : versions()) {
        const std::string name = std::string(updates) + std::to_string(newer) + ".zip";
        const auto file = newer > numberIn(version) ? find(name) : std::nullopt;
        if (!file) continue;
        files.add(name);
        megabytes += static_cast<double>(fs::file_size(*file)) / 1'048'576;
        reply.set("latest_resource_version", std::to_string(newer));
    }
    if (!files.empty()) reply.set("update_files", files).set("upadte_size", megabytes);
}
