using System;
using System.IO;
using System.Runtime.InteropServices;
using System.Threading;
using Morvek.Base;

namespace Morvek.Pylonix;

partial class AssetBundleCache
{
    /// <summary>
    /// The job of a worker for one bundle: downloads its file if necessary, and makes a plain copy of a masked one. The loader gets the file that can be
    /// opened, or the reason why there is none.
    /// </summary>
    sealed class Decompression(ABLoader _loader, string _srcPath, string _cachePath, ABLoader.FileLocation _srcLocation)
    {
        const int MostAttempts = 10;
        /// <summary>Answers of the decoder: the file can be opened as it lies, there is none, or the library has nothing to open it with.</summary>
        const int UseAsItIs = 1, NoInput = -1, NoDecoder = -1000;

        static int s_lastId;

        /// <summary>Unique, since an older job, or another game in the same folder, may still write a copy of the same bundle.</summary>
        readonly string _cacheTmpPath = $"{_cachePath}.{Environment.ProcessId}.{Interlocked.Increment(ref s_lastId)}{Unfinished}";

        internal void Run()
        {
            Interlocked.Increment(ref s_curDecompressTaskCount);
            try
            {
                _loader.SetFile(Make());
            }
            catch (Exception failure)
            {
                _loader.hasMissedFile = failure is FileNotFoundException;
                _loader.error = failure.Message;
                ULogFile.Shared.instance.LogError("ABM: Error: {0}\nin: {1}, exists = {2}\nout: {3}, exists = {4}", failure.Message, _srcPath,
                    Glue.IsFile(_srcPath), _cachePath, Glue.IsFile(_cachePath));
            }
            finally
            {
                if (Glue.IsFile(_cacheTmpPath)) Glue.DeleteFile(_cacheTmpPath);
                Interlocked.Decrement(ref s_curDecompressTaskCount);
            }
        }

        /// <exception cref="InvalidDataException">No attempt gave a file.</exception>
        /// <exception cref="FileNotFoundException">There was none to read.</exception>
        ABLoader.File Make()
        {
            var context = new DecompressorContext();
            string error = "";
            for (int attempt = 0; attempt < MostAttempts && context.state == DecompressorContext.State.Normal; attempt++)
            {
                string input = Preload();
                error = DecompressBundle(input, context, out string output, out int size, out ABInfo info);
                ABLoader.FileLocation source = input != _srcPath ? ABLoader.FileLocation.Builtin : _srcLocation;
                if (error == NativeBundleDecompressorErrorInfo(InvalidBundle)) DropSource(input, source);
                if (error.Length > 0 || !Glue.IsFile(output)) continue;
                if (output == input) return new ABLoader.File(input, source, input, source, size, info.offset, true);
                File.Move(output, _cachePath, overwrite: true);
                return new ABLoader.File(input, source, _cachePath, ABLoader.FileLocation.Cache, size, info.offset, false);
            }
            if (error == NativeBundleDecompressorErrorInfo(NoInput)) throw new FileNotFoundException(error);
            if (error.Length > 0) throw new InvalidDataException(error);
            if (context.state == DecompressorContext.State.Abort) throw new InvalidDataException("Not enough disk space!");
            throw new FileNotFoundException($"There is no bundle file: {_srcPath}");
        }

        /// <summary>The path to read: the game may bring the file first, or name another.</summary>
        string Preload()
        {
            if (s_onBundlePreloadTaskCallback is not { } preload) return _srcPath;
            Interlocked.Increment(ref s_curABDownloadTaskCount);
            _loader.preloadingMarked = true;
            try
            {
                return preload(_loader.task!, _srcPath, _loader.syncLoadingMarked) is { Length: > 0 } input ? input : _srcPath;
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(failure);
                return _srcPath;
            }
            finally
            {
                _loader.preloadingMarked = false;
                Interlocked.Decrement(ref s_curABDownloadTaskCount);
            }
        }

        /// <summary>One attempt. Gives the reason of a failure, or the path of the file to open.</summary>
        unsafe string DecompressBundle(string inPath, DecompressorContext context, out string outPath, out int fileSize, out ABInfo info)
        {
            (outPath, fileSize, info) = (inPath, 0, default);
            if (s_nativeBundleDecompressor is not { } decode || AssetBundleManager.DisableNativeBundleDecompressor && !ReadAssetBundleFileTag(inPath).encrypted)
                return UseInPlace(inPath, out fileSize, out info);
            GCHandle handle = GCHandle.Alloc(context);
            try
            {
                int usage = DiskSpaceUsage;
                string copy = _cacheTmpPath;
                ABInfo told = default;
                nint address = GCHandle.ToIntPtr(handle), infoAddress = (nint)(&told);
                int code = decode(ref inPath, ref copy, ref fileSize, ref usage, ref address, ref infoAddress);
                if (code == NoDecoder) return UseInPlace(inPath, out fileSize, out info);
                info = told;
                if (code is >= 0 and not UseAsItIs) outPath = copy;
                return code >= 0 ? "" : NativeBundleDecompressorErrorInfo(code) is { Length: > 0 } text ? text : $"NativeDecompressBundle error {code}";
            }
            finally
            {
                handle.Free();
            }
        }

        /// <summary>Uses the file as it is; without a decoder this fails for a masked one.</summary>
        static string UseInPlace(string inPath, out int fileSize, out ABInfo info)
        {
            ABFileTag tag = ReadAssetBundleFileTag(inPath);
            (fileSize, info) = ((int)tag.fileSize, new ABInfo { format = 6, offset = (int)tag.offset });
            if (tag.encrypted) return NativeBundleDecompressorErrorInfo(-4);
            return fileSize > 0 || !Glue.IsFile(inPath) ? "" : $"bundle is invalid: {inPath}";
        }
    }
}
