using System;

namespace Morvek.Base;

/// <summary>
/// The little-endian forms of messages and data files: no alignment, no type marks. Texts are UTF-8; counts have 16 bits and reach to 32767.
/// </summary>
public static partial class BinSerializer
{
    internal const int TextScratch = 512;

    [ThreadStatic] static byte[]? ___string_temp_buffer;
    [ThreadStatic] static byte[]? ___binary_temp_buffer;

    /// <summary>128 bytes for the calling thread to put values together in.</summary>
    public static byte[] binBuff => ___binary_temp_buffer ??= new byte[128];

    internal static byte[] TextBuffer => ___string_temp_buffer ??= new byte[TextScratch];
}
