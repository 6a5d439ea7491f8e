using System;
using System.IO;
using System.Runtime.InteropServices;
using System.Threading;
using Morvek.Base;

namespace Morvek.Pylonix;

/// <summary>
/// The work of one worker for one bundle: has its file brought, if need be, and a plain copy made of a hidden one. The result reaches the loader as
/// one record.
/// </summary>
sealed class Decompression(string path, string cachedPath, ABLoader loader, Func<WorkerTask, string, bool, string>? preload)
{
    /// <summary>There is no decoder for the file: it is to be used as it is.</summary>
    const int NoDecoder = -1000, UseAsItIs = 1, MostAttempts = 10;

    /// <summary>The decoder; null on builds without the native library.</summary>
    internal static Func_ByRef<string, string, int, int, nint, nint, int>? Decoder;
    internal static int Running, Preloading;
    static int s_lastId;

    readonly string _temporary = $"{cachedPath}.{Interlocked.Increment(ref s_lastId)}.tmp";

    internal void Run()
    {
        Interlocked.Increment(ref Running);
        try
        {
            // The pool may be faster than the caller, who gets the task only now.
            SpinWait.SpinUntil(() => loader.task != null);
            loader.Complete(Make());
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogError("ABM: Error: {0}\nin: {1}, exists = {2}\nout: {3}", failure.Message, path, File.Exists(path), cachedPath);
            loader.Fail(failure.Message);
        }
        finally
        {
            File.Delete(_temporary);
            Interlocked.Decrement(ref Running);
        }
    }

    /// <exception cref="InvalidDataException">No attempt gave a file.</exception>
    BundleSource Make()
    {
        var space = new DiskSpaceRequest();
        string error = "";
        for (int attempt = 0; attempt < MostAttempts && !space.isAborted; attempt++)
        {
            string input = Bring();
            (BundleSource? source, error) = AssetBundleManager.DisableNativeBundleDecompressor || Decoder == null ? UseInPlace(input) : Decode(input, space);
            if (source != null) return source;
        }
        throw new InvalidDataException(error.Length > 0 ? error : space.isAborted ? "Not enough disk space!" : $"bundle is invalid: {path}");
    }

    /// <summary>The path to read: whoever was installed may bring the file, or name another.</summary>
    string Bring()
    {
        if (preload == null) return path;
        Interlocked.Increment(ref Preloading);
        loader.isPreloading = true;
        try
        {
            return preload(loader.task!, path, loader.isAwaited) is { Length: > 0 } input ? input : path;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return path;
        }
        finally
        {
            loader.isPreloading = false;
            Interlocked.Decrement(ref Preloading);
        }
    }

    (BundleSource?, string) Decode(string input, DiskSpaceRequest space)
    {
        GCHandle context = GCHandle.Alloc(space);
        try
        {
            string from = input, to = _temporary;
            int size = 0, usage = DiskSpaceRequest.Usage;
            nint address = GCHandle.ToIntPtr(context), info = 0;
            int code = Decoder!(ref from, ref to, ref size, ref usage, ref address, ref info);
            if (code is UseAsItIs or NoDecoder) return UseInPlace(input);
            if (code < 0) return (null, Describe(code));
            File.Move(_temporary, cachedPath, overwrite: true);
            return (new BundleSource(cachedPath, BundleSource.Place.Copy, size, 0), "");
        }
        finally
        {
            context.Free();
        }
    }

    static (BundleSource?, string) UseInPlace(string input)
    {
        if (ABFileTag.Read(input) is not { } tag) return (null, $"bundle is invalid: {input}");
        return tag.isHidden ? (null, Describe(-4)) : (new BundleSource(input, BundleSource.Place.InPlace, tag.size, tag.offset), "");
    }

    static string Describe(int code) => code switch
    {
        -1 => "NativeDecompressBundle error input file!",
        -2 => "NativeDecompressBundle invalid bundle!",
        -3 => "NativeDecompressBundle error output file!",
        -4 => "NativeDecompressBundle decode failed!",
        -5 => "NativeDecompressBundle fatal error!",
        _ => $"NativeDecompressBundle error {code}",
    };
}
