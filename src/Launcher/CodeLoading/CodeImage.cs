using System;
using System.IO;
using Morvek.Base;
using Morvek.NativeCore;

namespace Launcher;

/// <summary>A file with code inside a picture. Only bytes whose digest is signed come out of it.</summary>
static unsafe class CodeImage
{
    const string NoKey = "";

    /// <summary>Why a working copy could not be made in this run. "" when none was refused.</summary>
    internal static string WriteFailure { get; private set; } = "";

    /// <summary>
    /// Reads the working copy. One that is missing or damaged is taken anew from the installed data. Null when that does not help
    /// either; the log says why. Any thread.
    /// </summary>
    internal static byte[]? Read(string name) => Read(name, ProjectPath.persistentDataPath_StreamingAssets);

    /// <summary>Reads the installed module, and leaves the device's copy of the data as it is.</summary>
    internal static byte[]? ReadInstalled(string name) => Read(name, ProjectPath.persistentDataPath + "/__cache__");

    static byte[]? Read(string name, string root)
    {
        string path = $"{DLLLoader.FolderName}/{name}{DLLLoader.FileExtension}", file = StringUtils.CombinePath(root, path);
        if (File.Exists(file))
        {
            if (Unpack(file, name) is { } code) return code;
            ULogFile.Shared.instance.GLogWarning(DLLLoader.LogGroup, "'{0}' is damaged or not ours; it is taken from the package again.", file);
        }
        if (!Extract(path, file)) return null;
        byte[]? fresh = Unpack(file, name);
        if (fresh == null && !SignedDigests.isPatched)
            ULogFile.Shared.instance.GLogError(DLLLoader.LogGroup, "'{0}' has no valid signature; its code does not run.", path);
        return fresh;
    }

    static byte[]? Unpack(string file, string name)
    {
        ULogFile.Shared.instance.GLog(DLLLoader.LogGroup, "load file: '{0}'", file);
        var context = new BinFile_HeaderParser.Context();
        byte[]? code;
        try
        {
            code = BinaryLoader.BinFile_LoadEx(file, NoKey, BinFile_HeaderParser.Create(), (nint)(&context));
        }
        finally
        {
            context.Dispose();
        }
        return code != null && SignedDigests.IsTrusted(name, code) ? code : null;
    }

    static bool Extract(string path, string file)
    {
        ULogFile.Shared.instance.GLog(DLLLoader.LogGroup, "extract file: '{0}'", path);
        bool builtin = true;
        byte[]? data = StreamingAssetsLoader.LoadBytes(path, ref builtin, true);
        if (data is not { Length: > 0 }) return false;
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            FileUtils.MakeFile(file, overwrite: true, unfinished => File.WriteAllBytes(unfinished, data));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ULogFile.Shared.instance.GLogError(DLLLoader.LogGroup, "'{0}' cannot be written: {1}", file, e.Message);
            WriteFailure = e.Message;
            return false;
        }
        ULogFile.Shared.instance.GLog(DLLLoader.LogGroup, "write data to file at: '{0}', size = {1}", file, StringUtils.FormatMemorySize(data.Length));
        return true;
    }
}
