/*
 * Reads the rank tables and looks a device up in them, for _GetDeviceRank to make one rank of what
 * is found. ReadTable turns a file into rows, RankOfGraphics searches their second column for a
 * graphics processor, and FindDevice searches for a CPU or a model. Both lookups try equal names
 * first, then ask MostSimilar for a near one and log what it chose.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Morvek.Base;

public static partial class DeviceRankInfo
{
    /// <summary>
    /// A near name counts from 0.8 on, that value included.
    /// </summary>
    const double LeastSimilarity = 0.8;

    /// <summary>A row: a level, and up to three names or marks.</summary>
    sealed record Row(string Level, string First, string Second, string Third)
    {
        /// <summary>
        /// Worked out once per row. A level that is not in s_levels counts as 2, while Level keeps
        /// its text.
        /// </summary>
        internal int LevelValue { get; } = LevelNameToValue(Level, Default_DeviceLevelValue);
    }

    /// <summary>The rows up to the first empty line, none under another head. Null when the file is missing.</summary>
    static List<Row>? ReadTable(string fileName)
    {
        using var fallback = StreamingAssetsLoader.FallbackToBuiltinResources.Scope();
        bool builtin = false;
        string text = StreamingAssetsLoader.LoadText(fileName, ref builtin);
        if (text.Length == 0) return null;
        string[] lines = text.Split('\n', StringSplitOptions.TrimEntries);
        var rows = new List<Row>();
        var cells = new CsvRow();
        // A byte order mark is not white space, so it outlives the trimming above and would spoil
        // the comparison with "level". A wrong head gives an empty list, not null, so
        // _GetDeviceRank still goes on to the second table.
        if (!CsvFileReader.ReadRow(lines[0].TrimStart('\uFEFF'), cells) || cells.Count < 3 || !"level".Equals(cells[0], StringComparison.OrdinalIgnoreCase)) return rows;
        foreach (string line in lines.Skip(1).TakeWhile(line => line.Length > 0))
        {
            // Rows with fewer than three cells are passed over. The level must be upper case, as
            // LevelNameToValue compares exactly.
            if (CsvFileReader.ReadRow(line, cells) && cells.Count >= 3) rows.Add(new Row(cells[0]!.ToUpperInvariant(), cells[1]!, cells[2]!, cells.Count > 3 ? cells[3]! : ""));
        }
        return rows;
    }

    /// <summary>One processor may stand in several rows; other makers' devices take the middle of them.</summary>
    static (string rank, string mark) RankOfGraphics(List<Row> rows, string gpu, bool isApple)
    {
        Row? found = rows.Find(row => Same(row.Second, gpu));
        if (found == null && (found = MostSimilar(rows, row => row.Second, gpu)) != null)
            ULogFile.Shared.instance.Log("Fuzzy matching GPU name: '{0}' -> '{1}'", gpu, found.Second);
        if (found == null) return ("", "");
        if (isApple) return (found.Level, found.Third);
        // Levels 1 and 3 give 2, which is "B"; 1 and 2 give 3 / 2 = 1, so a half goes to the
        // faster side.
        int[] levels = [.. rows.Skip(rows.IndexOf(found)).Where(row => Same(row.Second, found.Second)).Select(row => row.LevelValue)];
        return (LevelValueToName((levels.Min() + levels.Max()) / 2), found.Third);
    }

    static Row? FindDevice(List<Row> rows, string model, string cpu)
    {
        // A given CPU decides alone: if no row is near enough the answer is null, and the model is
        // not tried.
        if (cpu.Length > 0)
        {
            if (rows.Find(row => Same(row.First, cpu)) is { } exact) return exact;
            Row? similarCpu = MostSimilar(rows, row => row.First, cpu);
            if (similarCpu != null) ULogFile.Shared.instance.Log("Fuzzy matching cpu name: '{0}' -> '{1}', level = {2}", cpu, similarCpu.First, similarCpu.Level);
            return similarCpu;
        }
        // An equal name in the third column of any row wins over one in the second.
        if ((rows.Find(row => Same(row.Third, model)) ?? rows.Find(row => Same(row.Second, model))) is { } device) return device;
        Row? similar = MostSimilar(rows, row => row.Second, model);
        if (similar != null) ULogFile.Shared.instance.Log("Fuzzy matching device name: '{0}' -> '{1}', level = {2}", model, similar.Second, similar.Level);
        return similar;
    }

    static bool Same(string a, string b) => a.Equals(b, StringComparison.OrdinalIgnoreCase);

    static Row? MostSimilar(List<Row> rows, Func<Row, string> name, string wanted)
    {
        // MaxBy gives null for an empty table.
        Row? best = rows.MaxBy(row => LevenshteinDistance.LevenshteinDistancePercent(wanted, name(row)));
        return best != null && LevenshteinDistance.LevenshteinDistancePercent(wanted, name(best)) >= LeastSimilarity ? best : null;
    }
}
