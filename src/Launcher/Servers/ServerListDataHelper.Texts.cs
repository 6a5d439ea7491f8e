using System.Collections.Generic;
using Morvek.Base;
using Morvek.Localization;
using static Launcher.ServerListDataHelperAPI;

namespace Launcher;

// What players read about servers.
public partial class ServerListDataHelper
{
    /// <summary>The note of a closed server, of the current one without a name. False when there is none.</summary>
    public bool TryGetCurrentServerNote(out string text, string? serverName = null)
    {
        text = "";
        if (string.IsNullOrEmpty(serverName)) TryGetCurrentServerName(out serverName, null);
        if (serverName.Length == 0 || m_data?.serverList?.Find(server => server.name == serverName) is not { status: ServerStatus.Closed }) return false;
        if (FindText(m_data.serverNotes?.Find(note => note.name == serverName)?.localizedTexts) is not { } found) return false;
        text = found.text;
        return true;
    }

    /// <param name="showNativeNameForDebug">Developers see the name by which the list knows the server, in italics.</param>
    public string GetLocalizedServerName(string? name, bool showNativeNameForDebug = true)
    {
        if (string.IsNullOrEmpty(name)) name = "???";
        if (m_data?.serverDisplayNames is not { } displayNames) return name;
        if (showNativeNameForDebug && UDebug.enabled) return $"<I>{name}</I>";
        foreach (Data.ServerName entry in displayNames)
        {
            if (entry.name == name && FindText(entry.localizedNames) is { text.Length: > 0 } found) return found.text;
        }
        return name;
    }

    static Data.LocalizedText? FindText(List<Data.LocalizedText>? texts) =>
        texts?.Find(static text => text.language == Locale.curLanguage) ?? texts?.Find(static text => text.language == Language.NotSet);
}
