using System;
using System.IO;
using System.IO.Compression;
using System.Linq;
using System.Security.Cryptography;
using System.Text;
using Morvek.NativeCore;
using NativeCore;

namespace Launcher.Tests.Launch;

/// <summary>A device with a small game. Each launch is a process of its own, and finds what the ones before it left.</summary>
sealed class LaunchedDevice : IDisposable
{
    internal const string PackageName = "base.apk";

    const string Settings = """
        {"icons_m": ["m0"], "icons_a": ["DBConfig", "Game.Main"],
         "envs": {"Universal": {"prod": {"name": "p", "webURL": "http://127.0.0.1:9/"}}}}
        """;
    const string Languages = """
        {"current": {"region": "Universal", "language": "zh", "languagesMask": "zh-en-fr"},
         "regions": {"Universal": {"languages": ["zh", "en", "fr"], "default_language": "zh"}}}
        """;

    readonly ChildProcess _process = new();
    readonly RSA _key = RSA.Create(2048);

    internal LaunchedDevice()
    {
        CoreLibrary.Register();
        Install(withCode: true);
        // Opens the log to what the tests listen to.
        File.WriteAllText(Path.Combine(Directory.CreateDirectory(Files).FullName, "dbgmode"), "");
    }

    string Files => _process.Root + "/files";

    /// <summary>The working copies of the code modules.</summary>
    internal string Images => Copy + "/Images";

    /// <summary>The data that updates change.</summary>
    string Copy => Files + "/StreamingAssets";

    public void Dispose()
    {
        _key.Dispose();
        _process.Dispose();
    }

    /// <summary>What the launch told, after it has ended cleanly.</summary>
    internal string[] Launch(params string[] wishes)
    {
        var (lines, code) = _process.Run(string.Join(' ', wishes));
        Assert.Equal(0, code);
        return [.. lines.Where(static line => line.StartsWith("> ", StringComparison.Ordinal)).Select(static line => line[2..])];
    }

    internal void Install(bool withCode)
    {
        File.Delete($"{_process.Root}/{PackageName}");
        using var package = ZipFile.Open($"{_process.Root}/{PackageName}", ZipArchiveMode.Create);
        Add(package, "Global.cfg", Encoding.UTF8.GetBytes(Settings));
        Add(package, "Locale.cfg", Encoding.UTF8.GetBytes(Languages));
        Add(package, "__builtin__.cfg", """{"app": {"version": "1.2"}}"""u8);
        Add(package, "CodeDigests.json", Encoding.UTF8.GetBytes(Digests));
        Add(package, "CodeDigests.sig", _key.SignData(Encoding.UTF8.GetBytes(Digests), HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1));
        Add(package, "CodeKey.pem", Encoding.ASCII.GetBytes(_key.ExportSubjectPublicKeyInfoPem()));
        if (!withCode) return;
        // 4 x 2 and 3 x 2 pixels of three bytes.
        byte[] cover = [0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 4, 0, 2, 0, 24, 0, .. new byte[24]];
        Add(package, "Images/m0.png", [.. cover, .. Pack("DBConfig", "")]);
        string picture = _process.Root + "/cover.tga";
        File.WriteAllBytes(picture, [0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 3, 0, 2, 0, 24, 0, .. new byte[18]]);
        foreach (string module in (string[])["DBConfig", "Game.Main"]) Add(package, $"Images/{module}.png", Pack(module, picture));
    }

    static string Digests => $$"""{"m0": "{{Digest("DBConfig")}}", "DBConfig": "{{Digest("DBConfig")}}", "Game.Main": "{{Digest("Game.Main")}}"}""";

    /// <summary>An update has brought code, which is sound.</summary>
    internal void Update()
    {
        UpdateList(Digests.Replace("{", $$"""{"m1": "{{Digest("DBConfig")}}", """));
        File.Copy(Images + "/m0.png", Images + "/m1.png");
        File.WriteAllText(Copy + "/Global.cfg", Settings.Replace("m0", "m1"));
        File.WriteAllText(Copy + "/AssetsVersion.json", """{"version": 2}""");
    }

    internal bool HasUpdate => File.Exists(Copy + "/AssetsVersion.json");

    /// <summary>An update has brought fewer languages than the package.</summary>
    internal void UpdateLanguages() => File.WriteAllText(Copy + "/Locale.cfg", Languages.Replace("""["zh", "en", "fr"]""", """["zh"]"""));

    /// <summary>Whether the installed code had to run in place of an update's.</summary>
    internal bool HasFallenBack => Directory.Exists(Files + "/__cache__/Images");

    /// <summary>Another game has been started, and has not come to ask for updates yet.</summary>
    internal IDisposable HoldAsAnotherGame() => new FileStream(Files + "/UnfinishedStarts", FileMode.Open, FileAccess.ReadWrite, FileShare.None);

    /// <summary>An update has brought its list of code, but none of the code.</summary>
    internal void BreakUpdate() => UpdateList("""{"m0": "0", "DBConfig": "1", "Game.Main": "2"}""");

    /// <summary>An update has brought settings with other code modules.</summary>
    internal void UpdateSettings(string modules) =>
        File.WriteAllText(Copy + "/Global.cfg", Settings.Replace("""["DBConfig", "Game.Main"]""", modules));

    /// <summary>An update has brought signed code in which there is no game.</summary>
    internal void UpdateToCodeWithoutGame()
    {
        string tables = Digest("DBConfig");
        UpdateList($$"""{"m0": "{{tables}}", "DBConfig": "{{tables}}", "Game.Main": "{{tables}}"}""");
        File.Copy(Images + "/DBConfig.png", Images + "/Game.Main.png", true);
    }

    void UpdateList(string list)
    {
        byte[] digests = Encoding.UTF8.GetBytes(list);
        File.WriteAllBytes(Copy + "/CodeDigests.json", digests);
        File.WriteAllBytes(Copy + "/CodeDigests.sig", _key.SignData(digests, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1));
    }

    byte[] Pack(string module, string picture)
    {
        string packed = _process.Root + "/packed";
        Assert.Equal(0, BinaryLoader.BinFile_Create(ModuleFile(module), picture, packed, ""));
        return File.ReadAllBytes(packed);
    }

    static string Digest(string module) => Convert.ToHexStringLower(SHA256.HashData(File.ReadAllBytes(ModuleFile(module))));

    /// <summary>In the folder of that project and of the same build.</summary>
    static string ModuleFile(string module) => AppContext.BaseDirectory.Replace("/tests/Launcher.Tests/", "/tests/LaunchedGame/Main/") + module + ".dll";

    static void Add(ZipArchive package, string name, ReadOnlySpan<byte> content)
    {
        using Stream entry = package.CreateEntry("assets/" + name).Open();
        entry.Write(content);
    }
}
