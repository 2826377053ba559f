// Choosing a truck and its skin, with the truck turning beside the panel.
#include <algorithm>
#include <cmath>
#include <memory>

#include "exec/file/file.h"
#include "game/frontend/pages.h"
#include "game/menu/display_gadget.h"
#include "game/menu/title_vehicle.h"
#include "game/skin/skin_set.h"
#include "game/skin/skin_tool_link.h"
#include "intuition/gadget/gadget_type.h"
#include "picasso/texture/texture.h"

constexpr uint32_t ITEM_SHOWROOM = 1;

// --- The showroom

static T_RPOS ShowroomPlace(const t_Window* window)
{
    // Everything to the right of the panel, over the full height of the window. A panel 600 wide
    // in a window of 1920 by 1080 leaves a place 1320 wide that starts at x 600.
    const T_RPOS panel = GetGadgetRect(RECT_PANEL);
    return AreaAt(panel.w, 0, window->user.w - panel.w, window->user.h);
}

static t_gadget* ShowroomOf(t_Window* window)
{
    return FindGadgetByItemCode(window, ITEM_SHOWROOM);
}

// With the local player's truck. Null when the category has no truck to show.
static t_gadget* OpenShowroom(cMenuPage& page, t_GadgetDisplay overlay)
{
    constexpr float    DISTANCE = 2.75f;        // radii of the truck
    constexpr uint16_t FLAGS    = DISPLAY_TITLE_VEHICLES | DISPLAY_ORBIT | DISPLAY_THROW | DISPLAY_FADE_MENU;

    ApplyTitleVehicleChoice();
    t_List*   trucks   = &_GameBase.menu.titleVehicles;
    // Only a new page makes the gadget. When the page is built again, its window still has one,
    // which is found by its item code, so a second is never laid over the first.
    t_gadget* showroom = page.IsNew() ? Game_New3DDisplayGadget(page.Window(), ShowroomPlace(page.Window()), trucks,
                                                                DISTANCE, 0, FLAGS, ITEM_SHOWROOM)
                                      : ShowroomOf(page.Window());
    if (!showroom || IsListEmpty(trucks))
        return nullptr;

    // A truck that isn't in this list gives null, and the first one is shown instead.
    const t_Node* own     = FindNode(trucks->head, TextOf(Game_LocalPlayer()->categoryConfig->car));
    T_3D_DISPLAY* display = DisplayOf(showroom);
    display->index        = own ? static_cast<uint32_t>(GetNodePosition(trucks, own)) : 0;
    display->autoTilt     = true;
    display->after        = overlay;
    Game_SelectTitleVehicle(showroom);
    // The callback takes the place from the window as it is at that moment, so the showroom
    // follows a change of size. Base and rect are set together to keep them equal.
    page.Behind([&page, showroom]
    {
        showroom->base = showroom->rect = ShowroomPlace(page.Window());
        Game_FillRect(GetGadgetRect(RECT_PANEL), STAGE_COLOUR);
    });
    return showroom;
}

// From the display's own alpha, so that the texts over the truck fade together with it: 255 gives
// 1, 51 gives 0.2.
static float OverlayOpacity(const t_gadget* showroom)
{
    return DisplayOf(showroom)->menuAlpha / 255.0f;
}

static void DrawTruckName(const t_gadget* showroom)
{
    const T_TITLE_VEHICLE* title   = Game_ShownTitleVehicle(showroom);
    const float            opacity = OverlayOpacity(showroom);
    const std::string      maker   = std::string(TextOf(title->maker)) + " " + TextOf(title->reference);
    T_RPOS                 area    = GetGadgetRect(RECT_SIDE);
    // The two lines share two row heights as 4/3 and 2/3: with rows of 30 the name gets 40 and the
    // maker 20.
    Game_DrawText(TakeTop(&area, Game_RowHeight() * 4 / 3), TextOf(title->shownName),
                  {Game_Font(FONT_FIGURE), WithAlpha(Game_Colour(INK_TEXT), opacity)});
    Game_DrawText(TakeTop(&area, Game_RowHeight() * 2 / 3), maker.c_str(),
                  {Game_Font(FONT_BODY), WithAlpha(Game_Colour(INK_MUTED), opacity)});
}

// The lower end of the room beside the panel.
static T_RPOS Foot(int32_t height)
{
    // Measured up from the lower edge: in a place at y 800 that is 200 high, a foot of 150 starts
    // at y 850. A height of 0 still gives the right x and width.
    const T_RPOS notice = GetGadgetRect(RECT_NOTICE);
    return AreaAt(notice.x, notice.y + notice.h - height, notice.w, height);
}

// --- The truck

static std::string SpeedText(const char* kilometresAnHour)
{
    constexpr float MILE  = 1.609344f;      // kilometres
    const bool      miles = Game_LocalPlayer()->miles;
    // Rounded to a whole number after the conversion: "160" stays 160 km/h, or becomes 99 mph from
    // 99.42.
    return std::to_string(std::lround(ParseFloat(kilometresAnHour) / (miles ? MILE : 1))) + " " + Game_Text(miles ? TEXT_MPH : TEXT_KMH);
}

static void DrawTruckFigures(t_Window*, t_gadget* showroom)
{
    DrawTruckName(showroom);
    // The figures have no labels here, their order tells them apart: power first, top speed
    // second. With fewer than two only the name is drawn.
    const std::vector<const t_Node*> values = NodesIn(Game_ShownTitleVehicle(showroom)->figures);
    if (values.size() < 2)
        return;
    const T_FIGURE figures[] = {{TEXT_POWER, Game_FormatText(TEXT_HORSEPOWER, values[0]->name)},
                                {TEXT_TOP_SPEED, SpeedText(values[1]->name)}};
    DrawFigures(Foot(Game_Scaled(FIGURE_HEIGHT)), figures, OverlayOpacity(showroom));
}

static void CreateTruckPage(cMenuPage& page)
{
    T_PLAYER*   player = Game_LocalPlayer();
    const char* car    = TextOf(player->categoryConfig->car);
    // Without a showroom the page gets no rows at all, as they would have no truck to speak of.
    if (!OpenShowroom(page, DrawTruckFigures))
        return;
    page.Subtitle(Game_GetCategoryName(_GameBase.system.script.category));
    // Availability only changes the hint here; the chosen name goes to GiveTruck in either case.
    AddNodeChoice(page, PAGE_TRUCK, NodesIn(_GameBase.menu.titleVehicles), car,
                  [player](const char* name) { GiveTruck(player, name); })
        .Hint(Game_IsItemAvailable(player, car) ? TEXT_TRUCK_HINT : TEXT_LOCKED);
    page.Link(TEXT_SKIN, PAGE_SKINS).Detail(TextOf(player->objConfig->skin));
    // An optional hook: while it is null, the page has just its own two rows.
    if (SkinToolLink.addRows)
        SkinToolLink.addRows(page, car, TextOf(player->objConfig->skin));
}

const T_MENU_PAGE TruckPage = {.title = PAGE_TRUCK, .id = PAGE_TRUCK, .create = CreateTruckPage, .message = SaveWhenLeft};

// --- Its skins

namespace
{
struct T_THUMBNAIL
{
    std::string                skin;
    std::shared_ptr<T_TEXTURE> image;       // null for a skin that has none
};

// Kept by the page between two builds, so that neither the loaded images nor the previewed skin is
// lost when the rows are made anew.
struct T_SKINS_STATE
{
    std::vector<T_THUMBNAIL> thumbnails;
    // Follows the focus. The player's own skin changes only when a row is chosen.
    std::string              previewed;
};
}

constexpr int32_t THUMBNAILS_IN_SIGHT = 5;
constexpr float   THUMBNAIL_GAP       = 10;

// Of the first one.
static T_RPOS ThumbnailPlace()
{
    // Five cards have four gaps between them: with a room of 1040 and a scaled gap of 10, each is
    // 200 wide and, at 4 to 3, 150 high.
    const int32_t width = (Foot(0).w - (THUMBNAILS_IN_SIGHT - 1) * Game_Scaled(THUMBNAIL_GAP)) / THUMBNAILS_IN_SIGHT;
    T_RPOS        strip = Foot(width * 3 / 4);
    return TakeLeft(&strip, width);
}

// Adds an entry for each skin in the set's order, with or without an image, so that DrawThumbnails
// finds every skin by its name.
static void LoadThumbnails(cMenuPage& page, t_gadget* showroom, const T_VEHICLE_SKINS* set)
{
    T_TITLE_VEHICLE* title = Game_ShownTitleVehicle(showroom);
    // Must stay ahead of the loop, which looks for the image files on the disk.
    Game_MakeTitleImages(title, showroom);
    for (const t_Node* skin : set->entries)
    {
        const std::string path  = Game_TitleImagePath(TextOf(title->model), skin->name);
        T_TEXTURE*        image = FileExists(path.c_str()) ? LoadInterfaceImageFile(path.c_str(), ThumbnailPlace()) : nullptr;
        // The shared pointer calls its deleter even when it was made from null, hence the test of
        // held before the resource is removed.
        page.State<T_SKINS_STATE>().thumbnails.push_back({skin->name, {image, [](T_TEXTURE* held) { held && RemoveResource(held); }}});
    }
}

// A few at a time, round the one that is looked at.
static void DrawThumbnails(t_Window* window, t_gadget* showroom)
{
    constexpr float FRAME = 4;

    DrawTruckName(showroom);
    const T_SKINS_STATE& state = cMenuPage::Of(window)->State<T_SKINS_STATE>();
    const int32_t        count = static_cast<int32_t>(state.thumbnails.size());
    // While nothing is loaded this is 0, and the loop below draws nothing.
    const int32_t        shown = static_cast<int32_t>(std::ranges::find(state.thumbnails, state.previewed, &T_THUMBNAIL::skin) -
                                                      state.thumbnails.begin());
    // Keeps the shown one in the middle, except near the ends. Of 12 skins, number 7 gives 5 to 9,
    // number 0 gives 0 to 4 and number 11 gives 7 to 11. The inner max keeps the upper bound from
    // falling below 0 when there are fewer than five, as clamp needs.
    const int32_t        first = std::clamp(shown - THUMBNAILS_IN_SIGHT / 2, 0, std::max(count - THUMBNAILS_IN_SIGHT, 0));
    T_RPOS               strip = Foot(ThumbnailPlace().h);
    for (int32_t i = first; i < std::min(first + THUMBNAILS_IN_SIGHT, count); ++i)
    {
        const T_RPOS card = TakeLeft(&strip, ThumbnailPlace().w, THUMBNAIL_GAP);
        // The whole card is filled first; what the inset image leaves uncovered is its frame.
        Game_FillRect(card, Game_Colour(i == shown ? INK_ACCENT : INK_LINE));
        Game_DrawImageCovering(state.thumbnails[static_cast<size_t>(i)].image.get(), Inset(card, Game_Scaled(FRAME), Game_Scaled(FRAME)));
    }
}

static void CreateSkinsPage(cMenuPage& page)
{
    T_PLAYER*              player   = Game_LocalPlayer();
    t_gadget*              showroom = OpenShowroom(page, DrawThumbnails);
    T_TITLE_VEHICLE*       title    = showroom ? Game_ShownTitleVehicle(showroom) : nullptr;
    const T_VEHICLE_SKINS* set      = title ? FindVehicleSkinSet(title->name) : nullptr;
    if (!set)
        return;

    T_SKINS_STATE& state = page.State<T_SKINS_STATE>();
    // Only at first: a later build must keep the skin that the focus has reached.
    if (page.IsNew())
        state.previewed = TextOf(player->objConfig->skin);
    Game_ApplySkinToTitleModel(title, state.previewed.c_str());
    page.Subtitle(TextOf(title->shownName));
    for (const T_SKIN_ENTRY* skin : set->entries)
    {
        // A copy, because the callbacks below outlive this turn of the loop. The state they hold
        // by reference, as it belongs to the page.
        const std::string name   = skin->name;
        const bool        isFree = Game_IsSkinAvailable(player, skin);
        const auto        choose = [&page, player, name, isFree]
        {
            // A locked skin keeps its row and can be previewed by the focus; only choosing it is
            // refused.
            if (!isFree)
                return page.Refuse(TEXT_LOCKED);
            Game_SetPlayerSkinByName(player, name.c_str());
            PopMenu();
        };
        page.Button(name, choose).Prefer(name == state.previewed).Hint(isFree ? cLabel() : cLabel(TEXT_LOCKED))
            .OnFocus([&state, name] { state.previewed = name; });
    }
    // Loading waits for the first frame instead of holding up the building of the page. Once there
    // are thumbnails, later frames and later builds skip it.
    page.EachFrame([&page, &state, showroom, set]
    {
        if (state.thumbnails.empty())
            LoadThumbnails(page, showroom, set);
    });
}

const T_MENU_PAGE SkinsPage = {.title = PAGE_SKINS, .id = PAGE_SKINS, .create = CreateSkinsPage};
