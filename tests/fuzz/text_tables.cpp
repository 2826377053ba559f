/*
 * Reads the input as an XML table, row by row into one cell list, until no row comes. The language
 * is added once, before the first input.
 */
#include "exec/exec_base.h"
#include "fuzz_context.h"

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartFuzzing();
    AddLanguage("English", "English", 0, 0, 0x409, 0);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    t_Script* script = OpenScript("fuzz.xml", 0, data, uint32_t(size));
    FindScriptLanguageMarker(script);
    t_List cells;
    InitSimpleList(&cells);
    while (ReadXmlRow(script, &cells))
        ;
    EmptyList(&cells, sizeof(T_XML_CELL));
    RemoveResource(script);
    return 0;
}
