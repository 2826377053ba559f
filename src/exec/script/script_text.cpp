/*
 * Keeps the bytes of scripts in memory and finds comments, quotes and section markers in them.
 * UseScriptText hands a loaded text out again for the same host path and crypt mode, while
 * NewScriptText makes a private copy outside the list. Uses are counted, and ReleaseScriptText
 * frees the bytes with the last one. The list and the counts are guarded by one lock, and
 * InitScriptTexts must run before the list is used. The scanning functions hold no state and work
 * between a position and an end.
 */
#include "exec/script/script_text.h"

#include <cstring>
#include <mutex>
#include <string>
#include <string_view>

#include "exec/core/text.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "host/files/files.h"

namespace
{
std::mutex textsLock;       // scripts are opened on every task
t_List     texts;           // T_SCRIPT_TEXT in use that others may share

bool IsSection(const char* name, size_t length, const char* section)
{
    for (size_t i = 0; i < length; ++i)
        if (ToUpperChar(name[i]) != ToUpperChar(section[i]) || !section[i])
            return false;
    return section[length] == 0;
}

// The caller holds textsLock, here and in the two functions below. One file in two crypt modes
// makes two entries.
T_SCRIPT_TEXT* FindSharedText(const std::string& hostPath, uint32_t cryptMode)
{
    for (T_SCRIPT_TEXT* text : NodesOf<T_SCRIPT_TEXT>(texts))
        if (text->cryptMode == cryptMode && hostPath == text->name)
            return text;
    return nullptr;
}

void ShareText(T_SCRIPT_TEXT* text, const std::string& hostPath, uint32_t cryptMode)
{
    char*    name;
    uint32_t size;
    allocString(hostPath.c_str(), &name, &size);
    text->name      = name;
    text->cryptMode = cryptMode;
    AddTail(&texts, text);
}

void StopSharing(T_SCRIPT_TEXT* text)
{
    // The name doubles as the mark of a text that stands in the list. A private text has none and
    // must not be unlinked.
    if (!text->name)
        return;
    SubNode(text);
    FreeMem(const_cast<char*>(text->name));
    text->name = nullptr;
}

T_SCRIPT_TEXT* AdoptText(uint8_t* bytes, uint32_t size)
{
    T_SCRIPT_TEXT* text = AllocRecord<T_SCRIPT_TEXT>();
    text->bytes         = reinterpret_cast<char*>(bytes);
    text->size          = size;
    // This first use belongs to the caller, who gives it back through ReleaseScriptText.
    text->useCount      = 1;
    return text;
}
}

bool IsCommentStart(const char* position, const char* end)
{
    return end - position >= 2 && position[0] == '/' && (position[1] == '/' || position[1] == '*');
}

const char* SkipComment(const char* position, const char* end)
{
    const bool block = position[1] == '*';
    position += 2;
    while (position < end && !IsTextEnd(*position))
    {
        // Stops at the line's end and not behind it, so a search limited to one line still sees
        // that end.
        if (!block && IsLineEnd(*position))
            return position;
        if (block && end - position >= 2 && position[0] == '*' && position[1] == '/')
            return position + 2;
        ++position;
    }
    return position;
}

const char* SkipQuoted(const char* position, const char* end)
{
    const char quote = *position;
    for (const char* next = position + 1; next < end && !IsLineEnd(*next); ++next)
    {
        if (*next == quote)
            return next + 1;
        // Only single quotes know the backslash. In double quotes "C:\" closes at its second
        // quote.
        if (quote == '\'' && *next == '\\' && next + 1 < end)
            ++next;
    }
    return position;
}

const char* FindSection(const char* position, const char* end, const char* section)
{
    for (position = FindMarkerStart(position, end); position < end && *position == '['; position = FindMarkerStart(position + 1, end))
    {
        const char* name    = position + 1;
        const char* closing = name;
        while (closing < end && *closing != ']' && !IsLineEnd(*closing))
            ++closing;

        // One that stays open on its line is part of some text and must not hide the next section.
        if (closing < end && *closing == ']' && IsSection(name, size_t(closing - name), section))
            return closing + 1;
    }
    return nullptr;
}

const char* FindMarkerStart(const char* position, const char* end)
{
    while (position < end && *position != '[' && !IsTextEnd(*position))
    {
        const char* next = position;
        if (*position == '"' || *position == '\'')
            next = SkipQuoted(position, end);
        else if (IsCommentStart(position, end))
        {
            // One that stays open may be a path, "C:/*.*", and must not hide the sections behind it.
            const char* behind = SkipComment(position, end);
            if (position[1] == '/' || std::string_view(position + 2, behind).ends_with("*/"))
                next = behind;
        }
        // An unclosed quote or comment leaves next unmoved, and then a single character is passed
        // so that the loop goes on.
        position = next > position ? next : position + 1;
    }
    return position;
}

void InitScriptTexts()
{
    InitList(&texts, "Script texts", nullptr, 0);
}

T_SCRIPT_TEXT* UseScriptText(const char* path, uint32_t cryptMode)
{
    const std::string hostPath = ToHostPath(path);
    {
        const std::lock_guard lock(textsLock);
        if (T_SCRIPT_TEXT* text = FindSharedText(hostPath, cryptMode))
        {
            // Counted under the lock, so that a release on another task cannot free the text
            // between finding and using it.
            ++text->useCount;
            return text;
        }
    }

    // Not under the lock: a damaged file brings up a message box.
    uint8_t* bytes = LoadFile(path, cryptMode);
    if (!bytes)
        return nullptr;
    // The size is asked without naming a file, so no other load may come between.
    T_SCRIPT_TEXT*        text = AdoptText(bytes, GetLoadFileSize());
    const std::lock_guard lock(textsLock);
    // Two tasks can load the same file at once, as the lock was open meanwhile. Both texts then
    // stand in the list, and later calls share the one found first.
    ShareText(text, hostPath, cryptMode);
    return text;
}

T_SCRIPT_TEXT* NewScriptText(const void* bytes, uint32_t size)
{
    // Widened before adding, because 0xffffffff + 1 would wrap to 0 in 32 bits. The extra zero
    // byte is not part of the size.
    auto* copy = static_cast<uint8_t*>(AllocMem(size_t{size} + 1));
    if (!copy)
        return nullptr;
    memcpy(copy, bytes, size);
    copy[size] = 0;
    return AdoptText(copy, size);
}

void ReleaseScriptText(T_SCRIPT_TEXT* text)
{
    const std::lock_guard lock(textsLock);
    // Count and removal share one lock; otherwise UseScriptText could pick up a text whose last
    // use has just ended.
    if (--text->useCount > 0)
        return;
    StopSharing(text);
    FreeMem(const_cast<char*>(text->bytes));
    FreeMem(text);
}

void ReplaceSharedText(T_SCRIPT_TEXT* text, const char* path, uint32_t cryptMode)
{
    const std::string     hostPath = ToHostPath(path);
    const std::lock_guard lock(textsLock);
    // A loop, since a file may stand in the list more than once. The old texts lose just their
    // name; scripts that use them keep their bytes until release.
    while (T_SCRIPT_TEXT* old = FindSharedText(hostPath, cryptMode))
        StopSharing(old);
    ShareText(text, hostPath, cryptMode);
}
