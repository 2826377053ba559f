/*
 * Finds the motion library, checks its digest, opens it and passes calls on to its table of
 * operations. A stage records how far the library has been brought, and each operation compares it
 * with the stage it needs before it touches the table. A call that comes too early is answered
 * with an error code and never reaches the library.
 */
#include "vehicles/seat/motion_kit.h"

#include <string>

#include "exec/file/digest.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "host/process/library.h"
#include "host/settings/settings.h"

constexpr char SETTINGS[] = "Devices";
constexpr char LIBRARY[]  = "dbxLive32.so";

static std::string Setting(const char* name)
{
    std::string text;
    cHostSettings(SETTINGS).GetText(name, &text);
    return text;
}

static std::string LibraryPath()
{
    const std::string folder = Setting("MotionLibrary");
    return MakeFilename((folder.empty() ? GetProgramFolder() : folder).c_str(), LIBRARY)->text;
}

// Without an expected digest the file isn't even read, and the answer is no.
static bool HasDigest(const std::string& path, const std::string& expected)
{
    uint8_t* bytes = expected.empty() ? nullptr : LoadFile(path.c_str());
    if (!bytes)
        return false;
    // 64 hexadecimal digits and the closing zero.
    char digest[65];
    Sha256Hex(digest, bytes, GetLoadFileSize());
    FreeMem(bytes);
    return CompareNoCase(digest, expected.c_str()) == 0;
}

int32_t cMotionKit::Load()
{
    const std::string path = LibraryPath();
    m_library = HasDigest(path, Setting("MotionDigest")) ? OpenHostLibrary(path.c_str()) : nullptr;
    if (!m_library)
        return KIT_NOT_LOADED;
    const auto entry = reinterpret_cast<T_MOTION_LIBRARY_ENTRY>(FindInLibrary(m_library, MOTION_LIBRARY_ENTRY));
    if (!entry)
        return KIT_NO_ENTRY;
    m_operations = entry();
    return m_operations ? KIT_OK : KIT_NO_HANDLER;
}

// Names the next step that is lacking, not the one asked for: Start on a kit that is only
// initialized gives KIT_NOT_OPEN.
int32_t cMotionKit::Needs(T_STAGE stage) const
{
    constexpr T_KIT_RESULT LACKS[] = {KIT_NOT_INITIALIZED, KIT_NOT_OPEN, KIT_NOT_STARTED};
    return m_stage >= stage ? KIT_OK : LACKS[m_stage];
}

// The stage moves only if the library agreed; after an error it stays.
int32_t cMotionKit::Reach(T_STAGE stage, int32_t result)
{
    if (result >= 0)
        m_stage = stage;
    return result;
}

int32_t cMotionKit::Initialize(const char* application, uint32_t version)
{
    Terminate();
    const int32_t error = Load();
    // The key's text lives only until this call returns.
    return error ? error : Reach(INITIALIZED, m_operations->initialize(application, version, Setting("MotionKey").c_str()));
}

int32_t cMotionKit::RegisterEvent(uint32_t event, uint32_t meaning, std::span<const T_MOTION_FIELD> fields)
{
    const int32_t error = m_stage >= OPEN ? KIT_ALREADY_OPEN : Needs(INITIALIZED);
    return error ? error : m_operations->registerEvent(event, meaning, fields.data(), uint32_t(fields.size()));
}

int32_t cMotionKit::Open()
{
    return m_stage == INITIALIZED ? Reach(OPEN, m_operations->open()) : Needs(OPEN);
}

int32_t cMotionKit::ResetState()
{
    return m_stage >= OPEN ? m_operations->resetState() : Needs(OPEN);
}

int32_t cMotionKit::Start()
{
    return m_stage == OPEN ? Reach(STARTED, m_operations->start()) : Needs(STARTED);
}

int32_t cMotionKit::PostEvent(uint32_t event, const void* data, uint32_t size)
{
    return m_stage >= OPEN ? m_operations->postEvent(event, data, size) : Needs(OPEN);
}

int32_t cMotionKit::Stop()
{
    return m_stage == STARTED ? Reach(OPEN, m_operations->stop()) : Needs(STARTED);
}

int32_t cMotionKit::Close()
{
    // The result doesn't matter: a kit that was never started merely answers with an error.
    Stop();
    return m_stage >= OPEN ? Reach(INITIALIZED, m_operations->close()) : Needs(OPEN);
}

void cMotionKit::Terminate()
{
    Close();
    if (m_stage != UNLOADED)
        m_operations->terminate();
    // Tested apart from the stage, because Load can fail after the library was opened, while the
    // stage is still UNLOADED.
    if (m_library)
        CloseHostLibrary(m_library);
    m_library    = nullptr;
    m_operations = nullptr;
    m_stage      = UNLOADED;
}
