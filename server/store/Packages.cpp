// The packages that the game downloads, such as "update_14.zip" and "language_de.zip". Most of them are
// folders, which the server zips when the first client asks for them.
#include "store/Packages.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <stdexcept>

#include "store/Log.h"
#include "store/ZipFolder.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view updatePrefix = "update_";

// True if a requested name cannot lead out of the package folder or into a subfolder.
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

std::string updateName(int number) {
    return std::string(updatePrefix) + std::to_string(number);
}

// Throws if a file cannot be read, for example because it is a broken link.
void requireReadable(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    stream.peek();
    if (!stream.is_open() || stream.bad()) throw std::runtime_error("Cannot read " + file.string());
}

// True if the path exists. Also true for a broken link, so that its missing target is reported.
bool hasEntry(const fs::path& path) {
    std::error_code ignored;
    return fs::exists(fs::symlink_status(path, ignored));
}

}  // namespace

Packages::Packages(fs::path folder, fs::path zips)
    : folder(std::move(folder)), zips(std::move(zips)), watch(this->folder) {}

std::optional<fs::path> Packages::provide(const std::string& name) const {
    if (!isPlainName(name) || fs::path(name).extension() != ".zip") return std::nullopt;
    try {
        return upToDateZip(name);
    } catch (const std::exception& error) {
        writeLog("Cannot pack " + name + ": " + error.what());
        return std::nullopt;
    }
}

// Returns the zip of a package, or nothing if there is no such package. Throws if a file cannot be read or
// written.
std::optional<fs::path> Packages::upToDateZip(const std::string& name) const {
    const fs::path readyMade = folder / name;
    if (hasEntry(readyMade)) {
        requireReadable(readyMade);
        return readyMade;
    }
    const fs::path source = folder / readyMade.stem(), zip = zips / name;
    if (!hasEntry(source)) return std::nullopt;
    if (watch.hasChanged()) upToDate.clear();  // since the last call of `hasChanged`
    if (upToDate.contains(name) && fs::exists(zip)) return zip;
    std::error_code ignored;  // if this fails, `zipFolder` throws
    fs::create_directories(zips, ignored);
    zipFolder(source, zip);
    upToDate.insert(name);
    return zip;
}

// Returns the numbers of all updates, for example 14 for the folder "update_14" or the file "update_14.zip".
std::set<int> Packages::updateNumbers() const {
    std::set<int> all;
    if (!fs::is_directory(folder)) return all;
    for (const auto& entry : fs::directory_iterator(folder)) {
        const std::string name = entry.path().filename().string();
        if (!name.starts_with(updatePrefix)) continue;
        const int number = numberIn(std::string_view(name).substr(updatePrefix.size()));
        const std::string update = updateName(number);
        // Other names, such as "update_014" or "update_14_old", are ignored.
        if (name == update || name == update + ".zip") all.insert(number);
    }
    return all;
}

void Packages::describeUpdates(const std::string& version, Json& reply) const {
    Json files = Json::list();
    double megabytes = 0;
    std::string latest;
    // An error must not prevent the reply, because players cannot start the game without it. The reply then
    // lists only the updates before the error.
    try {
        const std::set<int> all = updateNumbers();
        for (auto newer = all.upper_bound(numberIn(version)); newer != all.end(); ++newer) {
            const std::string name = updateName(*newer) + ".zip";
            const auto file = provide(name);
            if (!file) break;  // updates must be installed in order
            megabytes += static_cast<double>(fs::file_size(*file)) / 1'048'576;
            files.add(name);
            latest = std::to_string(*newer);
        }
    } catch (const std::exception& error) {
        writeLog(error.what());
    }
    if (files.empty()) return;
    reply.set("latest_resource_version", latest).set("update_files", files).set("upadte_size", megabytes);
}
