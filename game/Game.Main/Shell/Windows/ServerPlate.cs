using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Game.UI;
using Launcher;
using ServerInfo = Launcher.ServerListDataHelper.Data.ServerInfo;
using ServerStatus = Launcher.ServerListDataHelperAPI.ServerStatus;

namespace PlumeGame;

/// <summary>The plate with the server's name and how far it is, and the list that opens from it.</summary>
sealed class ServerPlate
{
    const float PingSeconds = 6;
    /// <summary>How much of the name's colour is in that of the ping, which would be glaring without.</summary>
    const float PaleInk = 0.45f;

    readonly Text _name, _ping, _note;
    readonly Transform _plate, _list, _covered;
    readonly Button[] _rows;
    /// <summary>What the open list offers, the best first.</summary>
    List<ServerInfo> _offered = [];
    ServerInfo? _server;
    float _nextPing;
    int _shownPing = int.MinValue;

    /// <param name="covered">What the open list would hide in part: it gives way.</param>
    internal ServerPlate(Transform plate, Transform list, Transform covered)
    {
        (_name, _ping) = (plate.Find("Name")!.GetComponent<Text>()!, plate.Find("Ping")!.GetComponent<Text>()!);
        (_plate, _list, _covered, _note) = (plate, list, covered, list.Find("Note")!.GetComponent<Text>()!);
        _rows = [.. Enumerable.Range(0, 3).Select(i => list.Find($"Server{i}")!.GetComponent<Button>()!)];
        plate.GetComponent<Button>()!.OnClickSet(() => Open(!_list.gameObject.activeSelf));
        Refresh();
    }

    /// <summary>"name:ip:port" of the chosen server.</summary>
    internal string Option => _server == null ? "" : $"{_server.name}:{_server.ip}:{_server.port}";

    static ServerListDataHelper? Servers => ServerListDataHelper.isReady ? ServerListDataHelper.sharedInstance : null;

    /// <summary>Each frame.</summary>
    internal void Update()
    {
        if (_list.gameObject.activeSelf && Input.GetPointerUp() && !IsUnderPointer(_list) && !IsUnderPointer(_plate)) CloseList();
        if (_server == null) return;
        if (Time.unscaledTime >= _nextPing)
        {
            _nextPing = Time.unscaledTime + PingSeconds;
            _server.Ping();
        }
        if (_server.ping == _shownPing) return;
        _shownPing = _server.ping;
        _ping.text = _shownPing < 0 ? "" : $"{_shownPing} ms";
        _ping.color = Color.Lerp(_server.GUIColor_Ping(), _name.color, PaleInk);
    }

    /// <summary>Once there is a list of servers or a newer one, and after each choice.</summary>
    internal void Refresh()
    {
        string name = "";
        bool isChosen = Servers?.TryGetCurrentServerName(out name, ServerListDataHelperAPI.VersionStatus.NotSet) == true;
        _server = isChosen ? Servers!.GetServerInfo(name) : null;
        _name.text = _server == null ? "..." : Servers!.GetLocalizedServerName(_server.name, false);
        _nextPing = 0;
        if (_list.gameObject.activeSelf) Offer();
    }

    internal void CloseList() => Open(false);

    static bool IsUnderPointer(Transform part)
    {
        Vector3 at = part.InverseTransformPoint(new Vector3(Input.pointerPosition.x, Input.pointerPosition.y, 0));
        return ((RectTransform)part).rect.Contains(new Vector2(at.x, at.y));
    }

    void Open(bool isOpen)
    {
        _list.gameObject.SetActive(isOpen);
        _covered.gameObject.SetActive(!isOpen);
        if (!isOpen) return;
        (LoginStateBase.Get() as LoginState)?.RenewServers();
        Offer();
    }

    void Offer()
    {
        ServerListDataHelper.Data? servers = Servers?.data;
        // The list says for whom it is: players, reviewers or developers.
        _offered = [.. (ServerListDataHelper.GetVisibleServers(servers, servers?.status ?? default) ?? []).Cast<ServerInfo>().Order()];
        // The list opens where the chosen server stands.
        int chosen = Math.Max(_offered.FindIndex(server => server.name == _server?.name), 0);
        ShowFrom(chosen - chosen % PageLength);
    }

    /// <summary>With more servers than rows the last row leads on to the next ones, and from the end back to the first.</summary>
    int PageLength => _offered.Count > _rows.Length ? _rows.Length - 1 : _rows.Length;

    void ShowFrom(int first)
    {
        _note.text = "";
        for (int i = 0; i < _rows.Length; i++)
        {
            if (i == PageLength)
            {
                int next = first + PageLength < _offered.Count ? first + PageLength : 0;
                Fill(_rows[i], Words.Choose("More...", "更多……"), () => ShowFrom(next));
                continue;
            }
            ServerInfo? server = _offered.ElementAtOrDefault(first + i);
            if (server == null) _rows[i].gameObject.SetActive(false);
            else Fill(_rows[i], Servers!.GetLocalizedServerName(server.name, false), () => Choose(server));
        }
    }

    static void Fill(Button row, string text, Action act)
    {
        row.gameObject.SetActive(true);
        row.GetComponentInChildren<Text>()!.text = text;
        row.OnClickSet(act);
    }

    /// <summary>A closed server only tells why.</summary>
    void Choose(ServerInfo server)
    {
        if (server.status == ServerStatus.Closed)
        {
            _note.text = Servers!.TryGetCurrentServerNote(out string note, server.name) ? note : Words.Choose("This server is closed.", "该服务器已关闭。");
            return;
        }
        Servers!.SaveCurrentServerName(server.name, server.id);
        Open(false);
        Refresh();
    }
}
