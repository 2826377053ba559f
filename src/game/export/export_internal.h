// One run of the export, and how it copies.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "exec/script/script.h"
#include "game/export/export.h"

struct T_CATEGORY;
struct T_VEHICLE_SKINS;

enum T_COPY_MODE : uint32_t
{
    COPY_PLAIN     = 0,
    COPY_ENCRYPTED = EXPORTED_SCRIPT,       // to the name with ".crf"
};

class cExportSession
{
public:
    cExportSession();       // tells the player to wait

    bool Succeeded() const { return m_succeeded; }
    void Fail(const char* what, const std::string& subject);

    // --- export_files.cpp. A source that is missing is passed over: the result is false, but the run has not failed.
    bool CopyFileChecked(const std::string& source, const std::string& destination, T_COPY_MODE mode);
    bool CopyTree(const std::string& source, const std::string& destination);
    bool CopyResource(const std::string& name);             // a file or folder below the game's "Resources"; once a run
    void CopyPictures(const std::string& folder, const std::string& resources);     // likewise, but only those directly inside
    void ResetFolder();

    // --- export_content.cpp
    void ExportSystem();
    void ExportApplication();
    void ExportCategory(const T_CATEGORY* category);
    void ExportLevel(const char* name);
    void ExportVehicle(const char* name);

private:
    void WriteFirstStart(const std::string& user);
    void ExportSkins(const T_VEHICLE_SKINS* set);
    void ExportScript(const std::string& name);
    void ExportNamed(const std::string& name);
    void ExportScene(const std::string& name);

    std::string           m_resources;          // the game's folder of that name, and its twin in the export tree
    std::string           m_exportedResources;
    std::string           m_starterResources;   // likewise, of what becomes the next player's own
    std::set<std::string> m_copied;             // resources, in capitals
    bool                  m_succeeded = true;
};

bool HasExportOption(uint32_t options);
