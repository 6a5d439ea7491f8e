using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using System.Threading;
using Morvek.Base;

namespace Morvek.NativeCore;

/// <summary>
/// Answers the library when it asks for disk space, by the number of the use. Others register and fetch the table by the name of this class.
/// </summary>
public static class DiskSpaceRequireHandler
{
    const int Go = 1, Refuse = 0;
    const int LongWait = 250;

    static readonly Lock s_mtxRequireDisk = new();
    static readonly DLLAPI.RequireDiskSpaceHook s_hook = _RequireDiskSpaceHook;
    static List<FRequireDiskBind>? s_func_RequireDiskSpaces;

    static readonly Func<string, long> s_func_GetDiskFreeSpace = GetDiskFreeSpace;
    static readonly Func<string> s_func_GetRemovableDiskPath = GetRemovableDiskPath;
    static volatile bool s_isValid_GetDiskFreeSpace = true, s_isValid_GetRemovableDiskPath = true;

    static DiskSpaceRequireHandler()
    {
        LogFile log = ULogFile.Shared.instance;
        log.Log("DiskSpaceRequireHandler Setup.");
        try
        {
            if (DLLAPI.Morvek_SetupRequireDiskSpaceHook(s_hook) == 1) log.Log("DiskSpaceRequireHandler Setup OK.");
        }
        catch (Exception e)
        {
            log.Log("DiskSpaceRequireHandler Setup failed: {0}", e);
        }
    }

    /// <summary>Numbers of uses; the program's own begin at 10.</summary>
    public enum EDiskRequreUsage { EDRU_Undefine = 0, EDRU_UserDefineBegin = 10 }

    public sealed class FRequireDiskBind
    {
        public Func<int, nint, int>? f;
        public int usage;
    }

    public static object[] GetInterfaces() => [s_func_GetDiskFreeSpace, s_func_GetRemovableDiskPath];

    public static void RegisterRequireDiskSpaceHook(int usage, Func<int, nint, int>? f)
    {
        if (usage < 1 || f == null) return;
        using (Wait())
        {
            s_func_RequireDiskSpaces ??= [];
            FRequireDiskBind? bind = s_func_RequireDiskSpaces.Find(b => b.usage == usage);
            if (bind == null) s_func_RequireDiskSpaces.Add(bind = new FRequireDiskBind { usage = usage });
            bind.f = f;
        }
        ULogFile.Shared.instance.Log("RegisterRequireDiskSpaceHook usage:{0} {1}", usage, f);
    }

    public static void UnregisterRequireDiskSpaceHook(int usage, Func<int, nint, int>? f)
    {
        if (usage < 1 || f == null) return;
        using (Wait())
        {
            FRequireDiskBind? bind = s_func_RequireDiskSpaces?.Find(b => b.usage == usage && b.f == f);
            if (bind != null) bind.f = null;
        }
        ULogFile.Shared.instance.Log("UnregisterRequireDiskSpaceHook usage:{0} {1}", usage, f);
    }

    public static void ResetRequireDiskSpaceHook()
    {
        LogFile log = ULogFile.Shared.instance;
        try
        {
            List<FRequireDiskBind>? old;
            using (Wait()) (old, s_func_RequireDiskSpaces) = (s_func_RequireDiskSpaces, []);
            int count = old?.FindAll(b => b.f != null).Count ?? 0;
            if (DLLAPI.Morvek_SetupRequireDiskSpaceHook(s_hook) == 1) log.Log("ResetRequireDiskSpaceHook OK: invocation list size: {0}", count);
        }
        catch (Exception e)
        {
            log.Log("ResetRequireDiskSpaceHook failed: {0}", e);
        }
    }

    /// <summary>Free bytes where the path lies. Unknown counts as unlimited, a library that failed once as full.</summary>
    public static long GetDiskFreeSpace(string? path)
    {
        if (!s_isValid_GetDiskFreeSpace) return 0;
        try
        {
            ulong free = (ulong)NativePath.Call(path ?? "", 0, static (p, _) => DLLAPI.Morvek_GetDiskFreeSpace(p));
            return (long)Math.Min(free, long.MaxValue);
        }
        catch (Exception e)
        {
            s_isValid_GetDiskFreeSpace = false;
            ULogFile.Shared.instance.LogException(e);
            return 0;
        }
    }

    public static string GetRemovableDiskPath()
    {
        if (!s_isValid_GetRemovableDiskPath) return "";
        try
        {
            return NativeCommon.PtrToStringAnsi(DLLAPI.Morvek_GetRemovableDiskPath());
        }
        catch (Exception e)
        {
            s_isValid_GetRemovableDiskPath = false;
            ULogFile.Shared.instance.LogException(e);
            return "";
        }
    }

    /// <summary>Called by the library, on the thread that is about to write. Only a registered answer can stop it.</summary>
    public static int _RequireDiskSpaceHook(int usage, int size, nint context)
    {
        if (usage < 1) return Go;
        try
        {
            using (Wait())
            {
                return s_func_RequireDiskSpaces?.Find(b => b.usage == usage)?.f is { } f ? Ask(f, size, context) : Go;
            }
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return Go;
        }
    }

    static int Ask(Func<int, nint, int> f, int size, nint context)
    {
        try
        {
            return f(size, context) > 0 ? Go : Refuse;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogError("{0}\n{1}", context, e);
            return Refuse;
        }
    }

    /// <summary>Takes the lock; a wait that lasts is told in the log, as a registered answer may be blocking everybody.</summary>
    static Held Wait([CallerMemberName] string member = "", [CallerLineNumber] int line = 0)
    {
        if (s_mtxRequireDisk.TryEnter(LongWait)) return default;
        int thread = Environment.CurrentManagedThreadId;
        ULogFile.Shared.instance.LogWarning("RequireDiskHandler wait overtime! {0} {1} thread:{2}", member, line, thread);
        s_mtxRequireDisk.Enter();
        ULogFile.Shared.instance.LogWarning("RequireDiskHandler acquired lock. {0}", thread);
        return default;
    }

    readonly ref struct Held
    {
        public void Dispose() => s_mtxRequireDisk.Exit();
    }
}
