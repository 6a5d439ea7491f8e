using System;
using System.IO;
using Morvek.Base;

namespace Morvek.Tests;

/// <summary>Files in the copy of the game's data, where the loader looks first; they go with the test.</summary>
sealed class DataCopy : IDisposable
{
    public DataCopy(params (string Name, string Content)[] files)
    {
        TestHost.Get();
        Directory.CreateDirectory(ProjectPath.writableStreamingAssets);
        foreach ((string name, string content) in files) File.WriteAllText(Path.Combine(ProjectPath.writableStreamingAssets, name), content);
    }

    public void Dispose()
    {
        Directory.Delete(ProjectPath.writableStreamingAssets, true);
        ApplicationStreamingAssetsLoader.Config.RemoveAllNonBuiltinConfigs();
        // A file that was missing counts as built in.
        ApplicationStreamingAssetsLoader.Config.Unload(ApplicationStreamingAssetsLoader.Config.Key_Locale);
    }
}
