using System;

namespace Content;

/// <summary>A fault of the content, told as compilers do, so that editors lead to the place.</summary>
sealed class ContentException : Exception
{
    internal ContentException(string file, int line, string message) : base($"{file}({line}): error: {message}") { }

    /// <summary>Several faults, one a line.</summary>
    internal ContentException(string messages) : base(messages) { }
}
