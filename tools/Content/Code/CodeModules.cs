using System;
using System.IO;
using System.Security.Cryptography;
using System.Text;
using Engine;
using NativeCore;

namespace Content;

/// <summary>
/// The game's code modules: each goes into the package behind a picture. The settings name them, "icons_m" the images that come first,
/// "icons_a" the modules. The list of their digests, and of those of compiled scripts, is signed.
/// </summary>
sealed class CodeModules(string folder, string keyFile)
{
    const string Settings = "Global.cfg", Cover = "Resources/Default/UI/Feather.png", CompiledScript = ".luac";
    const int KeyBits = 3072;

    readonly Lazy<RSA> _key = new(() => LoadKey(keyFile));

    /// <summary>With it whoever builds the game signs what games take from servers.</summary>
    internal RSA Key => _key.Value;

    internal GameClasses Load(SourceTree tree) => new(folder, tree);

    internal void AddTo(Package package, SourceTree tree)
    {
        if (!tree.PlainFiles.TryGetValue(Settings, out string? settingsFile)) return;
        if (!JsonNode.TryParse(File.ReadAllText(settingsFile), out JsonNode? settings, out string fault)) throw new ContentException(settingsFile, 1, fault);
        string cover = tree.Find(Cover)?.File ?? throw new ContentException(settingsFile, 1, $"'{Cover}' is missing; it is the picture in front of code");
        JsonNode digests = JsonNode.NewObject();
        foreach (string list in (ReadOnlySpan<string>)["icons_m", "icons_a"])
        {
            if (settings[list] is not { IsArray: true } names) continue;
            foreach (JsonNode name in names.Children) Add(package, digests, settingsFile, name.Text ?? "", tree, cover);
        }
        foreach (string file in tree.Modules)
        {
            if (digests[Path.GetFileNameWithoutExtension(file)] == null)
                throw new ContentException(file, 1, $"the game has no module of this name; {settingsFile} lists those that it has");
        }
        foreach ((string name, string file) in tree.PlainFiles)
        {
            if (name.EndsWith(CompiledScript, StringComparison.OrdinalIgnoreCase)) digests[name] = Digest(File.ReadAllBytes(file));
        }
        Sign(package, digests);
    }

    /// <summary>The module that is built from the game's sources, which the compiled one at this project path replaces.</summary>
    internal string? FindBuilt(string path) =>
        Path.GetDirectoryName(path) == "Code" && Path.Combine(folder, Path.GetFileName(path)) is var built && File.Exists(built) ? built : null;

    static string Digest(byte[] code) => Convert.ToHexStringLower(SHA256.HashData(code));

    void Add(Package package, JsonNode digests, string settingsFile, string name, SourceTree tree, string cover)
    {
        string file = tree.FindModule(name) ?? Path.Combine(folder, name + ".dll");
        if (!File.Exists(file)) throw new ContentException($"{settingsFile}(1): error: there is no module '{name}' in {folder}");
        byte[] code = File.ReadAllBytes(file);
        var picture = new MemoryStream();
        CoverPicture.Write(picture, cover);
        PackedFile.Write(picture, code, "");
        package.Add($"Images/{name}.png", picture.ToArray());
        digests[name] = Digest(code);
    }

    /// <summary>Signs with PKCS #1, which has no random part: the same list gets the same signature, so that equal content gives equal packages.</summary>
    void Sign(Package package, JsonNode digests)
    {
        byte[] list = Encoding.UTF8.GetBytes(digests.ToString(pretty: true));
        package.Add("CodeDigests.json", list);
        package.Add("CodeDigests.sig", Key.SignData(list, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1));
        package.Add("CodeKey.pem", Encoding.ASCII.GetBytes(Key.ExportSubjectPublicKeyInfoPem()));
    }

    /// <summary>Reads the signing key, and makes it at the first build. Whoever has it can sign code for the game: it stays on this machine.</summary>
    static RSA LoadKey(string keyFile)
    {
        if (File.Exists(keyFile))
        {
            var key = RSA.Create();
            key.ImportFromPem(File.ReadAllText(keyFile));
            return key;
        }
        var fresh = RSA.Create(KeyBits);
        AtomicFile.Write(Path.GetFullPath(keyFile), Encoding.ASCII.GetBytes(fresh.ExportPkcs8PrivateKeyPem()), AtomicFile.OwnerOnly);
        return fresh;
    }

    /// <summary>A text that changes with the size or the time of any module.</summary>
    internal string State()
    {
        var state = new StringBuilder();
        foreach (FileInfo file in new DirectoryInfo(folder).GetFiles("*.dll")) state.Append($"\n{file.Name} {file.Length} {file.LastWriteTimeUtc.Ticks}");
        return state.ToString();
    }
}
