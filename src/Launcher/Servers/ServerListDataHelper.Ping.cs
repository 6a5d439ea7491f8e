using System.Collections.Generic;
using Morvek.Core;

namespace Launcher;

public partial class ServerListDataHelper
{
    public bool isPingRunning
    {
        get
        {
            m_pingTasks?.RemoveAll(static id => DeferredActionQueue.IsAlive(id) != true);
            return m_pingTasks is { Count: > 0 };
        }
    }

    /// <summary>Starts none: servers are pinged one by one, see <see cref="Data.ServerInfo.Ping"/>.</summary>
    public int PingAllAsync(List<long>? taskIds) => 0;

    /// <inheritdoc cref="PingAllAsync(List{long})"/>
    public void PingAllAsync() { }
}
