// The main window: its settings, menu, tree and selector.
#include "plugins/aubrel/aubrel.h"

#include <algorithm>
#include <utility>

#include "exec/file/file.h"
#include "intuition/intuition.h"
#include "tools/controls/controls.h"

namespace
{
// Drives the main window, where a choice reaches the pane from the tree, an opened file, the file
// selector or the stored settings. Select shows a choice and also refills and marks the tree,
// while OnTree and OnSelector can change the pane alone. The pane's current choice is what the
// menu, saving and the settings read back. Tree entries hold bare addresses without a use, so
// ChoiceOf looks them up again before anything touches the sound. Samples opened and banks made
// here stay in m_own until the tool closes.
enum T_ITEM : uint32_t
{
    ITEM_TREE = 1,
    ITEM_SETTINGS = 768, ITEM_REVERB, ITEM_EXIT = 848,
    ITEM_OPEN_SAMPLE = 1024, ITEM_SAVE_SAMPLE,
    ITEM_NEW_BANK = 1280, ITEM_OPEN_BANK, ITEM_SAVE_BANK, ITEM_SAVE_BANK_AS, ITEM_ADD_SAMPLE, ITEM_REPLACE_SAMPLE,
};

// Banks have no files, and there are no main settings.
const T_MENU_ROW MENUS[] = {
    {0, "Main", 0xE000, 'M'},
    {1, "Main settings", ITEM_SETTINGS, 'M', MENU_DISABLED}, {1, "Reverb settings", ITEM_REVERB, 'R'}, {1}, {1, "Exit", ITEM_EXIT, 'x'},
    {0, "Sample", 0xE001, 'S'},
    {1, "Open", ITEM_OPEN_SAMPLE, 'O'}, {1, "Save as", ITEM_SAVE_SAMPLE, 'a'},
    {0, "Bank", 0xE002, 'B'},
    {1, "New", ITEM_NEW_BANK, 'N'}, {1, "Open", ITEM_OPEN_BANK, 'O', MENU_DISABLED}, {1, "Save", ITEM_SAVE_BANK, 'S', MENU_DISABLED},
    {1, "Save as", ITEM_SAVE_BANK_AS, 'a', MENU_DISABLED}, {1, "Add sample", ITEM_ADD_SAMPLE, 'd'},
    {1, "Replace sample", ITEM_REPLACE_SAMPLE, 'R', MENU_DISABLED},
};

constexpr char NO_SAMPLE[] = "%s could not be opened as a sample, which is a WAV file with 8 or 16 bits. The log says why.";

// The record adds up as 4 + 4 + 3 * 128 + 3 * 4 + 2 * 2 + 6 * 4 = 432 bytes, which is just what
// WriteSettings writes. A field added there changes this sum and the offsets that ReadSettings
// relies on.
constexpr uint32_t TEXT_SIZE = 128, RECORD_SIZE = 432;      // of the stored record, bytes

// Reading and writing both walk this list, so its order is the order in the stored record.
// Swapping two entries would give old records a different meaning.
constexpr int32_t T_REVERB_PARAMS::*REVERB_FIELDS[] = {&T_REVERB_PARAMS::delay, &T_REVERB_PARAMS::feedback, &T_REVERB_PARAMS::time,
                                                       &T_REVERB_PARAMS::roomSize, &T_REVERB_PARAMS::reverbFilter,
                                                       &T_REVERB_PARAMS::outputFilter};

// An entry has its kind as context, and its sound or the number of its voice as object.
T_TREE_ENTRY* AddBranch(t_List* list, T_TEXTURE_BANK* icons, const char* name, uint32_t kind, const void* object)
{
    T_TREE_ENTRY* entry = NewBranch(list, icons, name, 0);
    // KIND_NONE is 0, so a heading gets a null context, and OnTree uses that to ignore it.
    entry->context      = reinterpret_cast<void*>(uintptr_t{kind});
    entry->object       = const_cast<void*>(object);
    return entry;
}

// Compares addresses only and does not follow the object, which may be a sound that has gone. What
// comes back is the list's own pointer, or null if nothing matches.
template <class T>
cSound* FindListed(const std::vector<T*>& sounds, const void* object)
{
    // The parameter type turns each T* into a cSound* before the comparison. FillTree stores the
    // address of the same base, so both sides match even if the base does not lie at the start of
    // the object.
    const auto found = std::ranges::find_if(sounds, [object](const cSound* sound) { return sound == object; });
    return found == sounds.end() ? nullptr : *found;
}

// The sound may have been freed since the tree was filled.
T_CHOICE ChoiceOf(const T_TREE_ENTRY* entry)
{
    // Held across the search and the raised use count, so that the sound can't leave the list
    // between the two.
    const cSoundLock lock;
    const uint32_t   kind = uint32_t(reinterpret_cast<uintptr_t>(entry->context));
    switch (kind)
    {
    case KIND_SAMPLE: return {kind, AddUse(FindListed(ListSamples(), entry->object))};
    case KIND_BANK:   return {kind, AddUse(FindListed(ListSampleBanks(), entry->object))};
    case KIND_STREAM: return {kind, AddUse(FindListed(ListStreams(), entry->object))};
    // For a voice the object is its number and no address: voice 5 gives a choice with a null
    // sound and voice = 5.
    default:          return {kind, nullptr, uint32_t(reinterpret_cast<uintptr_t>(entry->object))};
    }
}
}

// Wraps a use that the caller already has, without raising the count; the last copy of the pointer
// gives it back through RemoveResource instead of delete. Wrapping the same use twice would give
// it back twice.
T_SOUND_USE TakeUse(cSound* sound)
{
    return sound ? T_SOUND_USE(sound, [](cSound* used) { RemoveResource(used); }) : nullptr;
}

// For a sound that someone else holds: the count goes up first, and the pointer returned takes
// that new use. ChoiceOf, ReadSettings and the pane's Show call it under a cSoundLock, so the
// sound can't go before it is counted.
T_SOUND_USE AddUse(cSound* sound)
{
    if (sound)
        ++sound->useCount;
    return TakeUse(sound);
}

// --- Opening and closing

extern "C" t_Window* Dll_OpenAubrelWindow(T_CREATE_APPLICATION* create)
{
    cAubrel* running = ActivateRunning<cAubrel>();
    if (!running)
        return (new cAubrel)->Open(create);
    // A second start hands its file to the running tool and returns no window. Without a file,
    // OpenFile returns at once.
    running->OpenFile(FileToOpen(create));
    return nullptr;
}

// The order matters: the menu needs the window, Select needs the gadgets from AddControls, and the
// default folder must be set before ReadSettings, which replaces it only with a folder that isn't
// empty.
t_Window* cAubrel::Open(const T_CREATE_APPLICATION* create)
{
    if (!OpenTool(create, "Aubrel",
                  IDCMP_WINDOW_RESIZE | IDCMP_MENU_OPEN | IDCMP_REQUESTER_CANCEL | IDCMP_REQUESTER_PREVIEW | IDCMP_REQUESTER_TERMINATE))
        return nullptr;
    BuildMenus(Window(), MENUS);
    AddControls();
    m_sampleFolder = MakePathFromResources("Samples")->text;
    Select({});

    const std::string file   = FileToOpen(create);
    const cByteReader stored = OpenSetup(create->instanceName ? create->instanceName : create->application);
    // A file to open makes the stored settings be left alone, unless a session is being restored.
    // OpenFile then runs after them, so that its sample replaces the stored choice.
    if (file.empty() || (create->sessionFlags & SESSION_START_RESTORED))
        ReadSettings(stored);
    OpenFile(file);
    RestoreWindows();
    return Window();
}

void cAubrel::AddControls()
{
    GrowWithFont();
    m_pane.Open(this);
    const T_RPOS least = Grown({0, 0, 640, 400});
    GrowToAtLeast(*this, least.w, least.h);
    m_tree = Add(GADGET_TYPE_TREE, "My Tree", ITEM_TREE, {1, 6, 170, 177});
}

void cAubrel::OnFontsChanged()
{
    RemoveControls(*this);
    AddControls();
    // The gadgets are new and empty here, and the pane's Open has dropped m_shown, so Select has
    // to fill both tree and pane again. It gets a copy because Show assigns the pane's own choice.
    Select(T_CHOICE(m_pane.Choice()));
    cTool::OnFontsChanged();
}

// Reads the fields in the order of WriteSettings. A record that is too short changes nothing.
// Three fields are skipped: the leading zeros, the second copy of the folder and the stored mask,
// for which REVERB_ALL is used.
void cAubrel::ReadSettings(cByteReader record)
{
    if (record.Size() < RECORD_SIZE)
        return;
    record.Skip(4);
    const uint32_t    kind = record.Read<uint32_t>();
    const std::string name = ReadTextField(record, TEXT_SIZE);
    if (const std::string folder = ReadTextField(record, TEXT_SIZE); !folder.empty())
        m_sampleFolder = folder;
    record.Skip(TEXT_SIZE);
    m_filterIndex = record.Read<uint32_t>();

    record.Skip(4);
    // Braces evaluate their initializers from left to right, so mode, first volume and second
    // volume leave the record in that order.
    T_REVERB_PARAMS params = {.mask = REVERB_ALL, .mode = record.Read<uint32_t>(),
                              .volume = {record.Read<int16_t>(), record.Read<int16_t>()}};
    for (const auto field : REVERB_FIELDS)
        params.*field = record.Read<int32_t>();
    // Mode 0, or one beyond the known names, leaves the reverb as it is.
    if (params.mode != 0 && params.mode < reverb_names.size())
        reverb.SpuSetReverbModeParam(params);

    // Only a sample is chosen again, by name, and the first match wins. Select takes the lock once
    // more in Show and FillTree, so cSoundLock must be able to nest.
    const cSoundLock lock;
    for (cSoundSample* sample : ListSamples())
        if (kind == KIND_SAMPLE && name == sample->name)
            return Select({KIND_SAMPLE, AddUse(sample)});
}

void cAubrel::WriteSettings(cRecordWriter& record)
{
    const T_CHOICE&        choice = m_pane.Choice();
    const T_REVERB_PARAMS& params = reverb.SpuGetReverbModeParam();
    record.Zeros(4);
    record.Write(choice.kind);
    // A voice is stored as text, number 5 as "5"; a choice without a sound gives an empty field.
    record.Field(choice.kind == KIND_VOICE ? std::to_string(choice.voice) : choice.sound ? choice.sound->name : "", TEXT_SIZE);
    record.Field(m_sampleFolder, TEXT_SIZE);
    record.Field(m_sampleFolder, TEXT_SIZE);
    for (const uint32_t value : {m_filterIndex, params.mask, params.mode})
        record.Write(value);
    for (const int16_t volume : params.volume)
        record.Write(volume);
    for (const auto field : REVERB_FIELDS)
        record.Write(params.*field);
}

void cAubrel::OpenSubWindow(uint16_t number)
{
    if (number == REVERB_WINDOW)
        OpenReverbWindow(this);
}

void cAubrel::OnClosed()
{
    // The pane, the remembered choice and m_own can all hold uses of the same sound, which is
    // given back only when the last of them lets go. All three are therefore emptied before the
    // reverb is released.
    m_pane.Show({});
    m_beforeSelector = {};
    m_own.clear();
    reverb.Release();
    cTool::OnClosed();
}

// --- The tree

void cAubrel::FillTree()
{
    const cSoundLock lock;
    T_TEXTURE_BANK*  icons  = Window()->iconBank;
    t_List*          root   = &TreeOf(m_tree)->root;
    const auto       branch = [=](const char* name) { return &AddBranch(root, icons, name, KIND_NONE, nullptr)->children; };
    EmptyList(root, 0);

    t_List* list = branch("Voices");
    // Voice 0 is stored as a null object, which is why Select tests choice.sound before it
    // compares: an empty choice would otherwise match that entry.
    for (uintptr_t voice = 0; voice < SPU_VOICES; ++voice)
        AddBranch(list, icons, std::to_string(voice).c_str(), KIND_VOICE, reinterpret_cast<void*>(voice));
    list = branch("Samples");
    for (const cSound* sample : ListSamples())
        AddBranch(list, icons, sample->name, KIND_SAMPLE, sample);
    list = branch("Sample Banks");
    for (const cSoundBank* bank : ListSampleBanks())
    {
        t_List* members = &AddBranch(list, icons, bank->name, KIND_BANK, static_cast<const cSound*>(bank))->children;
        for (uint32_t i = 0; i < bank->CountMembers(); ++i)
            AddBranch(members, nullptr, bank->GetMember(i)->name, KIND_SAMPLE, bank->GetMember(i));
    }
    list = branch("Streams");
    for (const cSound* stream : ListStreams())
        AddBranch(list, icons, stream->name, KIND_STREAM, stream);
    branch("Stream Banks");
    TreeOf(m_tree)->flags |= TREE_RECOUNT;
}

void cAubrel::Select(const T_CHOICE& choice)
{
    m_pane.Show(choice);
    FillTree();
    t_Tree* tree = TreeOf(m_tree);
    for (T_TREE_ENTRY* branch : tree->root)
        for (T_TREE_ENTRY* entry : branch->children)
            if (choice.sound && entry->object == choice.sound.get())
            {
                uint32_t found = 0;
                branch->flags |= TREE_OPEN;
                entry->flags |= TREE_SELECTED | TREE_OPEN;
                tree->current = int32_t(GetBranchOffset(FirstOf(tree->root), entry, &found));
                tree->top     = std::max(tree->current - tree->visibleLines / 2, 0);
            }
}

void cAubrel::OnTree(uint32_t action)
{
    const t_Tree*       tree  = TreeOf(m_tree);
    T_BRANCHINFO        way   = {};
    const T_TREE_ENTRY* entry = tree->current >= 0 ? GetBranchEntry(FirstOf(tree->root), uint32_t(tree->current), &way)
                                                   : nullptr;
    if (!entry || !entry->context)
        return;
    const T_CHOICE choice = ChoiceOf(entry);
    // Show and not Select, which would empty the tree under the user's click. The local choice
    // keeps its use until the key calls below are done.
    m_pane.Show(choice);
    if (action != ACT_LMOUSE_DBL || choice.kind != KIND_SAMPLE || !choice.sound)
        return;
    if (ReadSample(choice.sound.get()).flags & SAMPLE_PLAY)
        KeyOffSample(choice.sound.get());
    else
        KeyOnSample(choice.sound.get(), false);
}

// --- Samples and banks

void cAubrel::OpenFile(const std::string& path)
{
    if (path.empty())
        return;
    const T_SOUND_USE sample = TakeUse(OpenSample(path));
    if (!sample)
        return Tell(Title(), FillIn(NO_SAMPLE, path), BOX_ICON_ERROR);
    // Keeps the sample alive once another one is chosen.
    m_own.push_back(sample);
    Select({KIND_SAMPLE, sample});
}

void cAubrel::SaveSample()
{
    constexpr char TITLE[] = "Save sample";

    if (m_pane.Choice().kind != KIND_SAMPLE || !m_pane.Choice().sound)
        return;
    const T_SOUND_USE sample = m_pane.Choice().sound;       // the game may free its own while a name is chosen
    const std::string name   = BareNameOf(sample->name) + ".wav";
    std::string       path   = AskForFile({.title = TITLE, .okText = "Save", .cancelText = "Cancel", .folder = m_sampleFolder.c_str(),
                                           .fileName = name.c_str(), .defaultPattern = "*.wav"});
    if (path.empty())
        return;
    // The extension is settled first, so that the question and the saving concern the same path.
    path                     = WithExtension(path, "wav");
    const std::string exists = FillIn("There is a file '%s' already. Replace it?", NameOf(path));
    if (FileExists(path.c_str()) && Ask(TITLE, exists, BOX_YES_NO | BOX_ICON_WARNING | BOX_DEFAULT_1) != ACT_REQUESTER_OK)
        return;
    const cSoundLock lock;
    if (!SaveResourceAs(sample.get(), path.c_str()))
        Tell(TITLE, FillIn("%s could not be written. Samples are saved as .wav, or as .raw without any header.", path), BOX_ICON_ERROR);
}

void cAubrel::NewBank(const std::string& name)
{
    m_own.push_back(TakeUse(NewSoundBank(name.c_str())));
    Select({KIND_BANK, m_own.back()});
}

void cAubrel::OpenSelector(uint32_t item, const char* title)
{
    // One selector at a time, and a sample can be added only while a bank is chosen. OnSelector
    // relies on this when it casts the remembered sound to cSoundBank.
    if (m_isSelecting || (item == ITEM_ADD_SAMPLE && (m_pane.Choice().kind != KIND_BANK || !m_pane.Choice().sound)))
        return;
    m_beforeSelector = m_pane.Choice();
    m_isSelecting    = NewSoundSelector({Window(), item, title, "Ok", m_sampleFolder.c_str(), m_filterIndex}) != nullptr;
}

// What is chosen in the selector can be tried out in the pane.
void cAubrel::OnSelector(uint32_t item, uint32_t message, const T_FILE_SELECTOR* selector)
{
    m_filterIndex = selector->filterIndex;
    // The pane alone holds the loaded sample, so the next Show lets it go. The selector stays open
    // and the remembered choice is kept.
    if (message == ACT_REQUESTER_PREVIEW)
        return m_pane.Show({KIND_SAMPLE, TakeUse(LoadSampleFromSelector(selector))});

    // Emptying the member here keeps the bank from being held after the selector has closed.
    const T_CHOICE before = std::exchange(m_beforeSelector, {});
    m_isSelecting         = false;
    m_pane.Show(before);
    if (message != ACT_REQUESTER_OK)
        return;
    m_sampleFolder = selector->folder;
    if (item == ITEM_OPEN_SAMPLE)
        return OpenFile(JoinPath(selector->folder, selector->fileName));

    cSoundSample* sample = LoadSampleFromSelector(selector);
    // On success the bank takes over the sample's use. Otherwise the TakeUse at the end wraps it
    // in a temporary, which gives it back at once; a null sample ends there too, with the other
    // message.
    if (AddSoundToBank(static_cast<cSoundBank*>(before.sound.get()), sample))
        return Select(before);
    Tell(Title(), sample ? "The bank is full." : FillIn(NO_SAMPLE, selector->fileName), BOX_ICON_ERROR);
    TakeUse(sample);
}

// --- Messages

uint32_t cAubrel::OnMessage(uint32_t item, uint32_t message, void* data)
{
    if (message == ACT_WINDOW_RESIZE)
        m_pane.LayOut();
    else if (message == ACT_MENU_OPEN)
    {
        const T_CHOICE& choice = m_pane.Choice();
        EnableMenuItem(Window(), ITEM_ADD_SAMPLE, choice.kind == KIND_BANK);
        EnableMenuItem(Window(), ITEM_SAVE_SAMPLE, choice.kind == KIND_SAMPLE && choice.sound);
    }
    else if (item == ITEM_OPEN_SAMPLE || item == ITEM_ADD_SAMPLE)
        OnSelector(item, message, static_cast<const T_FILE_SELECTOR*>(data));
    return 1;
}

// Codes unknown here go to the pane, whose own run from 24 to 36 and so miss these. ITEM_REVERB is
// 769 here but 27 in the pane's file.
uint32_t cAubrel::OnItem(uint32_t item, uint32_t action, void*)
{
    switch (item)
    {
    case ITEM_TREE:        OnTree(action); return 1;
    case ITEM_REVERB:      OpenReverbWindow(this); return 1;
    case ITEM_EXIT:        AskToClose(); return 1;
    case ITEM_OPEN_SAMPLE: OpenSelector(item, "Open sample"); return 1;
    case ITEM_ADD_SAMPLE:  OpenSelector(item, "Add sample"); return 1;
    case ITEM_SAVE_SAMPLE: SaveSample(); return 1;
    case ITEM_NEW_BANK:    OpenNewBankWindow(this); return 1;
    default:               return m_pane.OnItem(item);
    }
}
