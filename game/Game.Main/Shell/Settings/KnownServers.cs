using System.Collections.Generic;
using System.Linq;
using Launcher;
using Morvek.Base;
using PlumeGame.Login;
using IServerInfo = Launcher.ServerListDataHelperAPI.IServerInfo;

namespace PlumeGame;

/// <summary>
/// Tells game servers apart, for what the device keeps for the player of one of them. A server can move, or get another number or name: it keeps the mark that
/// it had at first.
/// </summary>
static class KnownServers
{
    const string Key = "GameSetting.Server.", FormerKey = Key + "Former";

    static List<IServerInfo> Listed => ServerListDataHelperAPI.sharedInstance?.data?.GetServerInfoList() ?? [];

    /// <summary>
    /// The server of the last login before this version, which was the first to tell servers apart; empty without one. To be asked before a login is noted.
    /// </summary>
    internal static string Former
    {
        get
        {
            if (!LocalPrefs.HasKey(FormerKey)) LocalPrefs.SetString(FormerKey, LastLogin);
            return LocalPrefs.GetString(FormerKey);
        }
    }

    static string LastLogin
    {
        get
        {
            int id = LocalPrefs.GetInt(LoginFlowBase.PrefsKey_Login_ID);
            string ip = LocalPrefs.GetString(LoginFlowBase.PrefsKey_Login_IP);
            return id > 0 ? $"{id}" : ip.Length > 0 ? SignsOf(ip, LocalPrefs.GetInt(LoginFlowBase.PrefsKey_Login_Port))[0] : "";
        }
    }

    internal static string MarkOf(string ip, int port)
    {
        string[] signs = SignsOf(ip, port);
        // A name or an address can be that of a server which has another one now.
        HashSet<string> others = [.. Listed.Select(static server => SignsOf(server)[0]).Where(sign => sign != signs[0]).Select(Read)];
        string mark = signs.Select(Read).FirstOrDefault(mark => mark.Length > 0 && !others.Contains(mark)) ?? signs[0];
        foreach (string sign in signs) LocalPrefs.SetString(Key + sign, mark);
        return mark;
    }

    static string Read(string sign) => LocalPrefs.GetString(Key + sign);

    static string[] SignsOf(string ip, int port) =>
        Listed.Find(server => server.GetIP() == ip && server.GetPort() == port) is { } listed
            ? SignsOf(listed) : [ServerListDataHelperAPI.IP2Address(ip, port)];

    /// <summary>By which it can be known, the best one first. Not all lists have numbers.</summary>
    static string[] SignsOf(IServerInfo server)
    {
        string address = ServerListDataHelperAPI.IP2Address(server.GetIP(), server.GetPort());
        return server.GetId() > 0 ? [$"{server.GetId()}", server.GetName(), address] : [server.GetName(), address];
    }
}
