using System;
using System.Collections.Generic;
using System.Threading;
using Engine;
using Stopwatch = System.Diagnostics.Stopwatch;

namespace Morvek.Base;

/// <summary>
/// Brings the entries of all threads into the files of their groups. A thread that logs only leaves the bytes of its entry in memory; one thread
/// of the writer's own collects and writes them.
/// </summary>
sealed class LogWriter
{
    const int MaxReports = 10;

    /// <summary>How much goes to the groups before they write it: they keep only so much, as the file of one may be blocked.</summary>
    const int MaxCollected = 2 << 20;

    /// <summary>Guards the groups' entries and files. A thread that logs takes it only when so much waits that it has to help.</summary>
    readonly object _writing = new();
    readonly ThreadLocal<ThreadEntries> _entries;
    readonly List<ThreadEntries> _threads = [];
    readonly AutoResetEvent _hasEntries = new(false);
    readonly Thread _thread;
    volatile bool _isEnding;
    /// <summary>Changes under the lock.</summary>
    bool _isPaused;

    readonly object _groupsLock = new();
    /// <summary>Sorted by name, and never changed: a new group makes a new array, so that looking one up needs no lock.</summary>
    volatile LogGroup[] _groups = [];
    volatile LogGroup? _defaultGroup;

    public LogWriter()
    {
        _entries = new ThreadLocal<ThreadEntries>(AddThread);
        _thread = new Thread(RunThread) { IsBackground = true, Name = "Log file" };
        _thread.Start();
    }

    /// <summary>Leaves an entry of the calling thread for the file of a group; without a name for the default file.</summary>
    public void Add(string? groupName, ReadOnlySpan<byte> entry)
    {
        bool hasRoom = _entries.Value!.Add(entry, GetGroup(groupName), out bool isFirst);
        if (isFirst) _hasEntries.Set();
        if (!hasRoom) Write(alsoWhilePaused: false);
    }

    /// <summary>Returns when everything logged so far is in the files, also while paused.</summary>
    public void Flush() => Write(alsoWhilePaused: true);

    /// <summary>While paused, entries wait in memory. Whatever is being written at the moment is in the files when this returns.</summary>
    public void Pause(bool pause)
    {
        lock (_writing) _isPaused = pause;
        if (!pause) _hasEntries.Set();
    }

    /// <summary>Closes the files; the next entry of a group opens its file again and goes on where it ended.</summary>
    public void CloseFiles()
    {
        lock (_writing)
        {
            foreach (LogGroup group in _groups) group.CloseFile();
        }
    }

    /// <summary>Name and file of every group so far.</summary>
    public List<KeyValuePair<string, string>> GetFiles()
    {
        var files = new List<KeyValuePair<string, string>>();
        foreach (LogGroup group in _groups) files.Add(new(group.Name, group.Path));
        return files;
    }

    /// <summary>Ends the thread, writes what is left and closes the files.</summary>
    public void End()
    {
        _isEnding = true;
        _hasEntries.Set();
        _thread.Join(1000);
        Flush();
        foreach (LogGroup group in TakeGroups())
        {
            bool wasOpen;
            lock (_writing) wasOpen = group.CloseFile();
            if (wasOpen) UDebug.Print("Logger [{0}] has exited.", group.Name);
        }
    }

    ThreadEntries AddThread()
    {
        var entries = new ThreadEntries();
        lock (_threads) _threads.Add(entries);
        return entries;
    }

    void RunThread()
    {
        LogFolders.ClearOld();
        while (!_isEnding)
        {
            _hasEntries.WaitOne();
            Write(alsoWhilePaused: false);
            // Entries that follow closely are written together: to wake this thread costs the one that logs.
            Thread.Sleep(1);
        }
    }

    void Write(bool alsoWhilePaused)
    {
        List<(LogGroup, Exception)>? failures = null;
        lock (_writing)
        {
            long now = Stopwatch.GetTimestamp();
            bool isAll;
            do
            {
                isAll = Collect(now);
                if (!_isPaused || alsoWhilePaused) WriteGroups(ref failures);
            } while (!isAll);
        }
        if (failures == null) return;
        // Only now: listeners of the console may log, or wait for somebody who does.
        foreach ((LogGroup group, Exception failure) in failures)
        {
            Debug.LogError($"The log file {group.Path} cannot be written; its entries wait in memory.");
            Debug.LogException(failure);
        }
    }

    void WriteGroups(ref List<(LogGroup Group, Exception)>? failures)
    {
        foreach (LogGroup group in _groups)
        {
            try
            {
                group.Write();
            }
            catch (Exception e)
            {
                group.CloseFile();
                if (failures?.Exists(failure => failure.Group == group) != true && group.ReportCount++ < MaxReports) (failures ??= []).Add((group, e));
            }
        }
    }

    /// <summary>
    /// Moves the entries that all threads made up to a time to their groups, in the order in which they were made. False: there were too many for
    /// one go.
    /// </summary>
    bool Collect(long now)
    {
        int bytes = 0;
        lock (_threads)
        {
            _threads.RemoveAll(static thread => thread.IsOver);
            while (true)
            {
                ThreadEntries? first = null;
                long firstTime = long.MaxValue, secondTime = long.MaxValue;
                foreach (ThreadEntries thread in _threads)
                {
                    long time = thread.NextTime;
                    if (time < firstTime) (first, firstTime, secondTime) = (thread, time, firstTime);
                    else if (time < secondTime) secondTime = time;
                }
                if (firstTime > now)
                {
                    // Entries made meanwhile may have been taken over already, without a further call to the writer.
                    if (first != null) _hasEntries.Set();
                    return true;
                }
                for (long end = Math.Min(secondTime, now); firstTime <= end; firstTime = first!.NextTime)
                {
                    bytes += first!.MoveNextToGroup();
                    if (bytes >= MaxCollected) return false;
                }
            }
        }
    }

    LogGroup GetGroup(string? name)
    {
        if (string.IsNullOrEmpty(name) || name == LogFile.DefaultLogFileName) return _defaultGroup ??= FindOrCreateGroup(LogFile.DefaultLogFileName);
        LogGroup[] groups = _groups;
        int position = Position(groups, name);
        return position >= 0 ? groups[position] : FindOrCreateGroup(LogFolders.SafeFileName(name));
    }

    LogGroup FindOrCreateGroup(string name)
    {
        lock (_groupsLock)
        {
            int position = Position(_groups, name);
            if (position >= 0) return _groups[position];
            var group = new LogGroup(name);
            _groups = [.. _groups[..~position], group, .. _groups[~position..]];
            return group;
        }
    }

    LogGroup[] TakeGroups()
    {
        lock (_groupsLock)
        {
            LogGroup[] groups = _groups;
            _groups = [];
            _defaultGroup = null;
            return groups;
        }
    }

    /// <summary>The group's index, else the complement of the index at which it belongs.</summary>
    static int Position(LogGroup[] groups, string name)
    {
        int low = 0, high = groups.Length - 1;
        while (low <= high)
        {
            int middle = (low + high) / 2;
            int order = string.CompareOrdinal(groups[middle].Name, name);
            if (order == 0) return middle;
            if (order < 0) low = middle + 1;
            else high = middle - 1;
        }
        return ~low;
    }
}
