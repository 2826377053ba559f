/*
 * Checks and replaces a zone's password by way of a SHA-1 digest of the password and a fixed
 * suffix, kept as hex text in the settings.
 */
#include "server/launch_manager/passwords.h"

#include "exec/file/digest.h"
#include "host/settings/settings.h"
#include "server/core/hex.h"
#include "server/texts.h"

// Checking and storing must share this suffix, or stored digests would no longer match.
static T_SHA1 SaltedDigest(const std::string& password)
{
    const std::string salted = password + "pelvarostink";
    T_SHA1            digest;
    Sha1(salted.data(), salted.size(), &digest);
    return digest;
}

bool CheckZonePassword(const T_ZONE& zone, const std::string& password)
{
    cHostSettings settings(LAUNCH_MANAGER_SETTINGS);
    std::string   text = zone.defaultDigest;
    if (!settings.GetText(zone.setting, &text))
    {
        settings.SetText(zone.setting, zone.defaultDigest);
        settings.Save();
    }
    T_SHA1       stored;
    const T_SHA1 entered = SaltedDigest(password);
    HexToBytes(&stored, sizeof(stored), text);
    return CompareSha1(&stored, &entered);
}

bool StoreZonePassword(const T_ZONE& zone, const std::string& password)
{
    if (password.empty())
        return true;
    const T_SHA1 digest = SaltedDigest(password);
    // Two hex digits a byte and a closing zero: 41 characters for SHA-1's 20 bytes.
    char         text[2 * sizeof(digest) + 1];
    BytesToHex(text, &digest, sizeof(digest));

    cHostSettings settings(LAUNCH_MANAGER_SETTINGS);
    settings.SetText(zone.setting, text);
    return settings.Save();
}
