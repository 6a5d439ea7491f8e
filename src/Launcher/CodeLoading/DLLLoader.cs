using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Reflection;
using System.Reflection.Metadata;
using System.Reflection.PortableExecutable;
using System.Runtime.Loader;
using System.Security.Cryptography;
using Engine;
using Morvek.Base;
using Morvek.Modules.PatchSystem;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Launcher;

/// <summary>
/// Loads the game's own code modules, which come as pictures with the data and can be patched. The settings name them: "icons_m" lists
/// images that go before the code, "icons_a" the modules, those that others need first.
/// </summary>
public static class DLLLoader
{
    internal const string FolderName = "Images", FileExtension = ".png";

    /// <summary>Modules whose names begin so are loaded even when one of that name is there already.</summary>
    const char AlwaysMark = '_';

    /// <summary>Keep the digest of updated code that could not start the game, and how many starts still pass it by.</summary>
    const string Key_FailedCode = "LAUNCHER_FAILED_CODE", Key_StartsWithout = "LAUNCHER_FAILED_CODE_STARTS";

    const int StartsWithout = 5;

    /// <summary>Of the updated code that runs; "" when the installed code does.</summary>
    static string s_updatedCode = "";

    internal static string LogGroup => "@Hardcore";

    /// <summary>Returns when every module is loaded. A module that cannot be loaded is reported, and the others follow all the same.</summary>
    public static void Setup()
    {
        if (!ScriptingDefineSymbols.HasSDK(ScriptingDefineSymbols.CodeRuntime)) return;
        string[] images = ReadNames("icons_m"), modules = ReadNames("icons_a");
        ULogFile.Shared.instance.GLog(
            LogGroup, "Setup: useThread = {0}, loaderType = {1}, fileType = '{2}', count = {3}/{4}", true, 2, FileExtension, images.Length, modules.Length);
        if (images.Length == 0 || modules.Length == 0) return;

        string[] wanted = [.. images, .. modules.Where(static name => name[0] == AlwaysMark || UtilsExtensions.FindAssembly(name) == null)];
        byte[]?[] code = ReadAll(wanted, CodeImage.Read);
        if (SignedDigests.isPatched && code.Contains(null))
        {
            // Modules of two versions do not work together. The patch system, which can mend the copy, is one of them.
            ULogFile.Shared.instance.GLogWarning(
                LogGroup, "The updated code is damaged or incomplete. The installed code runs, and the next update looks at every file.");
            SignedDigests.UseInstalled();
            PatchSystem.EnableSelfValidation();
            code = ReadAll(wanted, CodeImage.ReadInstalled);
        }
        else if (SignedDigests.isPatched)
        {
            s_updatedCode = Digest(code);
            if (IsPassedBy(s_updatedCode))
            {
                ULogFile.Shared.instance.GLogWarning(
                    LogGroup, "The updated code could not start the game. The installed code runs instead, {0} more times unless an update brings other code.",
                    LocalPrefs.GetInt(Key_StartsWithout));
                s_updatedCode = "";
                SignedDigests.UseInstalled();
                code = ReadAll(wanted, CodeImage.ReadInstalled);
            }
        }
        for (int i = 0; i < wanted.Length; i++)
        {
            if (i < images.Length) _LoadMetadataForAOTAssembly(wanted[i], FileExtension, code[i]);
            else _LoadAssembly(wanted[i], FileExtension, code[i]);
        }
    }

    /// <summary>
    /// The game could not be started. If its code came with an update, the next starts take the installed code: it is the game's code that fetches
    /// updates, so a faulty one could never be mended. Then the updated code has another try, as a full disk or a missing file may have been to blame.
    /// </summary>
    internal static void TellFailure()
    {
        if (s_updatedCode == "") return;
        LocalPrefs.SetString(Key_FailedCode, s_updatedCode);
        LocalPrefs.SetInt(Key_StartsWithout, StartsWithout);
        LocalPrefs.Save();
        PatchSystem.EnableSelfValidation();
    }

    /// <summary>Counts this start.</summary>
    static bool IsPassedBy(string code)
    {
        int left = LocalPrefs.GetInt(Key_StartsWithout);
        if (left < 1 || code != LocalPrefs.GetString(Key_FailedCode)) return false;
        LocalPrefs.SetInt(Key_StartsWithout, left - 1);
        LocalPrefs.Save();
        return true;
    }

    static string Digest(byte[]?[] code)
    {
        using var digest = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (byte[]? module in code) digest.AppendData(module.AsSpan());
        return Convert.ToHexStringLower(digest.GetHashAndReset());
    }

    /// <summary>All files are read at once, but modules reach the runtime one after the other.</summary>
    static byte[]?[] ReadAll(string[] names, Func<string, byte[]?> read)
    {
        WorkerTask<byte[]?>[] reads = Array.ConvertAll(names, name => WorkerPool.Shared.Queue(() => read(name)));
        return Array.ConvertAll(reads, static task =>
        {
            task.Wait();
            return task.result;
        });
    }

    /// <summary>The working copies are taken from the package again at the next start.</summary>
    public static void ClearCache()
    {
        string folder = StringUtils.CombinePath(ProjectPath.persistentDataPath_StreamingAssets, FolderName);
        if (!Directory.Exists(folder)) return;
        ULogFile.Shared.instance.Log("[DLLLoader] ClearCache");
        foreach (string file in Directory.GetFiles(folder, "*", SearchOption.AllDirectories)) Utils.PCall(File.Delete, file);
    }

    static string[] ReadNames(string list)
    {
        if (Config.global[list] is not { IsArray: true } names) return [];
        var read = new List<string>();
        foreach (JsonNode name in names.Children)
        {
            if (name.Text is not { Length: > 0 } text) continue;
            if (text.AsSpan().ContainsAny('/', '\\') || text.Contains(".."))
                ULogFile.Shared.instance.GLogError(LogGroup, "'{0}' in {1} is no name of a module.", text, list);
            else read.Add(text);
        }
        return [.. read];
    }

    /// <summary>This runtime compiles everything as it runs and needs nothing beforehand; an image only has to be one.</summary>
    static void _LoadMetadataForAOTAssembly(string metaFileName, string fileExtension, byte[]? bytes)
    {
        bool isImage = bytes != null && ReadModuleId(bytes) != null;
        ULogFile.Shared.instance.GLog(
            LogGroup, "[Hardcore] load media image '{0}{1}' -> {2}, size = {3}, main = {4}", metaFileName, fileExtension, isImage, DescribeSize(bytes),
            Utils.CheckForMainThread());
    }

    static Assembly? _LoadAssembly(string asmFileName, string fileExtension, byte[]? bytes)
    {
        Assembly? module = null;
        try
        {
            if (bytes != null) module = AssemblyLoadContext.Default.LoadFromStream(new MemoryStream(bytes));
        }
        catch (Exception e) when (e is BadImageFormatException or FileLoadException)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        // A file of the same name beside the program would be loaded in place of the bytes that were checked.
        if (module != null && (module.Location.Length > 0 || module.ManifestModule.ModuleVersionId != ReadModuleId(bytes!)))
            throw new InvalidOperationException($"Another module of the name '{asmFileName}' was loaded from '{module.Location}' in place of the checked one");
        ULogFile.Shared.instance.GLog(
            LogGroup, "[Hardcore] load app image '{0}{1}' -> {2}, size = {3}, main = {4}", asmFileName, fileExtension, module != null, DescribeSize(bytes),
            Utils.CheckForMainThread());
        return module;
    }

    static string DescribeSize(byte[]? bytes) => bytes == null ? "-1" : StringUtils.FormatMemorySize(bytes.Length);

    static Guid? ReadModuleId(byte[] image)
    {
        try
        {
            using var reader = new PEReader(new MemoryStream(image));
            MetadataReader metadata = reader.GetMetadataReader();
            return metadata.GetGuid(metadata.GetModuleDefinition().Mvid);
        }
        catch (Exception e) when (e is BadImageFormatException or InvalidOperationException)
        {
            return null;
        }
    }
}
