using System;
using System.IO;
using System.Net.Http;
using System.Threading;
using System.Threading.Tasks;
using Engine;
using Morvek.Base;

namespace PlumeGame;

// Files for a device without a new build.
partial class ConsoleCommands
{
    const int DownloadBufferSize = 1 << 20, DownloadTimeout = 10_000;
    const string LauncherPackage = "pkg_launcher_ex", LauncherPackageKey = "HasDevPkg_X";

    /// <summary>The one package download that may run; null when none does.</summary>
    static PackageDownload? s_packageDownload;

    /// <summary>1 while the game waits for a package, which its end turns into 0.</summary>
    public static int waitingForExpkgsStatus { get; set; } = -1;

    [ConsoleMethod("app.download.file", "Download any file to persistent path")]
    public static void app_download_file(string address, string savePath)
    {
        if (address.Length == 0) return;
        string url = WithScheme(address), name = Uri.TryCreate(url, UriKind.Absolute, out Uri? uri) ? Path.GetFileName(uri.LocalPath) : "";
        string place = $"{savePath.Trim('/', '\\')}/{name}".TrimStart('/');
        if (name.Length == 0 || FileUtils.FindPlaceBelow(ProjectPath.persistentDataPath, place) is not { } path)
        {
            Log.LogError("Download file from URL: '{0}' failed: '{1}' is no place for a file of the game.", url, place);
            return;
        }
        FileUtils.CreateDirectory(path, pathIsFileName: true);
        WorkerPool.Shared.Queue(() =>
        {
            (long size, bool isWhole) = Download(new byte[DownloadBufferSize], url, path, DownloadTimeout, false);
            if (!isWhole) Log.Log("Download file from URL: '{0}' failed.", url);
            else Log.Log("Download file from URL: '{0}', path: {1}, size: {2}", url, path, StringUtils.FormatMemorySize(size));
        });
    }

    /// <summary>Kept for scripts that call it.</summary>
    [ConsoleMethod("app.download.bytes", "Download any file to memory")]
    public static void app_download_bytes(string address) { }

    [ConsoleMethod("app.download.pkgx", "Download launcher expansion assetbundles")]
    public static void app_download_pkgx(string address) => DownloadPackage(address, LauncherPackage, LauncherPackageKey);

    [ConsoleMethod("app.download.pkgn", "Download expansion assetbundles with pkg id")]
    public static void app_download_pkgn(string address, string id) => DownloadPackage(address, "pkg_" + id, "HasDevPkg_" + id);

    [ConsoleMethod("app.download.cancel", "Cancle downloading")]
    public static void app_download_cancel()
    {
        if (s_packageDownload is { } running) Log.Log("Mark console downloading canceled: {0}", running.Id);
        s_packageDownload = null;
        waitingForExpkgsStatus = 0;
    }

    /// <param name="address">"?" stands for the address in the settings; "??" too, and has the bundles fetched one by one instead of in an archive.</param>
    /// <param name="prefKey">Says at later starts that the package is there.</param>
    static void DownloadPackage(string address, string pkgName, string prefKey)
    {
        bool isOneByOne = address.StartsWith("??");
        if (address.StartsWith('?'))
        {
            address = ApplicationStreamingAssetsLoader.Config.global["buildbot"]?["pkgDownloadURL"]?.Text ?? "";
            Log.Log("pkgDownloadURL: " + address);
        }
        if (address.Length == 0)
        {
            Log.LogError("There is no address to fetch '{0}' from; '?' takes \"pkgDownloadURL\" of \"buildbot\" in Global.cfg", pkgName);
            return;
        }
        if (s_packageDownload != null)
        {
            using var scope = new ULogFile.EnableStackTraceScope(0);
            Log.LogWarning("Application is downloading already.");
            return;
        }
        LocalPrefs.DeleteKey(prefKey);
        LocalPrefs.Save();
        Log.Log("app_download_pkg_n: address = '{0}', pkgName = '{1}', prefKey = '{2}'", address, pkgName, prefKey);
        PackageDownload download = s_packageDownload = new PackageDownload(
            pkgName, WithScheme(address).TrimEnd('/'), isOneByOne, static running => s_packageDownload != running);
        download.Start(isWhole =>
        {
            if (s_packageDownload == download) s_packageDownload = null;
            if (isWhole) LocalPrefs.SetInt(prefKey, 1);
            LocalPrefs.Save();
            if (waitingForExpkgsStatus != 1) return;
            waitingForExpkgsStatus = 0;
            Log.Log("下载扩展资源包 '{0}' 结束", pkgName);
        });
    }

    static string WithScheme(string address) => address.Contains("://") ? address : "http://" + address;

    /// <summary>
    /// Waits for a file on the calling thread; it appears at its place only when it is whole. Gives the number of bytes that came, 0 after a failure, which
    /// is logged, and -1 when the server did not say what it sends.
    /// </summary>
    /// <param name="buffer">Made when there is none, for the next file.</param>
    /// <param name="timeout">Milliseconds without an answer, or a further byte of it.</param>
    /// <param name="backgroundThread">Logs each percent.</param>
    public static long DownloadFile(ref byte[]? buffer, string reqFileURL, string dstFilePath, int id, int timeout, int bufferSize, bool backgroundThread)
    {
        buffer ??= new byte[bufferSize < 1 ? DownloadBufferSize : bufferSize];
        return Download(buffer, reqFileURL, dstFilePath, timeout < 1 ? DownloadTimeout : timeout, backgroundThread).Size;
    }

    /// <summary>The same. Where the line broke, the size is that of the part that came, and the file is as it was.</summary>
    static (long Size, bool IsWhole) Download(byte[] buffer, string url, string path, int timeout, bool logsProgress)
    {
        try
        {
            return Fetch(buffer, url, path, timeout, logsProgress).GetAwaiter().GetResult();
        }
        catch (Exception e)
        {
            Log.LogException(e);
            return default;
        }
    }

    static async Task<(long Size, bool IsWhole)> Fetch(byte[] buffer, string url, string path, int timeout, bool logsProgress)
    {
        using var request = new HttpRequestMessage(HttpMethod.Get, url) { Headers = { { "Pragma", "no-cache" }, { "Cache-Control", "no-cache" } } };
        using var patience = new CancellationTokenSource(timeout);
        using HttpResponseMessage answer = await WebConnections.Client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, patience.Token)
            .ConfigureAwait(false);
        answer.EnsureSuccessStatusCode();
        if (!answer.Content.Headers.Contains("Content-Type") || answer.Content.Headers.ContentLength is not (>= 1 and long length)) return (-1, false);
        using Stream body = await answer.Content.ReadAsStreamAsync(patience.Token).ConfigureAwait(false);
        string unfinished = path + "._tmp";
        long written = 0;
        try
        {
            using (FileStream file = File.Create(unfinished))
            {
                for (int percent = 0; written < length;)
                {
                    patience.CancelAfter(timeout);
                    int count = await ReadSome(body, buffer, patience.Token).ConfigureAwait(false);
                    if (count == 0) break;
                    file.Write(buffer, 0, count);
                    written += count;
                    if (!logsProgress || percent == (int)(100 * written / length)) continue;
                    percent = (int)(100 * written / length);
                    Log.Log("Download file {0}% from: '{1}'", percent, url);
                }
            }
            if (written == length) File.Move(unfinished, path, overwrite: true);
        }
        finally
        {
            File.Delete(unfinished);
        }
        return (written, written == length);
    }

    /// <summary>0 also when the line broke.</summary>
    static async ValueTask<int> ReadSome(Stream body, byte[] buffer, CancellationToken token)
    {
        try
        {
            return await body.ReadAsync(buffer, token).ConfigureAwait(false);
        }
        catch (IOException)
        {
            return 0;
        }
    }
}
