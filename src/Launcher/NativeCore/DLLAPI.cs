using System;
using System.Globalization;
using System.Runtime.InteropServices;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.NativeCore;

/// <summary>The functions of the native core library, each found by its name when it is first called.</summary>
public static unsafe partial class DLLAPI
{
    public const string Name = "Morvek_NativeCore";
    internal const int StringByteBufferSize = 1024;

    const int LongestErrorText = 255;

    [ThreadStatic] static Encoding? _SystemEncoding;

    static DLLAPI()
    {
        try
        {
            UDebug.Ensure(systemEncoding != null, "systemEncoding == null");
        }
        catch (Exception e)
        {
            Debug.LogException(e);
        }
    }

    /// <summary>The encoding of the player's culture, for texts too long for the quick ways.</summary>
    public static Encoding systemEncoding => _SystemEncoding ??= FindSystemEncoding();

    /// <summary>The file's digest in 32 lower-case digits; "" when it cannot be read.</summary>
    public static string Morvek_MD5File(string? filename) => IsCut(filename) ? PlatformFiles.HashMD5(filename!) : MarshalStringCall(filename, 0, static (path, _) =>
    {
        byte* digest = stackalloc byte[33];
        return _Morvek_MD5File(path, digest) != 0 ? Encoding.ASCII.GetString(digest, 32) : "";
    });

    /// <summary>What the library says of its last failure on this thread.</summary>
    public static string crt_strerror()
    {
        byte* text = _crt_strerror();
        if (text == null) return "";
        var bytes = MemoryMarshal.CreateReadOnlySpanFromNullTerminated(text);
        return Encoding.Latin1.GetString(bytes[..Math.Min(bytes.Length, LongestErrorText)]);
    }

    static Encoding FindSystemEncoding()
    {
        LogFile log = ULogFile.Shared.instance;
        log.Log("Obtain the system encoding.");
        try
        {
            Encoding.RegisterProvider(CodePagesEncodingProvider.Instance);
            return Encoding.GetEncoding(CultureInfo.CurrentCulture.TextInfo.ANSICodePage);
        }
        catch (Exception e)
        {
            log.LogException(e);
        }
        log.Log("Fallback to default encoding: '{0}', CodePage = {1}", Encoding.Default, Encoding.Default.CodePage);
        return Encoding.Default;
    }
}
