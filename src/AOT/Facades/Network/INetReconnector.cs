using System;

namespace Network.Messages.PlumeGame;

/// <summary>Brings a lost connection to the game server back.</summary>
public interface INetReconnector
{
    public enum Status { Disabled = 0, Connecting = 1, Connected = 2, Established = 3 }

    /// <summary>While one of these is open, nothing reconnects.</summary>
    public struct DisableScope : IDisposable
    {
        /// <summary>The number of open scopes.</summary>
        public static int _Disable;

        public int valid;

        public DisableScope(int _)
        {
            _Disable++;
            valid = 1;
        }

        public static DisableScope New() => new(0);

        public void Dispose()
        {
            if (valid > 0) _Disable--;
            valid = -1;
        }
    }
}
