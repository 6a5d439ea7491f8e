using System;
using System.Collections.Concurrent;
using System.Net;
using System.Threading.Tasks;

namespace Extensions.Tests.Downloads;

/// <summary>A server of one file, which can go wrong in the ways that servers and lines do.</summary>
sealed class FileServer : IDisposable
{
    readonly LocalServer _server;

    public FileServer(byte[] file)
    {
        File = file;
        _server = new LocalServer(Answer);
    }

    public string Url => _server.Url + "/";
    public byte[] File { get; set; }
    public bool KnowsRanges { get; set; } = true;
    /// <summary>Bytes after which an answer stops.</summary>
    public int Stop { get; set; } = int.MaxValue;
    /// <summary>A stopped answer leaves the line open.</summary>
    public bool IsSilentAfterStop { get; set; }
    /// <summary>After the stop a byte comes now and then, but never the last.</summary>
    public bool IsDripping { get; set; }
    /// <summary>The ranges asked for; an empty text asks for all.</summary>
    public ConcurrentQueue<string> Ranges { get; } = new();

    public void Dispose() => _server.Dispose();

    async Task Answer(HttpListenerContext context)
    {
        string range = context.Request.Headers["Range"] ?? "";
        Ranges.Enqueue(range);
        int start = KnowsRanges && range.Length > 0 ? int.Parse(range["bytes=".Length..].TrimEnd('-')) : 0;
        HttpListenerResponse response = context.Response;
        response.StatusCode = start == 0 ? 200 : start < File.Length ? 206 : 416;
        ReadOnlyMemory<byte> body = start < File.Length ? File.AsMemory(start) : default;
        response.ContentLength64 = body.Length;
        await response.OutputStream.WriteAsync(body[..Math.Min(body.Length, Stop)]);
        for (int i = Stop; IsDripping && i < body.Length - 1; i++)
        {
            await Task.Delay(20);
            await response.OutputStream.WriteAsync(body.Slice(i, 1));
        }
        if (body.Length <= Stop) response.Close();
        else if (!IsSilentAfterStop) response.Abort();
    }
}
