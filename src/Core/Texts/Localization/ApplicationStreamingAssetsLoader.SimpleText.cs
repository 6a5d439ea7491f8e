/*
 * Translates short Chinese texts with a CSV table that is read at the first lookup and then kept
 * in a static field. GetLocalizedText asks GetData, which hands out the kept dictionary or has
 * ReadData load it: Read decodes the bytes, Fill splits them into lines, and ReadText turns a row
 * into a Text under its Chinese key, guided by the languages that ReadHeader found in the first
 * line. Exceptions while loading are caught and logged, and a lookup without a result gives back
 * the source text.
 */
using System;
using System.Collections.Generic;
using System.Text;
using Morvek.Localization;

namespace Morvek.Base;

public static partial class ApplicationStreamingAssetsLoader
{
    /// <summary>
    /// The few texts that the loading screen shows before the game's own text tables are there. Callers write them in Chinese; the
    /// table "SimpleText.csv" holds a column for each language.
    /// </summary>
    public static class SimpleText
    {
        public const string FileName = "SimpleText.csv";

        static readonly string[] s_newLine = ["\n", "\r\n", "\r"];
        /// <summary>
        /// While texts is null, nothing has been read yet; an empty dictionary means that reading
        /// was tried and gave no texts.
        /// </summary>
        static Data s_data;

        /// <summary>
        /// A copy of this struct shares the dictionary, so rows that Fill adds through one copy
        /// appear in the kept one too.
        /// </summary>
        public struct Data
        {
            public Dictionary<string, Text> texts;
        }

        public sealed class Text
        {
            public string? key;
            /// <summary>The language of <see cref="value"/>, the first translation that was found.</summary>
            public int language;
            public string? value;
            /// <summary>Further translations; the index is the language's value.</summary>
            public List<string?>? extra;
        }

        /// <summary>The text itself, with no language, where there is no translation.</summary>
        public static (Language, string) GetLocalizedText(string? sourceAsKey, Language language)
        {
            Data data = default;
            if (sourceAsKey != null && language != Language.NotSet && GetData(ref data) && data.texts.TryGetValue(sourceAsKey, out Text? text))
            {
                // An empty translation counts as none. A request for zh ends at the last return,
                // because that column fills the key alone: the source text comes back with NotSet.
                int index = (int)language;
                if (text.extra != null && (uint)index < (uint)text.extra.Count && text.extra[index] is { Length: > 0 } other) return (language, other);
                if (index == text.language && text.value is { Length: > 0 } value) return (language, value);
            }
            return (Language.NotSet, sourceAsKey ?? "");
        }

        /// <summary>
        /// False when the first read fails or finds an empty file. Later calls find the dictionary
        /// already set and return true, even if it is empty.
        /// </summary>
        public static bool GetData(ref Data data)
        {
            try
            {
                return ReadData(ref data);
            }
            catch (Exception e)
            {
                ULogFile.Shared.instance.LogException(e);
                return false;
            }
        }

        static bool ReadData(ref Data data)
        {
            if (s_data.texts != null)
            {
                data = s_data;
                return true;
            }
            // Set before it is filled, so that a damaged file is not read again for every text.
            s_data.texts = new Dictionary<string, Text>(StringComparer.Ordinal);
            data = s_data;
            if (Read() is not { } content) return false;
            Fill(content, data.texts);
            return content.Length > 0;
        }

        static string? Read()
        {
            using var fallback = StreamingAssetsLoader.FallbackToBuiltinResources.Scope();
            bool builtin = false;
            (int length, byte[]? bytes) = StreamingAssetsLoader.LoadBytes(FileName, ref builtin, false, true);
            if (bytes == null) return null;
            ReadOnlySpan<byte> content = bytes.AsSpan(0, length);
            // A byte order mark left in place would become part of the first cell, and Fill would
            // refuse the table because that cell no longer equals "zh".
            if (content.StartsWith(Encoding.UTF8.Preamble)) content = content[Encoding.UTF8.Preamble.Length..];
            return Encoding.UTF8.GetString(content);
        }

        static void Fill(string content, Dictionary<string, Text> texts)
        {
            // Lines are cut before the CSV reader sees them, so a line break inside a quoted cell
            // would end the row. Blank lines drop out.
            string[] lines = content.Split(s_newLine, StringSplitOptions.RemoveEmptyEntries);
            var row = new CsvRow();
            if (lines.Length < 2 || !CsvFileReader.ReadRow(lines[0], row) || row[0] != nameof(Language.zh))
            {
                // An error while the game starts lets the next update compare the files with the server's.
                ULogFile.Shared.instance.LogError("'{0}' holds no texts: its first line does not begin with '{1}'", FileName, nameof(Language.zh));
                return;
            }
            // Must run while the row still holds the first line, as the loop below reads the next
            // lines into the same object.
            Language[] columns = ReadHeader(row);
            for (int i = 1; i < lines.Length; i++)
            {
                if (!CsvFileReader.ReadRow(lines[i], row)) continue;
                Text text = ReadText(row, columns);
                // Of several rows with the same key the last one wins; a row without a key is
                // dropped.
                if (!string.IsNullOrEmpty(text.key)) texts[text.key] = text;
            }
        }

        static Language[] ReadHeader(CsvRow row)
        {
            var columns = new Language[row.Count];
            for (int i = 0; i < columns.Length; i++)
            {
                if (EnumInt32<Language>.TryParse(row[i] ?? "", out columns[i], StringComparison.Ordinal) && columns[i] != Language.NotSet) continue;
                ULogFile.Shared.instance.LogError("Invalid language name '{0}' has been found in column {1}", row[i], i + 1);
            }
            return columns;
        }

        /// <summary>
        /// Empty cells are overwritten until a translation is found. With columns zh, en, fr and
        /// the cells A, nothing, B, value is first empty for en (9), then B for fr (10), and extra
        /// stays null.
        /// </summary>
        static Text ReadText(CsvRow row, Language[] columns)
        {
            var text = new Text();
            for (int i = 0; i < Math.Min(row.Count, columns.Length); i++)
            {
                if (columns[i] == Language.NotSet) continue;
                if (columns[i] == Language.zh) text.key = row[i];
                else if (string.IsNullOrEmpty(text.value)) (text.value, text.language) = (row[i], (int)columns[i]);
                else AddExtra(text, (int)columns[i], row[i]);
            }
            return text;
        }

        /// <summary>
        /// Pads the list with nulls up to the language's number: a first extra text for ja (14)
        /// makes a list of 15 entries, the last one filled.
        /// </summary>
        static void AddExtra(Text text, int language, string? value)
        {
            text.extra ??= [];
            while (text.extra.Count <= language) text.extra.Add(null);
            text.extra[language] = value;
        }
    }
}
