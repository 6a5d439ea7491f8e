/*
 * Pretends that the files of a BundleStage lie in a data package, with one of them still on its
 * way. The constructor sets the package hooks and posts a task that ends when Finish is called;
 * until then the hooks hide the file, though it may lie on disk. Dispose finishes the task if the
 * test did not, and removes the hooks.
 */
using System;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Tests;

/// <summary>A data package whose files are those of the <see cref="BundleStage"/>. One of them is being downloaded until the test says that it is there.</summary>
sealed class DownloadedPackage : IDisposable
{
    readonly string _missing;
    readonly ID64 _task;
    Action? _tick;
    bool _isThere;

    public DownloadedPackage(string missingId)
    {
        TestHost.Get();
        // The slash makes the match exact: "/20.ab" fits AssetBundles/20.ab but not
        // AssetBundles/120.ab.
        _missing = $"/{missingId}.ab";
        // Catches the tick function so that Finish can run it by hand. If it was not handed over
        // by then, Finish fails on null.
        EngineUtils.SetGlobalLateUpdateRegister([(tick, _) => (_tick = tick) != null, static (_, _) => true]);
        _task = DeferredActionQueue.PostTask(() => _isThere);
        StreamingAssetsLoader.SetPackageInstallChecker(static () => true);
        StreamingAssetsLoader.SetPackageFileSizeHook(static path => File.Exists(PathOf(path)) ? new FileInfo(PathOf(path)).Length : -1);
        StreamingAssetsLoader.SetFindPackageFileHook(
            path => !_isThere && path.EndsWith(_missing) || !File.Exists(PathOf(path)) ? (-1, null) : (new FileInfo(PathOf(path)).Length, File.OpenRead(PathOf(path))));
        StreamingAssetsLoader.SetPackageFileAPI("RunPackageFileCommand", Answer);
    }

    public void Finish()
    {
        _isThere = true;
        // The flag is set first, so that the task finds its condition true in this very tick.
        _tick!();
    }

    Dataset Answer(Dataset command)
    {
        string path = command.Get<string>("path")!;
        Dataset answer = Dataset.FromPool(Dataset.Type.HashTable);
        answer.Set("size", new FileInfo(PathOf(path)).Length);
        answer.Set("location", path.EndsWith(_missing) ? "Web" : "Builtin");
        // The task id is given only while the file is missing. Afterwards the location is still
        // "Web", but there is nothing left to wait for.
        if (path.EndsWith(_missing) && !_isThere) answer.Set("taskId", _task);
        return answer;
    }

    static string PathOf(string path) => $"{ProjectPath.writableStreamingAssets}/{path}";

    public void Dispose()
    {
        if (!_isThere) Finish();
        EngineUtils.SetGlobalLateUpdateRegister(null);
        StreamingAssetsLoader.SetPackageInstallChecker(null);
        StreamingAssetsLoader.SetPackageFileSizeHook(null);
        StreamingAssetsLoader.SetFindPackageFileHook(null);
        StreamingAssetsLoader.SetPackageFileAPI("RunPackageFileCommand", null);
    }
}
