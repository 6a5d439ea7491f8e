using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Runtime.InteropServices;
using System.Text;

namespace Morvek.Base;

/// <summary>Tables as text, one row a line, cells between commas. A cell in quotes may hold commas, lines, and quotes written twice.</summary>
public static class CsvFile
{
    static ReadOnlySpan<byte> ByteOrderMark => [0xEF, 0xBB, 0xBF];

    /// <param name="escapeNewline">Lines inside a cell become backslash and n.</param>
    /// <param name="utf8">False takes each byte as one character; a file with a byte-order mark is UTF-8 whatever is said.</param>
    public static List<List<string?>> Load(string filePath, bool escapeNewline = false, bool? utf8 = null)
    {
        using var file = File.OpenRead(filePath);
        return Load(file, escapeNewline, utf8);
    }

    public static List<List<string?>> Load(Stream fs, bool escapeNewline = false, bool? utf8 = null)
    {
        fs.Position = 0;
        byte[] content = new byte[fs.Length];
        fs.ReadExactly(content);
        ReadOnlySpan<byte> text = content;
        bool isMarked = text.StartsWith(ByteOrderMark);
        return new Parser(isMarked ? text[ByteOrderMark.Length..] : text, escapeNewline, isMarked || (utf8 ?? true)).Read();
    }

    public static void Save(string filePath, List<List<string?>?>? table, bool escapeNewline = false, bool utf8 = true, bool withBOM = false) =>
        FileUtils.MakeFile(filePath, overwrite: true, unfinished =>
        {
            using var file = File.Create(unfinished);
            Save(file, table, escapeNewline, utf8, withBOM);
        });

    static void Save(Stream file, List<List<string?>?>? table, bool escapeNewline, bool utf8, bool withBOM)
    {
        using var buffer = new BufferedStream(file);
        if (utf8 && withBOM) buffer.Write(ByteOrderMark);
        foreach (List<string?>? row in table ?? [])
        {
            if (row == null) continue;
            for (int i = 0; i < row.Count; i++)
            {
                if (i > 0) buffer.WriteByte((byte)',');
                WriteCell(buffer, row[i] ?? "", escapeNewline, utf8);
            }
            buffer.Write(Encoding.ASCII.GetBytes(Environment.NewLine));
        }
    }

    static void WriteCell(Stream file, string cell, bool escapeNewline, bool utf8)
    {
        bool isQuoted = cell.AsSpan().ContainsAny(CsvRow.Separators);
        if (isQuoted) file.WriteByte((byte)'"');
        // Without UTF-8 a character gives its low byte.
        foreach (byte b in utf8 ? Encoding.UTF8.GetBytes(cell) : [.. cell.Select(static c => (byte)c)])
        {
            if (b == '"') file.Write("\"\""u8);
            else if (b == '\n' && escapeNewline) file.Write("\\n"u8);
            else file.WriteByte(b);
        }
        if (isQuoted) file.WriteByte((byte)'"');
    }

    ref struct Parser(ReadOnlySpan<byte> text, bool escapeNewline, bool utf8)
    {
        readonly ReadOnlySpan<byte> _text = text;
        readonly List<List<string?>> _table = [];
        readonly List<byte> _cell = new(256);
        List<string?>? _row;
        int _widest;

        internal List<List<string?>> Read()
        {
            for (int i = 0; i < _text.Length; i++)
            {
                switch (_text[i])
                {
                    case (byte)'\n':
                        EndCell();
                        _row = null;
                        break;
                    case (byte)'\r': break;
                    case (byte)',': EndCell(); break;
                    case (byte)'"': i = ReadQuoted(i + 1); break;
                    default: _cell.Add(_text[i]); break;
                }
            }
            if (_cell.Count > 0 || _row != null) EndCell();
            return _table;
        }

        /// <summary>Gives the place of the closing quote, or of the end. A quote among the last two bytes always closes.</summary>
        int ReadQuoted(int i)
        {
            for (; i < _text.Length; i++)
            {
                byte b = _text[i];
                if (b == '"')
                {
                    bool isDoubled = i + 2 < _text.Length && _text[i + 1] == '"';
                    if (!isDoubled) return i;
                    _cell.Add(b);
                    i++;
                }
                else if (b == '\n' && escapeNewline) _cell.AddRange("\\n"u8);
                else if (b != '\r') _cell.Add(b);
            }
            return i;
        }

        void EndCell()
        {
            if (_row == null) _table.Add(_row = new List<string?>(_widest));
            _row.Add((utf8 ? Encoding.UTF8 : Encoding.Latin1).GetString(CollectionsMarshal.AsSpan(_cell)));
            _widest = Math.Max(_widest, _row.Count);
            _cell.Clear();
        }
    }
}
