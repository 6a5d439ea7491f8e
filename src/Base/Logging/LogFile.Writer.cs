using System;
using System.Collections.Generic;
using System.Threading;
using Engine;
using Stopwatch = System.Diagnostics.Stopwatch;

namespace Morvek.Base;

// One lock for everything behind the threads' own entries: collecting them, the groups' lists and the files. Who only logs never
// takes it, unless so much waits that the thread has to help.
partial class LogFile
{
    const int MaxReports = 10;

    readonly object m_writing = new();
    readonly ThreadLocal<ThreadEntries> m_entries;
    readonly List<ThreadEntries> m_threads = [];
    readonly AutoResetEvent m_event = new(false);
    readonly Thread m_workThread;

    ThreadEntries AddThread()
    {
        var entries = new ThreadEntries();
        lock (m_threads) m_threads.Add(entries);
        return entries;
    }

    void TaskFun()
    {
        ClearOldLogs();
        while (!m_willExit)
        {
            m_event.WaitOne();
            Write(alsoWhilePaused: false);
            // Entries that follow closely are written together: to wake this thread costs the one that logs.
            Thread.Sleep(1);
        }
    }

    void Enqueue(Group group, ReadOnlySpan<byte> entry)
    {
        bool hasRoom = m_entries.Value!.Add(entry, group, out bool isFirst);
        if (isFirst) m_event.Set();
        if (!hasRoom) Write(alsoWhilePaused: false);
    }

    /// <summary>Returns when everything logged so far is in the files, also while paused.</summary>
    public void Flush() => Write(alsoWhilePaused: true);

    void Write(bool alsoWhilePaused)
    {
        List<(Group, Exception)>? failures = null;
        lock (m_writing)
        {
            Collect();
            if (m_paused && !alsoWhilePaused) return;
            foreach (Group group in m_groups)
            {
                try
                {
                    group.ToFile();
                }
                catch (Exception e)
                {
                    group.CloseStream();
                    if (group.m_ioErrorCount++ < MaxReports) (failures ??= []).Add((group, e));
                }
            }
        }
        if (failures == null) return;
        // Only now: listeners of the console may log, or wait for somebody who does.
        foreach ((Group group, Exception failure) in failures)
        {
            Debug.LogError($"The log file {group.outputFilePath} cannot be written; its entries wait in memory.");
            Debug.LogException(failure);
        }
    }

    /// <summary>Moves the entries that all threads made up to now to their groups, in the order in which they were made.</summary>
    void Collect()
    {
        long now = Stopwatch.GetTimestamp();
        lock (m_threads)
        {
            m_threads.RemoveAll(static thread => thread.IsOver);
            while (true)
            {
                ThreadEntries? first = null;
                long firstTime = long.MaxValue, secondTime = long.MaxValue;
                foreach (ThreadEntries thread in m_threads)
                {
                    long time = thread.NextTime;
                    if (time < firstTime) (first, firstTime, secondTime) = (thread, time, firstTime);
                    else if (time < secondTime) secondTime = time;
                }
                if (firstTime > now)
                {
                    // Entries made meanwhile may have been taken over already, without a further call to the writer.
                    if (first != null) m_event.Set();
                    return;
                }
                for (long end = Math.Min(secondTime, now); firstTime <= end; firstTime = first!.NextTime) first!.MoveNextToGroup();
            }
        }
    }
}
