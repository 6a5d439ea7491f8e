using System;
using System.Text;
using System.Text.Json;
using System.Text.RegularExpressions;

namespace Content;

/// <summary>A fault of the content, told as compilers do, so that editors lead to the place.</summary>
sealed partial class ContentException : Exception
{
    /// <param name="message">Messages of the JSON reader end with the line number, counted from 0: that part is cut off.</param>
    internal ContentException(string file, int line, string message) : base($"{file}({line}): error: {WithoutRest(message.Split(" LineNumber: ")[0])}") { }

    /// <summary>Several faults, one a line.</summary>
    internal ContentException(string messages) : base(messages) { }

    /// <summary>The line on which the JSON reader met the fault, else the first one.</summary>
    internal static int LineOf(Exception failure) => (int)((failure as JsonException)?.LineNumber ?? 0) + 1;

    /// <summary>The line on which a text first has a word in quotes, else the first one.</summary>
    internal static int LineOf(ReadOnlySpan<byte> text, string word) => text[..Math.Max(0, FindWord(text, word))].Count((byte)'\n') + 1;

    internal static int FindWord(ReadOnlySpan<byte> text, string word) => text.IndexOf(Encoding.UTF8.GetBytes($"\"{word}\""));

    /// <summary>Of a word that is no value, such as nil, the JSON reader quotes the whole rest of the file too.</summary>
    static string WithoutRest(string message) => NoValue().Replace(message, "'$1'$2");

    [GeneratedRegex(@"^'(\w+).*'( is an invalid JSON literal)", RegexOptions.Singleline)]
    private static partial Regex NoValue();
}
