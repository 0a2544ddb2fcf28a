#pragma once

#include <string>
#include <vector>

#include "Updater/DiskTools.h"

// A file in the packed archive.
struct FileEntity {
    int id = 0;
    std::string filename;  // the name that progress reports show
    std::string filepath;  // relative to the writable path
    int offset = 0;        // unreliable; only for apps that use the game as a library
    int size = 0;
};

// Receives the progress of the unpacking, on the main thread.
class IProgress {
public:
    virtual ~IProgress() = default;
    virtual void updateProgress(int /*current*/, int /*total*/, std::string /*name*/) {}
    virtual void success() {}  // despite its name, also called after failures (see `FileTools::getTrouble`)
};

// Unpacks the archive "yy.yy" to folders in the writable path. Its index is "aa.xml". Also reads the name of
// the app store for which the app was built.
class FileTools {
public:
    static FileTools* shareInstance();

    void readXML();  // the index of the archive
    // Unpacks the archive on another thread. In the end, always reports to `InstalledResources` and calls
    // `success`.
    void UnZipAsync(IProgress* progress);
    // For tools: unpacks the archive on this thread, without updating `InstalledResources`. Returns false if
    // any file fails.
    bool UnZip();
    void readChannelXMl();
    WriteTrouble getTrouble() const { return m_trouble; }  // the error of the last `UnZipAsync`

    static bool createDirectory(const char* path);

    std::vector<FileEntity> m_entries;
    std::string m_edition;                // changes whenever the content of the archive changes
    std::string m_resourceVersion = "0";  // the last update that the archive contains

private:
    WriteTrouble m_trouble = WriteTrouble::None;
};
