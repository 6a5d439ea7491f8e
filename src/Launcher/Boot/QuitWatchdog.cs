using System.Threading;
using Engine;
using Morvek.Base;

namespace Launcher;

/// <summary>Ends the process when the engine does not get to its own end in time, as while the main thread hangs.</summary>
sealed class QuitWatchdog
{
    const int LimitMS = 5000;

    readonly ManualResetEvent _isCalledOff = new(false);
    readonly Thread _thread;

    /// <param name="isKillWanted">Without a report of a crash.</param>
    internal QuitWatchdog(bool isKillWanted)
    {
        _thread = new Thread(() => Watch(isKillWanted)) { Name = nameof(QuitWatchdog), IsBackground = true };
        _thread.Start();
    }

    internal void CallOff()
    {
        _isCalledOff.Set();
        _thread.Join();
    }

    void Watch(bool isKillWanted)
    {
        // The quit handlers, the saves and the log come first, also when the process is to be killed.
        if (_isCalledOff.WaitOne(LimitMS)) return;
        if (isKillWanted) Application.Kill();
        Utils.PCall(Application.ForceCrash, CrashKind.Abort);
        Application.Exit();
    }
}
