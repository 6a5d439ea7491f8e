/*
 * Mounts the program's own bundle and puts the build GUID into the profile, reading both from a
 * data folder or straight out of a zip package; a failure is logged, not thrown.
 */
using System;
using System.IO;
using System.Text;

namespace Engine;

static partial class BuiltinAssets
{
    /// <summary>Names below the data folder.</summary>
    internal const string FileName = "engine/builtin.bundle", BuildGuidFileName = "engine/build-guid";

    /// <summary>Opens the bundle that lies in the installed package, or in the data folder of hosts without one.</summary>
    internal static void MountPackage()
    {
        string package = Application.dataPath;
        if (!File.Exists(package) && !Directory.Exists(package)) return;
        try
        {
            Mount(package);
        }
        catch (Exception failure)
        {
            Debug.LogError($"The program goes without the assets in '{package}': {failure.Message}");
        }
    }

    static void Mount(string package)
    {
        // BundleFile.Open takes the data over and disposes it on failure, hence no using here.
        if (Open(package, FileName) is { } assets) Mount(new BundleContents(BundleFile.Open(assets), "the package"));
        if (Open(package, BuildGuidFileName) is not { } guid) return;
        using (guid)
        {
            var digits = new byte[32];
            // Throws when there are fewer than 32 bytes: the profile then stays as it was, with
            // the bundle already mounted.
            guid.Read(0, digits);
            Application.Profile = Application.Profile with { BuildGuid = Encoding.ASCII.GetString(digits) };
        }
    }

    static BundleFileData? Open(string package, string name)
    {
        if (Directory.Exists(package)) return File.Exists($"{package}/{name}") ? new BundleFileData($"{package}/{name}", 0) : null;
        using var zip = ZipReader.Open(package);
        // Only a stored entry can be read in place, at its offset in the package; a compressed one
        // counts as missing.
        return zip.Find("assets/" + name) is { IsStored: true } entry ? new BundleFileData(package, entry.FindData()) : null;
    }
}
