/*
 * Reads the layout of the list file into a server list record, after LoginServerLayout has
 * declined the text. Read takes the servers together with the version, status and overrides that
 * belong to them, then the display names, notes and device ids, which are read even without
 * servers. An entry that lacks a needed member is logged and left out, and the rest of the list
 * still counts. Read returns nothing: ServerListReader judges the outcome by the record's Count.
 */
using System;
using System.Collections.Generic;
using System.Globalization;
using Engine;
using Morvek.Base;
using Morvek.Modules.PatchSystem;
using static Launcher.ServerListDataHelperAPI;
using ServerList = Launcher.ServerListDataHelper.Data;

namespace Launcher;

/// <summary>The layout of "ServerList.json", on the content server and in the package.</summary>
static class ServerFileLayout
{
    internal static void Read(JsonNode root, ServerList data)
    {
        if (root["serverList"] is { IsArray: true } servers)
        {
            // A list that names no version counts as one for the running application's version.
            data.appVersion = root["appVersion"] is { IsString: true } version ? version.Text : PatchSystem.GetAppVersion();
            if (root["status"] is { IsString: true } status)
                EnumInt32<VersionStatus>.TryParse(status.Text!, out data.status, StringComparison.OrdinalIgnoreCase);
            else UDebug.Ensure(false, ServerList.StatusNotSet);
            // The overrides come from the working environment, not from the list, and
            // ServerListAddress writes them into this record.
            ServerListAddress.LoadOverridedInfoFromGlobal(ref data);
            data.log = root.Get("log", "");
            data.serverList = new List<ServerList.ServerInfo>(servers.Count);
            foreach (JsonNode server in servers.Children)
            {
                if (ReadFileServer(server) is { } info) data.serverList.Add(info);
            }
        }
        if (root["serverDisplayNames"] is { IsObject: true } names) data.serverDisplayNames = ReadDisplayNames(names);
        ServerListReader.ReadServerNotesFromJSON(root["serverNotes"], ref data.serverNotes);
        if (root["devIds"] is { IsObject: true, Count: > 0 } devices)
        {
            data.devIds = new List<KeyValue<string, string>>(devices.Count);
            // The member names are the keys here, whereas the login server's white list uses
            // places in an array. An entry without a readable text stays, with an empty one.
            for (int i = 0; i < devices.Count; i++)
                data.devIds.Add(new KeyValue<string, string>(devices.Names[i], ServerListReader.TextOf(devices.Children[i])));
        }
        // Check comes last, when all members have been read.
        data.Check();
    }

    /// <summary>
    /// Null for an entry that is left out. Members of the wrong type count as missing; "default",
    /// "id" and "order" may be missing and are then false or 0.
    /// </summary>
    static ServerList.ServerInfo? ReadFileServer(JsonNode node)
    {
        if (node["name"] is not { IsString: true } name || node["type"] is not { IsString: true } type || node["status"] is not { IsString: true } status
            || node["enable"] is not { IsBool: true } enable || node["ip"] is not { IsString: true } ip || !TryReadPort(node["port"], out int port))
        {
            const string Needed = "name, type, status and ip as texts, enable as true or false, and a port";
            ULogFile.Shared.instance.LogError("ServerList: an entry is left out, as it needs {0}: {1}", Needed, node.ToString());
            return null;
        }
        var server = new ServerList.ServerInfo
        {
            name = name.Text!,
            enable = enable.Bool,
            ip = ip.Text!,
            port = port,
            @default = node.Get("default", false),
            id = node.Get("id", 0),
            order = node.Get("order", 0),
        };
        // An unknown name is a server under review, which players never see, or one that is open.
        if (!EnumInt32<ServerType>.TryParse(type.Text!, out server.type, StringComparison.OrdinalIgnoreCase)) TellUnknown("type", type.Text!, server.type);
        // TryParse writes into the field even when it fails, so the value that the log names is
        // the one the server really has. The server stays in the list.
        if (!EnumInt32<ServerStatus>.TryParse(status.Text!, out server.status, StringComparison.OrdinalIgnoreCase))
            TellUnknown("status", status.Text!, server.status);
        return server;

        void TellUnknown(string member, string text, Enum taken) =>
            ULogFile.Shared.instance.LogError("ServerList: there is no {0} '{1}', so server '{2}' counts as '{3}'", member, text, server.name, taken);
    }

    /// <summary>As a number or as its text.</summary>
    static bool TryReadPort(JsonNode? node, out int port)
    {
        // 8080 and "8080" both give 8080. A text that is no whole number, another type or a
        // missing member gives false, and the entry is left out.
        port = node is { IsNumber: true } ? (int)node.Integer : 0;
        return node is { IsNumber: true } || (node is { IsString: true } && int.TryParse(node.Text, CultureInfo.InvariantCulture, out port));
    }

    /// <summary>
    /// A server whose value is no object still gets an entry, with null for its texts. Empty texts
    /// are dropped, as keepEmpty is false.
    /// </summary>
    static List<ServerList.ServerName> ReadDisplayNames(JsonNode node)
    {
        var names = new List<ServerList.ServerName>(node.Count);
        for (int i = 0; i < node.Count; i++)
        {
            JsonNode texts = node.Children[i];
            names.Add(new ServerList.ServerName
            {
                name = node.Names[i],
                localizedNames = texts.IsObject ? ServerListReader.ReadLocalizedTexts(texts, ServerListReader.TextOf, false) : null,
            });
        }
        return names;
    }
}
