using System;
using System.Text.Json;

namespace Content;

/// <summary>A fault of the content, told as compilers do, so that editors lead to the place.</summary>
sealed class ContentException : Exception
{
    /// <param name="message">That of a reader of JSON repeats the place, counted otherwise.</param>
    internal ContentException(string file, int line, string message) : base($"{file}({line}): error: {message.Split(" LineNumber: ")[0]}") { }

    /// <summary>Several faults, one a line.</summary>
    internal ContentException(string messages) : base(messages) { }

    /// <summary>Where a reader of JSON met the fault, else the first.</summary>
    internal static int LineOf(Exception failure) => (int)((failure as JsonException)?.LineNumber ?? 0) + 1;
}
