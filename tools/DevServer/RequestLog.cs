using System;
using System.IO;
using System.Text;
using System.Threading;
using System.Threading.Tasks;
using Microsoft.AspNetCore.Http;

namespace DevServer;

/// <summary>One line for each request of this run.</summary>
sealed class RequestLog : IDisposable
{
    static readonly object s_noteKey = new();

    readonly Lock _lock = new();
    readonly FileStream? _file;

    /// <summary>Opens the file. Where that fails, the server works without a list of requests.</summary>
    internal RequestLog(string path)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
            // Deleted, not overwritten: an older server that still runs goes on with its own file.
            File.Delete(path);
            _file = new FileStream(path, FileMode.CreateNew, FileAccess.Write, FileShare.ReadWrite, bufferSize: 0);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            Console.Error.WriteLine($"The development server lists no requests: {failure.Message}");
        }
    }

    public void Dispose() => _file?.Dispose();

    /// <summary>Adds to the line of a request what its address does not tell.</summary>
    internal static void Note(HttpContext context, string note) => context.Items[s_noteKey] = note;

    internal async Task Write(HttpContext context, RequestDelegate next)
    {
        try
        {
            await next(context);
        }
        catch (Exception fault)
        {
            int status = StatusOf(fault);
            if (status == StatusCodes.Status500InternalServerError && !context.RequestAborted.IsCancellationRequested)
                Console.Error.WriteLine($"The development server has failed at {context.Request.Path}. {fault}");
            if (context.Response.HasStarted) context.Abort();
            else context.Response.StatusCode = status;
            Note(context, fault.Message);
        }
        var (request, note) = (context.Request, context.Items[s_noteKey]);
        Write($"{context.Response.StatusCode} {request.Method} {request.Host}{request.Path} {note}");
    }

    internal void Write(string line)
    {
        try
        {
            lock (_lock) _file?.Write(Encoding.UTF8.GetBytes($"{DateTime.Now:HH:mm:ss.fff} {line.TrimEnd()}\n"));
        }
        catch (IOException)
        {
            // The disk is full. The game will say so.
        }
    }

    static int StatusOf(Exception fault) => fault switch
    {
        BadHttpRequestException refused => refused.StatusCode,
        InvalidDataException => StatusCodes.Status400BadRequest,
        _ => StatusCodes.Status500InternalServerError,
    };
}
