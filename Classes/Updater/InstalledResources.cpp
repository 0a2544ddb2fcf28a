// Saves the state of the installation in the key-value store.
#include "Updater/InstalledResources.h"

#include "Updater/DownloadedFiles.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"

using namespace engine;

namespace {

constexpr const char* firstLaunchKey = "isfirst";
constexpr const char* unfinishedKey = "unpackpending";
constexpr const char* editionKey = "edition";
constexpr const char* versionKey = "versionres";
constexpr const char* languageKey = "language";  // missing until the player has chosen one
constexpr const char* languagePackKey = "isdown";

KeyValueStore& store() {
    return *KeyValueStore::getInstance();
}

// Makes the game download the player's language again, because archives and updates contain English texts.
void wantLanguagePack() {
    const bool hasChosen = !store().getString(languageKey).empty();
    if (hasChosen) store().setBool(languagePackKey, false);
}

}  // namespace

// --- The archive

bool InstalledResources::mustUnpack(const std::string& edition) {
    // An empty file counts as missing too, so the archive is unpacked again even if the stored
    // values say that it is done.
    const bool hasTexts = !Files::read(Files::getWritablePath() + "languages.xml").empty();
    return store().getBool(firstLaunchKey, true) || store().getBool(unfinishedKey, false) || !hasTexts ||
           store().getString(editionKey) != edition;
}

void InstalledResources::beginUnpacking() {
    // Set before anything is deleted: if the game closes during the work, `mustUnpack` finds this
    // flag at the next launch, although `firstLaunchKey` is already false.
    store().setBool(unfinishedKey, true);
    store().setBool(firstLaunchKey, false);
    DownloadedFiles::removeAll();
    // Without this key, `version` falls back to the packed version, which matches the folder once
    // the updates are deleted.
    store().remove(versionKey);
    wantLanguagePack();
}

void InstalledResources::endUnpacking(const std::string& edition, bool isComplete) {
    store().setBool(unfinishedKey, !isComplete);
    // Saved even if files are missing, so the next attempt then depends on `unfinishedKey`, not on
    // the edition.
    store().setString(editionKey, edition);
}

void InstalledResources::skipUnpacking(const std::string& edition) {
    store().setBool(firstLaunchKey, false);
    store().setString(editionKey, edition);
}

// --- Updates

std::string InstalledResources::version(const std::string& packedVersion) {
    return store().getString(versionKey, packedVersion);
}

void InstalledResources::endUpdate(const std::string& version) {
    // Must come before the version is saved. In the reverse order, a game closed between the two
    // steps would count as updated but keep the English texts.
    wantLanguagePack();
    store().setString(versionKey, version);
}

// --- The player's language

void InstalledResources::chooseLanguage(const std::string& language) {
    store().setString(languageKey, language);
    store().setBool(languagePackKey, false);
}

std::optional<std::string> InstalledResources::missingLanguage() {
    // A missing key counts as true, so nothing is downloaded until a language has been chosen.
    if (store().getBool(languagePackKey, true)) return {};
    return store().getString(languageKey, "cn");
}

void InstalledResources::endLanguagePack() {
    store().setBool(languagePackKey, true);
}
