/*
 * Gives the downloader platform lookups, folder creation, file digests, readable sizes and JSON
 * reading, as static methods that do not call each other.
 */
using System;
using System.Globalization;
using System.IO;
using Engine;
using Morvek.Core;

namespace Morvek.Modules.Downloader;

public static class Utility
{
    /// <summary>
    /// Largest first, as FormatBytes takes the first unit that fits; each index must match the one
    /// in s_byteUnitsNames.
    /// </summary>
    static readonly double[] s_byteUnits = [1 << 30, 1 << 20, 1 << 10, 1];
    static readonly string[] s_byteUnitsNames = ["GB", "MB", "KB", "B"];

    public static Platform GetPlatform() => Application.platform switch
    {
        RuntimePlatform.OSXPlayer => Platform.OSX,
        RuntimePlatform.WindowsPlayer => Platform.Windows,
        RuntimePlatform.LinuxPlayer => Platform.Linux,
        RuntimePlatform.IPhonePlayer => Platform.iOS,
        RuntimePlatform.Android => Platform.Android,
        RuntimePlatform.WebGLPlayer => Platform.WebGL,
        _ => Platform.Default,
    };

    public static string GetProtocol() => Application.platform switch
    {
        RuntimePlatform.OSXPlayer or RuntimePlatform.IPhonePlayer => "file://",
        RuntimePlatform.WindowsPlayer => "file:///",
        _ => "",
    };

    public static void CreateDirectoryIfNecessary(string path)
    {
        // A bare file name has an empty folder and a root has null; both are skipped, as
        // CreateDirectory throws on them.
        if (Path.GetDirectoryName(path) is { Length: > 0 } folder) Directory.CreateDirectory(folder);
    }

    public static string ComputeHash(string filename) => NativeAPI.HashFileMD5(filename);
    public static string ToHash(byte[] data) => Convert.ToHexStringLower(data);

    public static string FormatBytes(ulong bytes)
    {
        // For 1536 the first unit that is not larger is 1024, at index 2, which gives "1.5 KB".
        // Only 0 finds no unit.
        int unit = Array.FindIndex(s_byteUnits, unit => unit <= bytes);
        return unit < 0 ? "0 B" : string.Format(CultureInfo.InvariantCulture, "{0:##.##} {1}", bytes / s_byteUnits[unit], s_byteUnitsNames[unit]);
    }

    /// <summary>Null for a text that cannot be read; the log says why.</summary>
    public static T? LoadFromJson<T>(string json) where T : class
    {
        try
        {
            return RecordJson.Read<T>(json);
        }
        catch (Exception e)
        {
            // The exception ends here, so callers must check for null.
            Logger.E(e.Message);
            return null;
        }
    }
}
