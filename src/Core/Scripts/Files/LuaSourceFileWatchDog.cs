using System.Collections.Generic;
using System.IO;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Tells whether a script file must be read again.</summary>
public sealed class LuaSourceFileWatchDog
{
    readonly Dictionary<string, long> _fileStamps = [];

    /// <summary>While the console log is on, always: somebody may be working on the scripts.</summary>
    public bool FileHasChanged(string fullPath) => UDebug.enabled;

    /// <summary>False: there is no such file.</summary>
    public bool CacheFileTimeStamp(string fullPath)
    {
        if (!File.Exists(fullPath)) return false;
        _fileStamps[fullPath] = File.GetLastWriteTimeUtc(fullPath).ToFileTimeUtc();
        return true;
    }
}
