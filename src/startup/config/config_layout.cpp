/*
 * Describes the launcher's two dialogs as constant tables and hands out the one that is asked for.
 * A row joins a control number to a kind and a label. cConfigForm works with the same numbers, so
 * a combo box added here also needs a place behind its GetList, and a check box a row in its
 * flags. The tables hold vectors that are filled during static initialisation, so GetConfigLayout
 * mustn't be called from another file's static initialiser.
 */
#include "startup/config/config_layout.h"

namespace
{
using enum ControlKind;

// Both dialogs use these four, so they carry all five languages even though the developer's needs
// only the first.
constexpr T_CONFIG_LABEL TITLE   = {"Configuration", "Configuration", "Konfiguration", "Настройки", "Konfiguracja"};
constexpr T_CONFIG_LABEL DISPLAY = {"Display", "Affichage", "Anzeige", "Экран", "Obraz"};
constexpr T_CONFIG_LABEL SOUND   = {"Sound", "Son", "Ton", "Звук", "Dźwięk"};
constexpr T_CONFIG_LABEL DEVICE  = {"Device", "Périphérique", "Gerät", "Устройство", "Urządzenie"};

constexpr T_CONFIG_ROW LAUNCH       = {CONFIG_LAUNCH, Button, {"Launch", "Lancer", "Starten", "Запустить", "Uruchom"}};
constexpr T_CONFIG_ROW SOUND_DEVICE = {CONFIG_SOUND_DEVICE, EditableCombo, DEVICE};

// The caller's rows stay on top and the common ones follow, which lets each dialog begin the group
// with its own rows for adapter and device.
std::vector<T_CONFIG_ROW> DisplayRows(std::vector<T_CONFIG_ROW> rows)
{
    rows.insert(rows.end(), {
        {CONFIG_RESOLUTION,    Combo,    {"Resolution", "Résolution", "Auflösung", "Разрешение", "Rozdzielczość"}},
        {CONFIG_SHADER_MODEL,  Combo,    {"Shader Model", "Modèle de shader", "Shader-Modell", "Модель шейдеров", "Model cieniowania"}},
        {CONFIG_ANTI_ALIASING, Combo,    {"Anti-Aliasing", "Anticrénelage", "Kantenglättung", "Сглаживание", "Wygładzanie"}},
        {CONFIG_16_BITS,       Radio,    {"16 Bits", "16 bits", "16 Bit", "16 бит", "16 bitów"}},
        {CONFIG_32_BITS,       Radio,    {"32 Bits", "32 bits", "32 Bit", "32 бита", "32 bity"}},
        {CONFIG_FULL_SCREEN,   CheckBox, {"Full Screen", "Plein écran", "Vollbild", "Полный экран", "Pełny ekran"}},
        {CONFIG_SYNC,          CheckBox, {"Vertical Sync.", "Synchro. verticale", "Vertikale Synchronisation",
                                          "Вертикальная синхронизация", "Synchronizacja pionowa"}},
    });
    return rows;
}

// CONFIG_ADAPTER goes by the label Device here, and CONFIG_DEVICE has no row; its setting still
// counts, and cConfigForm keeps it in range. LAUNCH stands first among the buttons, which gives it
// the Enter key.
const T_CONFIG_LAYOUT PLAYER = {
    TITLE,
    {
        {0, DISPLAY, DisplayRows({{CONFIG_ADAPTER, Combo, DEVICE}})},
        {0, SOUND, {SOUND_DEVICE}},
        {0, {"Game", "Jeu", "Spiel", "Игра", "Gra"}, {
            {CONFIG_LANGUAGE,       Combo,    {"Language", "Langue", "Sprache", "Язык", "Język"}},
            {CONFIG_CHECK_AT_START, CheckBox, {"Automaticaly check for updates", "Rechercher les mises à jour automatiquement",
                                               "Automatisch nach Updates suchen", "Автоматически проверять обновления",
                                               "Automatycznie sprawdzaj aktualizacje"}},
            {CONFIG_CHECK_NOW,      Button,   {"Check now", "Rechercher maintenant", "Jetzt suchen", "Проверить сейчас", "Sprawdź teraz"}},
        }},
    },
    {LAUNCH, {CONFIG_OK, Button, {"Quit", "Quitter", "Beenden", "Выйти", "Zakończ"}}},
};

// Labels written out here give one text, and the language fills the other four pointers with null.
// Whatever shows this dialog must therefore take texts[0], whichever language is set; only the
// shared labels have more.
const T_CONFIG_LAYOUT DEVELOPER = {
    TITLE,
    {
        {0, {"System"}, {{CONFIG_PATH, EditableCombo, {"Path"}}, {CONFIG_USER, EditableCombo, {"User"}}}},
        {0, DISPLAY, DisplayRows({{CONFIG_ADAPTER, Combo, {"Adapter"}}, {CONFIG_DEVICE, Combo, DEVICE}})},
        {0, SOUND, {SOUND_DEVICE}},
        {1, {"Memory"}, {
            {CONFIG_EXEC_MEMORY,      CheckBox,      {"Use Exec memory management"}},
            {CONFIG_MAIN_RAM,         EditableCombo, {"Main Ram"}},
            {CONFIG_SOUND_RAM,        EditableCombo, {"Sound Ram"}},
            {CONFIG_DEBUG_RAM,        EditableCombo, {"Debug Ram"}},
            {CONFIG_SEMAPHORES,       CheckBox,      {"Semaphores"}},
            {CONFIG_MEMORY_DEBUGGING, CheckBox,      {"Memory Debugging"}},
            {CONFIG_CALL_STACK,       CheckBox,      {"Call Stack"}},
            {CONFIG_MEMORY_COLOURING, CheckBox,      {"Memory Colouring"}},
            {CONFIG_TRAPS,            CheckBox,      {"Trap llegal allocations"}},
            {CONFIG_SENTINELS,        CheckBox,      {"Allocation sentinels"}},
        }},
        {2, {"Debugging"}, {
            {CONFIG_LOG_MODE,      Combo,         {"Log file"}},
            {CONFIG_LOG_LEVEL,     Combo,         {"Log level"}},
            {CONFIG_MAP_FILE,      EditableCombo, {"Map file"}},
            {CONFIG_DEBUG_VERSION, CheckBox,      {"Run Debug version of Obrenn"}},
            {CONFIG_NO_LOGOS,      CheckBox,      {"Don't display logos"}},
            {CONFIG_LOCK_SESSIONS, CheckBox,      {"Lock sessions"}},
            {CONFIG_MULTI_TASK,    CheckBox,      {"Multi task"}},
            {CONFIG_CAPTURE,       CheckBox,      {"Capture"}},
        }},
    },
    {LAUNCH, {CONFIG_OK, Button, {"Ok"}}, {CONFIG_CANCEL, Button, {"Cancel"}}},
};
}

// The reference stays valid for the whole run, as both tables are static.
const T_CONFIG_LAYOUT& GetConfigLayout(bool forDeveloper)
{
    return forDeveloper ? DEVELOPER : PLAYER;
}
