using System;
using System.Text;

namespace Engine;

/// <summary>A file kept as it is, read as bytes or as UTF-8 text.</summary>
public class TextAsset : EngineObject
{
    byte[] _bytes;
    string? _text;

    public TextAsset(string text) => (_bytes, _text) = (Encoding.UTF8.GetBytes(text), text);

    internal TextAsset(byte[] bytes) => _bytes = bytes;

    /// <summary>A copy, so that the asset stays as it is for other readers.</summary>
    public byte[] bytes => (byte[])_bytes.Clone();

    /// <summary>The bytes without a copy.</summary>
    public ReadOnlySpan<byte> data => _bytes;

    /// <summary>Without a byte-order mark.</summary>
    public string text => _text ??= Encoding.UTF8.GetString(_bytes.AsSpan().StartsWith(Encoding.UTF8.Preamble) ? _bytes.AsSpan(3) : _bytes);

    public override string ToString() => text;

    internal override EngineObject Duplicate() => new TextAsset(bytes);
}
