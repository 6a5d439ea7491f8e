using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Reflection;
using System.Reflection.Metadata;
using System.Reflection.PortableExecutable;
using System.Runtime.Loader;
using Engine;
using Morvek.Base;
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

    internal static string LogGroup => "@Hardcore";

    /// <summary>Returns when every module is loaded. A module that cannot be loaded is reported, and the others follow all the same.</summary>
    public static void Setup()
    {
        if (!ScriptingDefineSymbols.HasSDK(ScriptingDefineSymbols.CodeRuntime)) return;
        bool isNamed = ReadLists(out string[] images, out string[] modules);
        string[] names = [.. images, .. modules];
        string digests = SignedDigests.Describe(names);
        Config.Get(Config.Key_Global, out _, out bool hasInstalledLists);
        // The copy of the data that updates change holds all settings and lists, also those that no update has changed.
        bool isFromCopy = SignedDigests.isPatched || !hasInstalledLists;
        bool mayRun = !isFromCopy || digests == DescribeInstalled() || UpdatedCode.MayRun(digests);
        byte[]?[] code = mayRun ? ReadAll(names, CodeImage.Read) : [];
        if (!mayRun)
        {
            ULogFile.Shared.instance.GLogWarning(
                LogGroup, "The updated code could not start the game. For some starts the installed code runs, unless an update brings other code.");
        }
        else if (isFromCopy && (!isNamed || code.Contains(null)))
        {
            mayRun = false;
            UpdatedCode.TellDamage();
            ULogFile.Shared.instance.GLogWarning(
                LogGroup, "The updated code is damaged or incomplete. The installed code runs, and the next update looks at every file.");
        }
        // Modules of two versions do not work together, so it is all of it or none.
        if (!mayRun)
        {
            SignedDigests.UseInstalled();
            using (Config.BuiltinScope.Enter()) isNamed = ReadLists(out images, out modules);
            code = ReadAll([.. images, .. modules], CodeImage.ReadInstalled);
        }
        if (!isNamed) return;
        for (int i = 0; i < images.Length; i++) CheckImage(images[i], FileExtension, code[i]);
        for (int i = 0; i < modules.Length; i++) LoadAssembly(modules[i], FileExtension, code[images.Length + i]);
    }

    static string DescribeInstalled()
    {
        using var installed = Config.BuiltinScope.Enter();
        ReadLists(out string[] images, out string[] modules);
        return SignedDigests.Describe([.. images, .. modules], installed: true);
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

    /// <summary>False when the settings name no code. Modules that are there already are left out.</summary>
    static bool ReadLists(out string[] images, out string[] modules)
    {
        (images, modules) = (ReadNames("icons_m"), ReadNames("icons_a"));
        ULogFile.Shared.instance.GLog(
            LogGroup, "Setup: useThread = {0}, loaderType = {1}, fileType = '{2}', count = {3}/{4}", true, 2, FileExtension, images.Length, modules.Length);
        bool isNamed = images.Length > 0 && modules.Length > 0;
        modules = Array.FindAll(modules, static name => name[0] == AlwaysMark || UtilsExtensions.FindAssembly(name) == null);
        return isNamed;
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
    static void CheckImage(string metaFileName, string fileExtension, byte[]? bytes)
    {
        bool isImage = bytes != null && ReadModuleId(bytes) != null;
        ULogFile.Shared.instance.GLog(
            LogGroup, "[Hardcore] load media image '{0}{1}' -> {2}, size = {3}, main = {4}", metaFileName, fileExtension, isImage, DescribeSize(bytes),
            Utils.CheckForMainThread());
    }

    static Assembly? LoadAssembly(string asmFileName, string fileExtension, byte[]? bytes)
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
