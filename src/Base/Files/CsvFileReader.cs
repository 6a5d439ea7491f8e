using System;
using System.IO;

namespace Morvek.Base;

/// <summary>Reads a table line by line; cells cannot span lines.</summary>
public class CsvFileReader(Stream stream) : StreamReader(stream)
{
    /// <summary>Passes by empty lines. False at the end of the file.</summary>
    public bool ReadRow(CsvRow row)
    {
        string? line = ReadLine();
        while (line == "") line = ReadLine();
        return ReadRow(line, row);
    }

    /// <summary>False for a missing or empty line, which leaves the cells as they were.</summary>
    public static bool ReadRow(string? line, CsvRow row)
    {
        row.LineText = line;
        if (string.IsNullOrEmpty(line)) return false;
        int count = 0;
        // Behind a comma at the end there is one more cell.
        for (int i = 0; i <= line.Length; i++)
        {
            string cell = i < line.Length && line[i] == '"' ? ReadQuoted(line, ref i) : ReadPlain(line, ref i);
            if (count < row.Count) row[count] = cell;
            else row.Add(cell);
            count++;
        }
        row.RemoveRange(count, row.Count - count);
        return row.Count > 0;
    }

    static string ReadPlain(string line, ref int i)
    {
        int start = i;
        i = EndOfCell(line, i);
        return line[start..i];
    }

    static string ReadQuoted(string line, ref int i)
    {
        int start = ++i;
        while (i < line.Length && (line[i] != '"' || (i + 1 < line.Length && line[i + 1] == '"'))) i += line[i] == '"' ? 2 : 1;
        string cell = line[start..Math.Min(i, line.Length)].Replace("\"\"", "\"");
        i = EndOfCell(line, i);
        return cell;
    }

    static int EndOfCell(string line, int i) => i < line.Length && line.IndexOf(',', i) is >= 0 and int comma ? comma : line.Length;
}
