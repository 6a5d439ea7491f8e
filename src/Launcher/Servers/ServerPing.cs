using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using TimeType = Morvek.Core.DeferredActionQueue.TimeType;
using UpdateType = Morvek.Core.DeferredActionQueue.UpdateType;

namespace Launcher;

/// <summary>Measures the way to a server and back.</summary>
sealed class ServerPing(ServerListDataHelper.Data.ServerInfo server)
{
    const float PollSeconds = 4, TimeoutSeconds = 5;

    internal ID64 Start()
    {
        string host = ToIPAddress(server.ip);
        UDebug.Print("Ping '{0}'...", host);
        int begin = Utils.GetSystemTicksMS();
        var answer = new HostPing(host);
        ID64 id = DeferredActionQueue.GenAsyncID();
        ID64 timeoutId = DeferredActionQueue.DelayAction(OnTimeout, answer, host, id, TimeoutSeconds, UpdateType.LateUpdate, TimeType.RealTime);
        DeferredActionQueue.SetNextActionId(id);
        ID64 taskId = DeferredActionQueue.PostTask(Poll, answer, host, timeoutId, begin, PollSeconds, 0, UpdateType.LateUpdate, TimeType.RealTime);
        UDebug.Ensure(taskId == id);
        return id;
    }

    bool Poll(HostPing answer, string host, ID64 timeoutId, int begin)
    {
        if (!answer.isDone) return false;
        int elapsed = Utils.GetSystemTicksMS() - begin;
        UDebug.Print("Ping '{0}' time: {1}/ms", host, elapsed);
        DeferredActionQueue.Cancel(timeoutId);
        End(answer, host, elapsed);
        return true;
    }

    void OnTimeout(HostPing answer, string host, ID64 id)
    {
        DeferredActionQueue.Cancel(id);
        if (!answer.isDone) ULogFile.Shared.instance.Log("Ping timeout: '{0}' {1}", host, answer.error);
        End(answer, host, -1);
    }

    void End(HostPing answer, string host, int elapsed)
    {
        answer.Dispose();
        // The server may have got another address meanwhile.
        if (ToIPAddress(server.ip) == host) server.ping = elapsed;
        Utils.PCall(ServerListDataHelperAPI.onPingFinished, server);
    }

    static string ToIPAddress(string host)
    {
        bool isWebSocket = host.StartsWith("ws://", StringComparison.Ordinal) || host.StartsWith("wss://", StringComparison.Ordinal);
        return isWebSocket ? host[(host.LastIndexOf('/') + 1)..] : host;
    }
}
