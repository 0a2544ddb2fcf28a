#pragma once

#include <optional>
#include <string>

// Remembers from one launch to the next which resources are in the writable folder: the archive that was
// unpacked, the last update, and the texts in the player's language.
//
// The archive and the updates contain English texts, which overwrite those in the player's language. So after
// each of them, the language pack counts as missing and is downloaded again.
class InstalledResources {
public:
    // --- The archive that comes with the app. An edition is the content of one archive.

    // True if the app is new or has been updated, or if the game was closed before all files were unpacked.
    static bool mustUnpack(const std::string& edition);
    // Also deletes the updates, because the archive may be newer. If it is not, they are downloaded again.
    static void beginUnpacking();
    // If files are missing, the next launch unpacks the same archive again.
    static void endUnpacking(const std::string& edition, bool isComplete);
    // For tools that use files which have already been unpacked.
    static void skipUnpacking(const std::string& edition);

    // --- Updates
    static std::string version(const std::string& packedVersion);  // `packedVersion` if there was no update
    // Call this last. If the phone closes the game before that, the next launch installs the updates again.
    static void endUpdate(const std::string& version);

    // --- The player's language
    static void chooseLanguage(const std::string& language);
    static std::optional<std::string> missingLanguage();  // the language whose texts must be downloaded
    static void endLanguagePack();
};
