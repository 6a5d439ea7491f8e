/*
 * Reads the login server's answer into a server list record. TryRead first recognises the layout
 * by the presence and types of its members, so that ServerListReader can go on to the file layout
 * when it returns false. It then takes the general values and hands the servers and the white list
 * to their own readers. For each server, ReadPorts picks the gate that decides its port and
 * address, and ReadShowNames adds its names to a list shared by all servers.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Localization;
using static Launcher.ServerListDataHelperAPI;
using ServerList = Launcher.ServerListDataHelper.Data;

namespace Launcher;

/// <summary>The layout of the login server's answer: the list under "server", with the user's id and a signature around it, or the list alone.</summary>
static class LoginServerLayout
{
    const string WebSocket = "gate_ws", Http = "gate_http";

    /// <summary>False for a text in another layout, of which nothing is stored.</summary>
    internal static bool TryRead(JsonNode root, ServerList data)
    {
        JsonNode body = root;
        if (root["server"] is { } inner)
        {
            // All checks come before the first assignment, so a refused text leaves no sign, uid
            // or code behind in the record.
            if (!inner.IsObject || root["sign"] is not { IsString: true } sign || root["uid"] is not { IsString: true } uid
                || root["code"] is not { IsNumber: true } code || root["channel"] is not { IsNumber: true }) return false;
            (data.sign, data.uid, data.code) = (sign.Text!, uid.Text!, (int)code.Integer);
            body = inner;
        }
        else if (root["channel"] is not { IsNumber: true } || root["sdkType"] is not { IsNumber: true }
            || root["statue"] is not { IsNumber: true } || root["version"] is not { IsString: true })
        {
            // A text without these four members, each of its type, goes on to
            // ServerFileLayout.Read.
            return false;
        }
        (data.channel, data.sdkType, data.appVersion) = (body.Get("channel", 0), body.Get("sdkType", 0), body.Get("version", ""));
        // Any other number, and a missing one, which reads as 0, counts as Development.
        data.status = body.Get("statue", 0) switch { 2 => VersionStatus.Verifing, 3 => VersionStatus.Published, _ => VersionStatus.Development };
        if (body["list"] is { IsArray: true, Count: > 0 } servers) ReadLoginServers(servers, data);
        if (body["white"] is { IsArray: true, Count: > 0 } devices) ReadWhiteList(devices, data);
        return true;
    }

    static void ReadLoginServers(JsonNode servers, ServerList data)
    {
        data.serverList = new List<ServerList.ServerInfo>(servers.Count);
        foreach (JsonNode node in servers.Children)
        {
            // An entry without a text for name and address and a number for id is passed over
            // without a log line; TrimExcess below gives back the room it had reserved.
            if (node["name"] is not { IsString: true } name || node["address"] is not { IsString: true } address || node["id"] is not { IsNumber: true } id)
                continue;
            var server = new ServerList.ServerInfo
            {
                name = name.Text!,
                ip = address.Text!,
                id = (int)id.Integer,
                defaultLine = node.Get("beginLineId", 0),
                currentLine = node.Get("nowLineId", 0),
                status = node.Get("statue", 0) == 1 ? ServerStatus.Closed : ServerStatus.Normal,
                isChosenByLoginServer = true,
            };
            // "port" is either a list of gates or one number. With a list, ReadPorts can also
            // change the server's ip, not just its port.
            if (node["port"] is { IsArray: true, Count: > 0 } ports) ReadPorts(ports, server);
            else server.port = node.Get("port", 0);
            if (node["showName"] is { IsArray: true, Count: > 0 } names) ReadShowNames(names, server.name, data.serverDisplayNames ??= []);
            data.serverList.Add(server);
        }
        data.serverList.TrimExcess();
    }

    static void ReadPorts(JsonNode ports, ServerList.ServerInfo server)
    {
        server.ports = new List<ServerList.ServerInfo.Port>(ports.Count);
        foreach (JsonNode node in ports.Children)
        {
            if (!int.TryParse(node.Get("port", ""), out int number)) continue;
            var port = new ServerList.ServerInfo.Port
            {
                type = node.Get("type", ""),
                port = number,
                ssEncrypt = int.TryParse(node.Get("ssEncrypt", ""), out int flag) && flag != 0,
            };
            server.ports.Add(port);
        }
        server.ports.TrimExcess();
        // When no entry had a readable port there is no gate, and the server keeps its address as
        // listed and the default port.
        if (FindGate(server) is not { } gate) return;
        server.port = gate.port;
        string? scheme = gate.type switch { WebSocket => "ws", Http => "http", _ => null };
        // A colon means that the address already has a scheme or a port, so no scheme is put
        // before it.
        if (scheme != null && !server.ip.Contains(':')) server.ip = $"{scheme}{(gate.ssEncrypt ? "s" : "")}://{server.ip}";
    }

    /// <summary>The gate through which the game goes in: that for web sockets, else the last one. Nobody plays over HTTP.</summary>
    static ServerList.ServerInfo.Port? FindGate(ServerList.ServerInfo server)
    {
        List<ServerList.ServerInfo.Port> ports = server.ports!;
        bool isPlain = server.ip.Contains(':') && !server.ip.StartsWith("ws", StringComparison.Ordinal);
        return (isPlain ? null : ports.Find(static port => port.type == WebSocket))
            ?? ports.FindLast(static port => port.type != Http) ?? ports.LastOrDefault();
    }

    /// <summary>
    /// Names are collected by server name, so servers of the same name share one entry. A language
    /// that is not known counts as zh, and the first text for a language wins over later ones.
    /// </summary>
    static void ReadShowNames(JsonNode names, string serverName, List<ServerList.ServerName> displayNames)
    {
        foreach (JsonNode node in names.Children)
        {
            if (node["value"] is not { IsString: true } value || node["type"] is not { IsString: true } type) continue;
            if (!EnumInt32<Language>.TryParse(type.Text!, out Language language, StringComparison.Ordinal)) language = Language.zh;
            ServerList.ServerName? entry = displayNames.Find(known => known.name == serverName);
            if (entry == null) displayNames.Add(entry = new ServerList.ServerName { name = serverName, localizedNames = [] });
            if (entry.localizedNames!.Exists(known => known.language == language)) continue;
            entry.localizedNames.Add(new ServerList.LocalizedText { language = language, text = value.Text! });
        }
    }

    static void ReadWhiteList(JsonNode devices, ServerList data)
    {
        data.devIds = new List<KeyValue<string, string>>(devices.Count);
        for (int i = 0; i < devices.Count; i++)
        {
            // The key is the place in the array, counted with the empty entries that are left out:
            // "a", "", "b" gives the keys "0" and "2".
            string id = ServerListReader.TextOf(devices.Children[i]);
            if (id.Length > 0) data.devIds.Add(new KeyValue<string, string>(i.ToString(), id));
        }
    }
}
