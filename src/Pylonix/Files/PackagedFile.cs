using System;
using Morvek.Base;

namespace Morvek.Pylonix;

/// <summary>A file of the data package: where it lies, and the download that brings it.</summary>
/// <param name="taskId">The download that still brings it; none when it is there.</param>
readonly record struct PackagedFile(AssetBundleCache.ABLoader.FileLocation location, long size, ID64 taskId)
{
    /// <summary>Asks for the file, so that the package begins to fetch it if need be.</summary>
    /// <param name="size">What the package has told of it before.</param>
    internal static PackagedFile Request(string path, long size)
    {
        using Dataset command = Dataset.FromPool(Dataset.Type.Default);
        command.Set("cmd", "download");
        command.Set("path", path);
        using Dataset? answer = StreamingAssetsLoader.RunPackageFileCommand(command);
        if (answer == null) return new PackagedFile(AssetBundleCache.ABLoader.FileLocation.Builtin, size, default);
        long told = answer.Get<long>("size");
        ID64 taskId = answer.Get<ID64>("taskId");
        if (told < 1 || !Enum.TryParse(answer.Get<string>("location"), ignoreCase: true, out AssetBundleCache.ABLoader.FileLocation location))
            return new PackagedFile(AssetBundleCache.ABLoader.FileLocation.Builtin, size, taskId);
        UDebug.Ensure(told == size, path);
        return new PackagedFile(location, told, taskId);
    }
}
