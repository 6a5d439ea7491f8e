using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;
using System.Text;

namespace Morvek.Base;

partial class CsvFile
{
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
            if (_cell.Count > 0) EndCell();
            return _table;
        }

        /// <summary>Gives the place of the closing quote, or of the end. A quote among the last two bytes always closes.</summary>
        int ReadQuoted(int i)
        {
            int quotes = 1;
            byte before = 0;
            for (; i < _text.Length; i++)
            {
                byte b = _text[i];
                if (b == '"')
                {
                    quotes++;
                    if (quotes % 2 == 0 && (i + 2 >= _text.Length || _text[i + 1] != '"')) return i;
                    if (quotes % 2 != 0 && before == '"')
                    {
                        _cell.Add(b);
                        before = 0;
                        continue;
                    }
                }
                else if (b == '\n' && escapeNewline) _cell.AddRange("\\n"u8);
                else if (b != '\r') _cell.Add(b);
                before = b;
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
