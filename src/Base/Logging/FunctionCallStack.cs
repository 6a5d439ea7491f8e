using System;
using System.Collections.Generic;
using System.Threading;
using Engine;

namespace Morvek.Base;

/// <summary>
/// The regions of code that run at the moment, as the code itself tells with <see cref="FunctionCallStackScope"/>: for reports
/// of what went wrong, and where a thread is stuck.
/// </summary>
public sealed class FunctionCallStack
{
    const string Dashes = "-------------------------------------------------------------------";

    static readonly FunctionCallStack s_sharedInstance = new();
    [ThreadStatic] static Regions? s_ofThisThread;

    readonly List<Regions> _threads = [];

    public static FunctionCallStack sharedInstance => s_sharedInstance;

    internal static Regions OfThisThread => s_ofThisThread ??= s_sharedInstance.AddThread();

    Regions AddThread()
    {
        var regions = new Regions();
        lock (_threads)
        {
            _threads.RemoveAll(static thread => thread.IsOver);
            _threads.Add(regions);
        }
        return regions;
    }

    internal void Clear()
    {
        lock (_threads) _threads.ForEach(static thread => thread.Clear());
    }

    /// <summary>The regions of all threads, the youngest first.</summary>
    GlobalBuffer<Info> GetRegions()
    {
        GlobalBuffer<Info> all = GlobalBuffer<Info>.Get();
        lock (_threads)
        {
            foreach (Regions thread in _threads) thread.CopyTo(all);
        }
        all.Sort(static (a, b) => b.guid.CompareTo(a.guid));
        return all;
    }

    /// <summary>A predicate that fails counts as false.</summary>
    public bool Exists(Predicate<Info>? match)
    {
        if (match == null) return false;
        using GlobalBuffer<Info> regions = GetRegions();
        return regions.FindLastIndex(region => Matches(match, region)) >= 0;
    }

    static bool Matches(Predicate<Info> match, in Info region)
    {
        try
        {
            return match(region);
        }
        catch (Exception)
        {
            return false;
        }
    }

    public bool HasAnyExtraInfo() => HasAnyExtraInfo(out _);

    /// <summary>The extra text of the youngest region that has one.</summary>
    public bool HasAnyExtraInfo(out string? extra)
    {
        using GlobalBuffer<Info> regions = GetRegions();
        extra = regions.Find(static region => !string.IsNullOrEmpty(region.extra)).extra;
        return extra != null;
    }

    /// <summary>The regions as text, the youngest first; "" when none runs.</summary>
    public string Dump(bool compact)
    {
        using GlobalBuffer<Info> regions = GetRegions();
        if (regions.Count == 0) return "";
        var text = new TextBuilder();
        text.AppendFormat(compact ? "FunctionCallStack dump: " : "{0}{1}FunctionCallStack dump:{1}{0}{1}", Dashes, Environment.NewLine);
        foreach (Info region in regions) Append(ref text, region, compact);
        text.AppendFormat(compact ? "{1}" : "{0}{1}", Dashes, Environment.NewLine);
        string dump = text.ToString();
        text.Dispose();
        return dump;
    }

    static void Append(ref TextBuilder text, in Info region, bool compact)
    {
        string line = Environment.NewLine;
        text.AppendFormat(region.id == 0 ? "{0}:({1}){3}" : "{0}:({1}), id = {2}{3}", region.path, region.line, region.id, line);
        if (string.IsNullOrEmpty(region.extra)) return;
        if (region.extra.IndexOf('\n') > 0)
        {
            text.AppendFormat("    [EXTRA]:{0}", line);
            foreach (string piece in region.extra.Split('\n')) text.AppendFormat("        {0}{1}", piece, line);
        }
        else text.AppendFormat(compact ? "    [EXTRA]: {0}{1}" : "    [EXTRA]:{1}        {0}{1}", region.extra, line);
    }

    /// <summary>One region of code that runs.</summary>
    public struct Info
    {
        public string? path;
        public int line;
        /// <summary>0 for none.</summary>
        public int id;
        /// <summary>The scope that the region belongs to; later ones have higher numbers.</summary>
        public int guid;
        public string? extra;
    }

    /// <summary>The regions of one thread, the youngest last. Locked, since any thread may dump them.</summary>
    internal sealed class Regions
    {
        const int MaxCount = 256;

        readonly Thread _thread = Thread.CurrentThread;
        readonly List<Info> _stack = [];

        public bool IsOver => !_thread.IsAlive;

        public void Push(in Info region)
        {
            lock (_stack) _stack.Add(region);
        }

        /// <summary>Takes the youngest region off if it is this one. False when so many were left behind that something is wrong.</summary>
        public bool Pop(int guid)
        {
            lock (_stack)
            {
                if (_stack.Count > 0 && _stack[^1].guid == guid) _stack.RemoveAt(_stack.Count - 1);
                return _stack.Count <= MaxCount;
            }
        }

        public bool Remove(int guid)
        {
            lock (_stack)
            {
                int index = _stack.Count - 1;
                while (index >= 0 && _stack[index].guid != guid) index--;
                if (index >= 0) _stack.RemoveAt(index);
                return index >= 0;
            }
        }

        public void CopyTo(List<Info> all)
        {
            lock (_stack) all.AddRange(_stack);
        }

        public void Clear()
        {
            lock (_stack) _stack.Clear();
        }
    }
}
