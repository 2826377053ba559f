/*
 * Prints an engine error as text: PrintErrorReport picks the wording by the module that raised it,
 * then PrintErrorPlace adds the window and the handler. The wording comes from the session's error
 * catalog through ErrorText.
 */
#include "intuition/session/error_report.h"

#include "exec/exec.h"
#include "exec/memory/memory_debug.h"
#include "intuition/session/session_internal.h"
#include "picasso/text/text.h"

// Texts of the catalog "Error". Those of damaged blocks have the error's code as number.
enum T_REPORT_TEXT : uint32_t
{
    // These numbers index the catalog, so they must change together with it.
    TEXT_LIST       = 0,
    TEXT_SIZES      = 6,
    TEXT_SIZE       = 7,
    TEXT_OTHER      = 22,
    TEXT_WINDOW     = 18,
    TEXT_HANDLER    = 19,
};

const char* ErrorText(uint32_t number)
{
    return SessionText(&_SessionBase.errorTexts, number);
}

static void PrintSizes(const void* block)
{
    char found[64];
    char recorded[64];
    // The size found is read from the first four bytes at the block's address, and printed beside
    // the recorded one.
    MemUnitExact(*static_cast<const uint32_t*>(block), found);
    MemUnitExact(GetRecordedSize(block), recorded);
    // The second argument lists the placeholders for the values that follow; keep both in step.
    Print(CheckedFormat(ErrorText(TEXT_SIZES), "%p: %s, %s"), block, found, recorded);
    Print("\n");
    Print(CheckedFormat(ErrorText(TEXT_SIZE), "%s"), found);
}

void PrintMemoryError(const T_ENGINE_ERROR& error)
{
    // Codes outside these cases print just the line break.
    if (error.code == MEM_ERROR_SIZE)
        PrintSizes(error.data);
    else if (error.code >= MEM_ERROR_GUARD_BEFORE && error.code <= MEM_ERROR_RECORDED_TWICE)
        Print(CheckedFormat(ErrorText(error.code), "%p"), error.data);
    Print("\n");
}

static void PrintListError(const T_ENGINE_ERROR& error)
{
    const t_List* list = GetErrorList();
    const t_Node* node = static_cast<const t_Node*>(error.data);
    // The position can be told only with both list and node; otherwise nothing is printed.
    if (list && node)
        Print(CheckedFormat(ErrorText(TEXT_LIST), "%s: %p, %d"), list->name ? list->name : "", static_cast<const void*>(node),
              int(GetNodePosition(list, node)));
}

void PrintErrorReport(const T_ENGINE_ERROR& error)
{
    if (error.module == ERROR_MEMORY)
        PrintMemoryError(error);
    else if (error.module == ERROR_LIST)
        PrintListError(error);
    else
        Print(CheckedFormat(ErrorText(TEXT_OTHER), "%u"), error.code);
    Print("\n\n\n");
    PrintErrorPlace(error);
}

void PrintErrorPlace(const T_ENGINE_ERROR& error)
{
    // An empty window name leaves out its line, while the handler's is printed regardless.
    if (error.window[0])
    {
        Print(CheckedFormat(ErrorText(TEXT_WINDOW), "%s"), error.window);
        Print("\n");
    }
    Print(CheckedFormat(ErrorText(TEXT_HANDLER), "%s"), error.handler);
    Print("\n");
}
