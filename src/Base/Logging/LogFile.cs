using System;
using System.Collections.Generic;
using System.Threading;
using Engine;

namespace Morvek.Base;

/// <summary>
/// Writes log entries to the files of this run, one file per group. Callers only leave the bytes of their entries in memory; one
/// thread writes.
/// </summary>
public partial class LogFile : IDisposable
{
    volatile bool m_willExit;
    volatile bool m_enable = true;
    /// <summary>Changes under the lock of the writer.</summary>
    bool m_paused;
    volatile bool m_disposed;

    public LogFile()
    {
        Debug.Log("Create file logger with thread.");
        _ = RunFolder;
        m_entries = new ThreadLocal<ThreadEntries>(AddThread);
        m_workThread = new Thread(TaskFun) { IsBackground = true, Name = "Log file" };
        m_workThread.Start();
        AppDomain.CurrentDomain.ProcessExit += FlushAtExit;
        AppDomain.CurrentDomain.UnhandledException += FlushAtExit;
    }

    /// <summary>
    /// Called on the logging thread for every entry. A listener that fails keeps those after it from seeing the entry; the entry
    /// is written all the same.
    /// </summary>
    public static event Action<EngineLogArgs>? logHook;

    public static void ResetLogHook() => logHook = null;

    public bool disposed => m_disposed;

    void FlushAtExit(object? sender, EventArgs e) => Flush();

    /// <summary>Does nothing: the logger has a thread of its own.</summary>
    public void Step(long maxSystemTicks) { }

    /// <summary>While paused, entries wait in memory. Whatever is being written at the moment is in the files when this returns.</summary>
    public void Pause(bool pause)
    {
        lock (m_writing) m_paused = pause;
        if (!pause) m_event.Set();
    }

    /// <summary>Closes the files; the next entry of a group opens its file again and goes on where it ended.</summary>
    public void CloseStreams()
    {
        lock (m_writing)
        {
            foreach (Group group in m_groups) group.CloseStream();
        }
    }

    /// <summary>Name and file of every group so far.</summary>
    public List<KeyValuePair<string, string>> GetCurrentLogFiles()
    {
        var files = new List<KeyValuePair<string, string>>();
        foreach (Group group in m_groups) files.Add(new(group.groupName, group.outputFilePath));
        return files;
    }

    /// <summary>Writes what is left and closes the files. Entries made from now on are dropped.</summary>
    public void Exit()
    {
        m_enable = false;
        m_willExit = true;
        m_event.Set();
        m_workThread.Join(1000);
        Flush();
        foreach (Group group in TakeGroups())
        {
            bool wasOpen;
            lock (m_writing) wasOpen = group.CloseStream();
            if (wasOpen) UDebug.Print("Logger [{0}] has exited.", group.groupName);
        }
    }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        if (m_disposed) return;
        m_disposed = true;
        Exit();
        AppDomain.CurrentDomain.ProcessExit -= FlushAtExit;
        AppDomain.CurrentDomain.UnhandledException -= FlushAtExit;
    }
}
