// Saves the state of the installation in the key-value store.
#include "Updater/InstalledResources.h"

#include "Updater/DownloadedFiles.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"

using namespace engine;

namespace {

constexpr const char* isFirstLaunch = "isfirst";
constexpr const char* isUnpackingUnfinished = "unpackpending";
constexpr const char* archiveEdition = "edition";
constexpr const char* updateVersion = "versionres";
constexpr const char* chosenLanguage = "language";  // missing until the player has chosen one
constexpr const char* hasLanguagePack = "isdown";

KeyValueStore& store() {
    return *KeyValueStore::getInstance();
}

// The texts that the game has now are English.
void wantLanguagePack() {
    const bool hasChosen = !store().getString(chosenLanguage).empty();
    if (hasChosen) store().setBool(hasLanguagePack, false);
}

}  // namespace

// --- The archive

bool InstalledResources::mustUnpack(const std::string& edition) {
    const bool hasTexts = !Files::read(Files::getWritablePath() + "languages.xml").empty();
    return store().getBool(isFirstLaunch, true) || store().getBool(isUnpackingUnfinished, false) ||
           !hasTexts || store().getString(archiveEdition) != edition;
}

void InstalledResources::beginUnpacking() {
    store().setBool(isUnpackingUnfinished, true);
    store().setBool(isFirstLaunch, false);
    DownloadedFiles::removeAll();
    store().remove(updateVersion);
    wantLanguagePack();
}

void InstalledResources::endUnpacking(const std::string& edition, bool isComplete) {
    store().setBool(isUnpackingUnfinished, !isComplete);
    store().setString(archiveEdition, edition);
}

// --- Updates

std::string InstalledResources::version(const std::string& packedVersion) {
    return store().getString(updateVersion, packedVersion);
}

void InstalledResources::endUpdate(const std::string& version) {
    wantLanguagePack();
    store().setString(updateVersion, version);
}

// --- The player's language

void InstalledResources::chooseLanguage(const std::string& language) {
    store().setString(chosenLanguage, language);
    store().setBool(hasLanguagePack, false);
}

std::optional<std::string> InstalledResources::missingLanguage() {
    if (store().getBool(hasLanguagePack, true)) return {};
    return store().getString(chosenLanguage, "cn");
}

void InstalledResources::endLanguagePack() {
    store().setBool(hasLanguagePack, true);
}
