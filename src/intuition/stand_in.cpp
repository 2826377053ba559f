// Stands in for what of the interface isn't there yet; the real functions take precedence.
#include "intuition/intuition.h"
#include "picasso/bank.h"
#include "picasso/raster.h"

#define UNTIL_BUILT __attribute__((weak))

UNTIL_BUILT T_SESSION_BASE _SessionBase;

// --- Pictures of the 2D layer
UNTIL_BUILT void       BlitRaster(T_RASTER*, T_RASTER*, const T_RPOS*, bool) {}
UNTIL_BUILT void       WriteRasterClip(const T_RASTER*, int32_t, int32_t, const T_RPOS*) {}
UNTIL_BUILT void       DrawImage(T_TEXTURE_BANK*, uint32_t, float, float) {}
UNTIL_BUILT T_TEXTURE* SetBankActiveTexture(T_TEXTURE_BANK* bank, uint32_t index)
{
    return static_cast<T_TEXTURE*>(GetTableEntry(&bank->textures, index));
}

// --- Gadgets
UNTIL_BUILT void             InitGadgetTypes() {}
UNTIL_BUILT t_Gaget_Handler* NewGadgetHandler(t_Window*) { return nullptr; }
UNTIL_BUILT t_Gaget_Handler* FindGadgetHandler(const t_Window*) { return nullptr; }
UNTIL_BUILT t_gadget*        NewGadget(t_Gaget_Handler*, const char*, const T_GADGETOBJECTINIT&) { return nullptr; }
UNTIL_BUILT t_gadget*        FindGadgetByItemCode(t_Window*, uint32_t) { return nullptr; }
UNTIL_BUILT t_gadget*        SetCurrentGadget(t_Window*, t_gadget* gadget) { return gadget; }
UNTIL_BUILT t_gadget*        SetCurrentGadgetI(t_Window*, uint32_t) { return nullptr; }
UNTIL_BUILT t_gadget*        GetKeyGadget(t_Window*) { return nullptr; }

// --- Applications, sessions and users
UNTIL_BUILT void           _InitApplicationSystem() {}
UNTIL_BUILT void           KillApplicationSystem() {}
UNTIL_BUILT T_APPLICATION* RegisterApplication(const char*, T_OPEN_APPLICATION, const char*) { return nullptr; }
UNTIL_BUILT t_Window*      RunApplication(const char*, T_CREATE_APPLICATION*) { return nullptr; }
UNTIL_BUILT void           _InitSessionSystem() {}
UNTIL_BUILT void           KillSessionSystem() {}
UNTIL_BUILT t_Window*      OpenLoginWindow(const char*) { return nullptr; }
UNTIL_BUILT void           OpenDesktop(const char*) {}
UNTIL_BUILT void           SetCurrentUser(const char*) {}
