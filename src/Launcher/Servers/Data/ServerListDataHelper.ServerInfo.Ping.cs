/*
 * Takes the round-trip time to a server's address and keeps it in the server's ping, in
 * milliseconds, or -1 when no answer came in time. Ping starts a HostPing and two tasks in the
 * DeferredActionQueue: Poll looks for the answer, OnTimeout gives up on it. Whichever finishes
 * first cancels the other and hands over to End, which disposes the HostPing, stores the result
 * and reports it through onPingFinished.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using TimeType = Morvek.Core.DeferredActionQueue.TimeType;
using UpdateType = Morvek.Core.DeferredActionQueue.UpdateType;

namespace Launcher;

public partial class ServerListDataHelper
{
    partial class Data
    {
        partial class ServerInfo
        {
            const float PollSeconds = 4, TimeoutSeconds = 5;

            /// <summary>Measures the way to the server and back in whole frames. The id is that of a task which lives as long as an answer counts.</summary>
            public ID64 Ping()
            {
                string host = _ToIPAddress(ip);
                UDebug.Print("Ping '{0}'...", host);
                int begin = Utils.GetSystemTicksMS();
                var answer = new HostPing(host);
                // Each task needs the other's id to cancel it, so the poll's id is made before
                // either exists. SetNextActionId gives it to the task posted next, so nothing else
                // may be queued in between.
                ID64 id = DeferredActionQueue.GenAsyncID();
                ID64 timeoutId = DeferredActionQueue.DelayAction(OnTimeout, answer, host, id, TimeoutSeconds, UpdateType.LateUpdate, TimeType.RealTime);
                DeferredActionQueue.SetNextActionId(id);
                ID64 taskId = DeferredActionQueue.PostTask(Poll, answer, host, timeoutId, begin, PollSeconds, 0, UpdateType.LateUpdate, TimeType.RealTime);
                UDebug.Ensure(taskId == id);
                return id;
            }

            /// <summary>
            /// A ping of 100 is still green, 101 is yellow and 501 red; the -1 of a timeout is
            /// grey.
            /// </summary>
            public Color GUIColor_Ping() => ping switch
            {
                < 0 => new Color(0.5f, 0.5f, 0.5f, 1),
                <= 100 => new Color(0, 1, 0, 1),
                <= 500 => new Color(1, 235 / 255f, 4 / 255f, 1),
                _ => new Color(1, 0, 0, 1),
            };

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
                // The poll has to stop before End disposes the answer it looks at. An answer that
                // came but was not polled yet also ends as -1, only without the log line.
                DeferredActionQueue.Cancel(id);
                if (!answer.isDone) ULogFile.Shared.instance.Log("Ping timeout: '{0}' {1}", host, answer.error);
                End(answer, host, -1);
            }

            void End(HostPing answer, string host, int elapsed)
            {
                answer.Dispose();
                // The server may have got another address meanwhile.
                if (_ToIPAddress(ip) == host) ping = elapsed;
                Utils.PCall(ServerListDataHelperAPI.onPingFinished, this);
            }

            static string _ToIPAddress(string host)
            {
                bool isWebSocket = host.StartsWith("ws://", StringComparison.Ordinal) || host.StartsWith("wss://", StringComparison.Ordinal);
                return isWebSocket ? host[(host.LastIndexOf('/') + 1)..] : host;
            }
        }
    }
}
