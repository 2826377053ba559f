/*
 * Finds the program's texts by number in one table that holds each in English and French. A single
 * variable keeps the language in force, and GetServerText reads it at every call, so a text
 * fetched after a change comes in the new language. MarvaneMain begins with English; for the
 * launch client and the launch manager, RunAlone then calls ReadServerLanguage, before it can show
 * a box of its own.
 */
#include "server/texts.h"

#include "host/settings/settings.h"

namespace
{
struct T_TEXT
{
    // What GetServerText searches for. The place of a row in the table means nothing.
    T_SERVER_TEXT number;
    const char*   english;
    const char*   french;
};

// Some texts are printf formats, so both languages need the same placeholders in the same order:
// TEXT_ASK_REMOVE_WITH_CREDIT takes two whole numbers and a string, and 5 and 7 become 5'07 mn in
// either. A number added to texts.h needs a row here, or its text is "Unknown". If two rows had
// the same number, the first would hold.
constexpr T_TEXT TEXTS[] = {
    {TEXT_FREE,                   "Free",            "Libre"},
    {TEXT_DISABLED,               "Disabled",        "Désactivé"},
    {TEXT_ON,                     "On",              "Activé"},
    {TEXT_MEDIUM,                 "Medium",          "Moyen"},
    {TEXT_HIGH,                   "High",            "Haut"},
    {TEXT_AUTO,                   "Auto",            "Auto"},
    {TEXT_MANUAL,                 "Manual",          "Manuel"},
    {TEXT_UNKNOWN,                "Unknown",         "Inconnu"},
    {TEXT_CONNECTED,              "Connected",       "Connecté"},
    {TEXT_DISCONNECTED,           "Disconnected",    "Déconnecté"},
    {TEXT_COMPUTER_NAME,          "Computer Name",   "Nom Ordinateur"},
    {TEXT_PLAYER_NAME,            "Player Name",     "Nom Joueur"},
    {TEXT_TYPE,                   "Type",            "Type"},
    {TEXT_STATE,                  "State",           "Etat"},
    {TEXT_SIMULATOR_TYPE,         "Simulator Type",  "Type de simulateur"},
    {TEXT_TECHNOLOGY,             "Technology",      "Technologie"},
    {TEXT_SESSION_TYPE,           "Session Type",    "Type de session"},
    {TEXT_SESSION,                "Session",         "Session"},
    {TEXT_DURATION,               "Duration",        "Durée"},
    {TEXT_PRICE,                  "Price",           "Prix"},
    {TEXT_TYPE_EXISTS,            "Simulator type already created",
                                  "Type de simulateur déjà créé"},
    {TEXT_DEMO_SHORTENED,         "Caution, demo session duration superior too frequency, "
                                  "duration has been automatically corrected !",
                                  "Attention, durée de la session de démo supérieure à la fréquence, "
                                  "durée corrigée automatiquement !"},
    {TEXT_LOADING,                "Loading",         "Chargement"},
    {TEXT_READY,                  "Ready",           "Prêt"},
    {TEXT_GAME,                   "Game",            "Jeu"},
    {TEXT_RACE,                   "Race",            "Course"},
    {TEXT_CLOSING,                "Closing",         "Fermeture"},
    {TEXT_PRESENTATION,           "Presentation",    "Presentation"},
    {TEXT_CAUTION,                "Caution !",       "Attention !"},
    {TEXT_ERROR,                  "Error !",         "Erreur !"},
    {TEXT_SELECT_PLAYER,          "You must select a player !",
                                  "Vous devez selectionner un joueur !"},
    {TEXT_CREDIT_LEFT,            "You have to finish all session times before crediting the player.",
                                  "Vous devez solder les temps de session avant de pouvoir recréditer le joueur."},
    {TEXT_BAD_PASSWORD,           "Bad password",    "Mauvais mot de passe"},
    {TEXT_ALL_MUST_BE_READY,      "All selected simulators must be ready !",
                                  "Tous les simulateurs sélectionnés doivent être prêts !"},
    {TEXT_SELECT_PLAYER_FOR,      "You have to select a player for simulator %s !",
                                  "Vous devez selectionner un joueur pour le simulateur %s !"},
    {TEXT_SESSION_UNFINISHED,     "The player '%s' hasn't finished his session on simulator '%s'",
                                  "Le joueur '%s' n'a pas fini sa session sur le simulateur '%s'"},
    {TEXT_CREDIT_TOO_LOW,         "Player %s credit too low !",
                                  "Solde du joueur %s insuffisant !"},
    {TEXT_ASK_LOSE_TIME,          "Caution, time left will be lost, are you sure ?",
                                  "Attention, le temps restant sera perdu, êtes vous sûr ?"},
    {TEXT_ASK_REMOVE_WITH_CREDIT, "Caution, there is %d'%02d mn left that have not been used by player %s, remove player anyway ?",
                                  "Attention, il reste %d'%02d mn qui n'ont pas été utilisées pour le joueur %s, "
                                  "supprimer quand même ?"},
    {TEXT_ASK_REMOVE,             "Remove %s ?",     "Supprimer %s ?"},
    {TEXT_ASK_DELETE_LOG,         "Caution, this will delete the log !\nDon't forget to do backups",
                                  "Attention, ceci supprimera le journal des sessions !\n Pensez à faire des sauvegardes"},
    {TEXT_CLOSE_OTHER_WINDOWS,    "Please close all other windows of this tool",
                                  "Veuillez fermer les autres fenêtres de cet outil"},
    {TEXT_UNKNOWN_SERVER_TYPE,    "Unknown server type",
                                  "Type de serveur inconnu"},
    {TEXT_ASK_QUIT_SESSIONS,      "Are you sure you want to quit ?\nAll the active sessions will be lost !",
                                  "Êtes vous sûr de vouloir quitter ?\nToutes les sessions en cours seront perdues !"},
    {TEXT_ASK_QUIT,               "Are you sure you want to quit ?",
                                  "Êtes vous sûr de vouloir quitter ?"},
    {TEXT_ENTER_NICKNAME,         "Enter nickname",  "Rentrez le pseudo"},
    {TEXT_NICKNAME_MISSING,       "Enter players nickname",
                                  "Rentrez le pseudo du joueur"},
    {TEXT_NICKNAME_EXISTS,        "Nickname already existing",
                                  "Joueur déjà existant"},
    {TEXT_ASK_SHUTDOWN,           "Shutdown all simulators ?",
                                  "Eteindre tous les postes de jeu ?"},
    {TEXT_CURRENCY,               "$",               "€"},
};

// Read and written without a lock. MarvaneMain and RunAlone set it before RunEngine starts the
// service and the timer; a change while other threads fetch texts would need protection.
uint32_t language = LANGUAGE_ID_ENGLISH;
}

void SetServerLanguage(uint32_t id)
{
    // Whatever comes in, one of the two ids is kept: 1036 stays, while 1031 or 0 becomes 1033. So
    // GetServerText needs to test for French alone.
    language = id == LANGUAGE_ID_FRENCH ? LANGUAGE_ID_FRENCH : LANGUAGE_ID_ENGLISH;
}

void ReadServerLanguage()
{
    cHostSettings settings(LAUNCH_MANAGER_SETTINGS);
    // Both the default and the value written below when the setting is missing, so it relies on
    // GetNumber leaving it alone when it finds nothing.
    uint32_t      id = LANGUAGE_ID_ENGLISH;
    if (!settings.GetNumber("Language", &id))
    {
        // This leaves an entry that can be edited later. One that exists is not corrected, even if
        // it is neither language: 1031 stays in the settings, and the texts are English.
        settings.SetNumber("Language", id);
        settings.Save();
    }
    SetServerLanguage(id);
}

uint32_t GetServerLanguage()
{
    return language;
}

// The result points to a string literal: it stays valid to the end of the run, must not be freed,
// and keeps its language if another is set later.
const char* GetServerText(uint32_t number)
{
    // Searched and not indexed, because the numbers have gaps: TEXT_DEMO_SHORTENED is 22 but
    // stands at index 21.
    for (const T_TEXT& text : TEXTS)
        if (text.number == number)
            return language == LANGUAGE_ID_FRENCH ? text.french : text.english;
    // The same in both languages: with French set, 21 gives "Unknown", while TEXT_UNKNOWN gives
    // "Inconnu". The result is never null, so callers needn't test it.
    return "Unknown";
}
