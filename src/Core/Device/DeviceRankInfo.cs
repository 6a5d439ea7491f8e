/*
 * Ranks a device by names: the graphics processor is looked up in the first table, then the
 * processor or the model in the second, and FindRank joins both results. Each lookup tries an
 * equal name first and then the most similar one, measured by LevenshteinDistance. No table is
 * kept, so a call that needs one reads and parses it again. The mark comes from the first table
 * alone and goes back to the caller beside the rank.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;

namespace Morvek.Base;

/// <summary>
/// Tells how fast a phone is, from "A+" to "D", by two tables that ship with the game: one of graphics processors, one of models.
/// Devices that are no phones are a "B"; a phone in neither table has no rank.
/// </summary>
public static partial class DeviceRankInfo
{
    public const int Default_DeviceRank = 60, Default_DeviceLevelValue = 2;
    public const int Default_DeviceLevelScoreAPlus = 150, Default_DeviceLevelScoreA = 140, Default_DeviceLevelScoreB = 130, Default_DeviceLevelScoreC = 110;
    public const string Default_DeviceLevelName = "B";
    public const string FileName_SoCRankList = "SoCRankList.csv";
    public const string FileName_DeviceRankList = "DeviceRankList.csv";
    const double LeastSimilarity = 0.8;

    /// <summary>Vendors, whose names can stand before that of a processor.</summary>
    public static readonly string[] CPUVenders = ["Huawei", "Hisilicon", "Qualcomm", "QCOM"];

    /// <summary>
    /// The order carries meaning: the index is the level's value, from 0 for the fastest to 4 for
    /// the slowest. Taking the weaker level with Math.Max rests on it, and so does
    /// Default_DeviceLevelValue, which must stay the index of "B".
    /// </summary>
    static readonly string[] s_levels = ["A+", "A", "B", "C", "D"];

    public static int LevelNameToValue(string name, int defaultLevel)
    {
        // The comparison minds capitals, so "a" is unknown here; ReadTable turns levels to
        // capitals before they arrive.
        int value = Array.IndexOf(s_levels, name);
        return UDebug.Ensure(value >= 0, $"LevelNameToValue( '{name}' )") ? value : defaultLevel;
    }

    /// <summary>
    /// Values outside the list go to its nearest end: -3 gives "A+" and 9 gives "D".
    /// </summary>
    public static string LevelValueToName(int value, string defalueLevel = Default_DeviceLevelName) => s_levels[Math.Clamp(value, 0, s_levels.Length - 1)];

    /// <summary>"" when no table knows the device. Names that are left out are the engine's.</summary>
    public static string GetDeviceRank(string? deviceModelName = null, string? graphicsDeviceName = null, string? cpuName = null) =>
        GetDeviceRankWithMark(deviceModelName, graphicsDeviceName, cpuName).rank;

    public static (string rank, string mark) GetDeviceRankWithMark(string? deviceModelName = null, string? graphicsDeviceName = null, string? cpuName = null)
    {
        if (!Application.isMobilePlatform) return (Default_DeviceLevelName, "");
        string model = CleanModel(deviceModelName);
        string gpu = (string.IsNullOrEmpty(graphicsDeviceName) ? SystemInfo.graphicsDeviceName : graphicsDeviceName).ToLowerInvariant();
        string rank = "", mark = "";
        try
        {
            FindRank(model, gpu, TrimVendor(cpuName), ref rank, ref mark);
        }
        catch (Exception e)
        {
            // The rank by the first table still counts.
            ULogFile.Shared.instance.LogException(e);
        }
        ULogFile.Shared.instance.Log("Eval device performance rank: model = '{0}', gpu = '{1}', result = '{2}', gpu_mark = '{3}'", model, gpu,
            rank.Length == 0 ? "?" : rank, mark);
        return (rank, mark);
    }

    /// <summary>
    /// Writes through ref instead of returning, so that what the first table gave outlives an
    /// exception from the second.
    /// </summary>
    static void FindRank(string model, string gpu, string cpu, ref string rank, ref string mark)
    {
        // A missing first table ends the search, and the second is not read. One with a wrong
        // header gives an empty list instead, and the search goes on.
        if (ReadTable(FileName_SoCRankList) is not { } processors) return;
        bool isApple = SystemInfo.graphicsDeviceVendor.Equals("Apple", StringComparison.OrdinalIgnoreCase);
        (rank, mark) = RankOfGraphics(processors, gpu, isApple);
        // Apple devices are ranked by the first table alone. For others, "A" (1) from the graphics
        // and "C" (3) from the device give 3, so "C". When the graphics are unknown, the device's
        // level counts by itself.
        if (isApple || ReadTable(FileName_DeviceRankList) is not { } devices || FindDevice(devices, model, cpu) is not { } device) return;
        // The weaker of the two counts.
        rank = rank.Length == 0 ? device.Level : LevelValueToName(Math.Max(LevelNameToValue(rank, Default_DeviceLevelValue), device.LevelValue));
    }

    static string CleanModel(string? model)
    {
        if (string.IsNullOrEmpty(model)) model = Application.platform == RuntimePlatform.Android ? SystemInfo.deviceName : SystemInfo.deviceModel;
        // Cuts at the first bracket or comma, so "Tab 5 (64GB)" becomes "tab 5". One in the first
        // place cuts nothing, as no name would be left.
        if (model.AsSpan().IndexOfAny('(', ',') is > 0 and int end) model = model[..end].TrimEnd();
        return model.ToLowerInvariant();
    }

    static string TrimVendor(string? cpu)
    {
        // A processor name that is left out becomes "" and is not asked of the engine; FindDevice
        // then goes by the model.
        cpu = (cpu ?? "").ToLowerInvariant();
        string? vendor = Array.Find(CPUVenders, name => cpu.StartsWith(name, StringComparison.OrdinalIgnoreCase));
        return vendor == null ? cpu : cpu[vendor.Length..].TrimStart();
    }

    /// <summary>A row: a level, and up to three names or marks.</summary>
    sealed record Row(string Level, string First, string Second, string Third)
    {
        internal int LevelValue { get; } = LevelNameToValue(Level, Default_DeviceLevelValue);
    }

    /// <summary>The rows up to the first empty line; none when the header is another one. Null when the file is missing.</summary>
    static List<Row>? ReadTable(string fileName)
    {
        using var fallback = StreamingAssetsLoader.FallbackToBuiltinResources.Scope();
        bool builtin = false;
        string text = StreamingAssetsLoader.LoadText(fileName, ref builtin);
        if (text.Length == 0) return null;
        // Trimming also takes off the '\r' of Windows line ends and makes a line of mere spaces
        // empty, which ends the table.
        string[] lines = text.Split('\n', StringSplitOptions.TrimEntries);
        var rows = new List<Row>();
        var cells = new CsvRow();
        if (!CsvFileReader.ReadRow(lines[0], cells) || cells.Count < 3 || !"level".Equals(cells[0], StringComparison.OrdinalIgnoreCase))
        {
            ULogFile.Shared.instance.LogError("'{0}' ranks no device: its first line does not begin with 'level'", fileName);
            return rows;
        }
        foreach (string line in lines.Skip(1).TakeWhile(line => line.Length > 0))
        {
            // Rows with fewer than three cells are passed over without a message.
            if (!CsvFileReader.ReadRow(line, cells) || cells.Count < 3) continue;
            string level = cells[0]!.ToUpperInvariant();
            if (Array.IndexOf(s_levels, level) < 0)
            {
                ULogFile.Shared.instance.LogError(
                    "{0}: '{1}' in the line '{2}' is none of the levels {3}; it counts as {4}",
                    fileName, cells[0], line, string.Join(", ", s_levels), Default_DeviceLevelName);
                // The row is kept at the default level, so its device can still be found.
                level = Default_DeviceLevelName;
            }
            rows.Add(new Row(level, cells[1]!, cells[2]!, cells.Count > 3 ? cells[3]! : ""));
        }
        return rows;
    }

    /// <summary>One processor may stand in several rows; other makers' devices take the middle of them.</summary>
    static (string rank, string mark) RankOfGraphics(List<Row> rows, string gpu, bool isApple)
    {
        // An equal name wins over similar ones, even if it stands further down.
        Row? found = rows.Find(row => Same(row.Second, gpu));
        if (found == null && (found = MostSimilar(rows, row => row.Second, gpu)) != null)
            ULogFile.Shared.instance.Log("Fuzzy matching GPU name: '{0}' -> '{1}'", gpu, found.Second);
        if (found == null) return ("", "");
        if (isApple) return (found.Level, found.Third);
        // Contains at least the found row, so Min and Max have something to work on. The middle is
        // that of the two extremes, not an average, and rounds towards the faster level: "A+" (0)
        // and "C" (3) give 1, so "A".
        int[] levels = [.. rows.Skip(rows.IndexOf(found)).Where(row => Same(row.Second, found.Second)).Select(row => row.LevelValue)];
        return (LevelValueToName((levels.Min() + levels.Max()) / 2), found.Third);
    }

    static Row? FindDevice(List<Row> rows, string model, string cpu)
    {
        // A given processor name decides alone: when no row is like it, the result is null and the
        // model is not tried.
        if (cpu.Length > 0)
        {
            if (rows.Find(row => Same(row.First, cpu)) is { } exact) return exact;
            Row? similarCpu = MostSimilar(rows, row => row.First, cpu);
            if (similarCpu != null)
                ULogFile.Shared.instance.Log("Fuzzy matching cpu name: '{0}' -> '{1}', level = {2}", cpu, similarCpu.First, similarCpu.Level);
            return similarCpu;
        }
        if (model.Length == 0) return null;
        // An equal name in the third cell of any row goes before one in the second; similarity is
        // measured on the second cell only.
        if ((rows.Find(row => Same(row.Third, model)) ?? rows.Find(row => Same(row.Second, model))) is { } device) return device;
        Row? similar = MostSimilar(rows, row => row.Second, model);
        if (similar != null) ULogFile.Shared.instance.Log("Fuzzy matching device name: '{0}' -> '{1}', level = {2}", model, similar.Second, similar.Level);
        return similar;
    }

    static bool Same(string a, string b) => a.Equals(b, StringComparison.OrdinalIgnoreCase);

    static Row? MostSimilar(List<Row> rows, Func<Row, string> name, string wanted)
    {
        // Null for an empty table; among equally similar rows the first wins. Names of ten letters
        // may differ in two of them (0.8), but not in three (0.7).
        Row? best = rows.MaxBy(row => LevenshteinDistance.LevenshteinDistancePercent(wanted, name(row)));
        return best != null && LevenshteinDistance.LevenshteinDistancePercent(wanted, name(best)) >= LeastSimilarity ? best : null;
    }
}
