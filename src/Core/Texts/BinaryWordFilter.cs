using System;

namespace Morvek.Base;

/// <summary>A list of banned words, searched in the bytes of its file.</summary>
public sealed class BinaryWordFilter : IDisposable
{
    public const char MaskChar = '*';

    public bool Load(string path, string? fileName) => false;
    public int GetNodeCount() => 0;

    public string? MaskWords(string? str, out bool exists)
    {
        exists = false;
        return str;
    }

    public void Dispose() { }
}
