using System;
using System.IO;
using Morvek.Base;

namespace Launcher;

public sealed partial class DefaultResources
{
    /// <summary>Deletes the device's copies of the default bundles; false when there was no folder of them.</summary>
    public static bool ClearCache()
    {
        try
        {
            string root = WWWLoaderImp.GetROOT();
            if (!Directory.Exists(root)) return false;
            ULogFile.Shared.instance.Log("Clear cache: {0}", root);
            FileUtils.RemoveTree(root, false);
            return true;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }

    /// <summary>Deletes the bundles that were taken out of the first data package.</summary>
    public void CleanBundlesByInfo()
    {
        ULogFile.Shared.instance.Log("pkg0 bundleinfo clear, begin");
        string[] names = m_bundleInfoList?.files ?? [];
        string folder = StringUtils.CombinePath(ProjectPath.persistentDataPath_StreamingAssets, AssetBundles);
        foreach (string name in names)
        {
            // The list comes from a server; a name that leads out of the folder is none of a bundle.
            if (Path.GetFileName(name) == name && File.Exists($"{folder}/{name}.ab")) Utils.PCall(File.Delete, $"{folder}/{name}.ab");
        }
        ULogFile.Shared.instance.Log("pkg0 bundleinfo clear, done {0}", names.Length);
    }
}
