#include "host/display/backend.h"

std::unique_ptr<cCardBackend> MakeGlBackend(std::string*, T_CARD_CAPS*, uint32_t*)
{
    return nullptr;
}
