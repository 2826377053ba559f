#include "intuition/application/extension.h"

#include <cstdio>
#include <cstring>

#include "exec/core/log.h"
#include "exec/resource/resource.h"
#include "intuition/application/application.h"
#include "intuition/intuition_base.h"
#include "picasso/texture/bank.h"

static void ReleaseIcon(T_EXTENSION* extension)
{
    if (extension->iconBank)
        RemoveResource(extension->iconBank);
    extension->iconBank = nullptr;
}

static void FreeExtension(t_Node* node)
{
    T_EXTENSION* extension = static_cast<T_EXTENSION*>(node);
    FreeString(&extension->description);
    ReleaseIcon(extension);
    DelNode(extension);
}

void InitExtensions()
{
    InitList(&_IntBase.extensions, "File extensions", FreeExtension, 0);
}

void KillExtensions()
{
    EmptyList(&_IntBase.extensions, 0);
}

T_EXTENSION* FindExtension(const char* text)
{
    T_EXTENSION* extension = static_cast<T_EXTENSION*>(FindNode(_IntBase.extensions.head, text));
    if (extension && extension->application && !extension->iconBank)
        extension->iconBank = OpenIconBank(TextOf(extension->application->iconBankName));
    return extension;
}

static T_EXTENSION* NewExtension(const char* text)
{
    if (strlen(text) > MAX_EXTENSION)
    {
        myprintf(1, "\nExtension %s is longer than %u characters", text, MAX_EXTENSION);
        return nullptr;
    }
    T_EXTENSION* extension = NewTailOf<T_EXTENSION>(&_IntBase.extensions, nullptr);
    if (!extension)
        return nullptr;
    snprintf(extension->text, sizeof(extension->text), "%s", text);
    extension->name = extension->text;
    return extension;
}

T_EXTENSION* AddExtension(const char* text, uint16_t icon, const char* description, T_APPLICATION* application)
{
    T_EXTENSION* extension = static_cast<T_EXTENSION*>(FindNode(_IntBase.extensions.head, text));
    if (extension)
    {
        if (application && extension->icon != icon)
            myprintf(1, "\nExtension %s already defined with different icon (%d,%d)", text, icon, extension->icon);
        return extension;
    }
    if (!application)
    {
        ENGINE_FAULT("Application for extension \".%s\" does not exists", text);
        return nullptr;
    }

    extension = NewExtension(text);
    if (!extension)
        return nullptr;
    AllocString(&extension->description, description);
    extension->application = application;
    extension->icon        = icon;
    return extension;
}

T_EXTENSION* SetExtensionValue(const char* text, uint32_t value)
{
    T_EXTENSION* extension = static_cast<T_EXTENSION*>(FindNode(_IntBase.extensions.head, text));
    if (!extension)
        extension = NewExtension(text);
    if (extension)
        extension->value = value;
    return extension;
}

void ReleaseExtensionIcons()
{
    for (T_EXTENSION* extension : _IntBase.extensions)
        ReleaseIcon(extension);
}
