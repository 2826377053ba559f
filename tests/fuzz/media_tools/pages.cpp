// Any bytes as a page file: its codes are mended, and what is written of it can be read again.
#include "../fuzz_context.h"
#include "plugins/loomby/page_file.h"

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartFuzzing();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    std::string reason;
    auto        page = PageReadText({reinterpret_cast<const char*>(data), size}, &reason);
    if (!page)
        return 0;
    T_PAGE_GADGETS gadgets;
    for (T_PAGE_GADGET& gadget : page->gadgets)
        gadgets.push_back(&gadget);
    PageRemapItemCodes(gadgets);
    PageNumberTabChain(gadgets);
    PageTabLinks(gadgets);
    const auto again = PageReadText(PageWriteText(*page, true), &reason);
    if (!again || again->gadgets.size() != gadgets.size())
        abort();
    return 0;
}
