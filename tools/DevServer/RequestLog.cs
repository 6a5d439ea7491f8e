using System;
using System.IO;
using System.Threading.Tasks;
using Microsoft.AspNetCore.Http;

namespace DevServer;

/// <summary>One line for each request of this run.</summary>
sealed class RequestLog : IDisposable
{
    static readonly object s_noteKey = new();

    readonly TextWriter _file;

    internal RequestLog(string path)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        // A server that still runs keeps its own file.
        File.Delete(path);
        _file = TextWriter.Synchronized(new StreamWriter(new FileStream(path, FileMode.CreateNew, FileAccess.Write, FileShare.ReadWrite)) { AutoFlush = true });
    }

    public void Dispose() => _file.Dispose();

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
            if (context.Response.HasStarted) context.Abort();
            else context.Response.StatusCode = StatusOf(fault);
            Note(context, fault.Message);
        }
        var (request, note) = (context.Request, context.Items[s_noteKey]);
        _file.WriteLine($"{DateTime.Now:HH:mm:ss.fff} {context.Response.StatusCode} {request.Method} {request.Host}{request.Path} {note}".TrimEnd());
    }

    static int StatusOf(Exception fault) => fault switch
    {
        BadHttpRequestException refused => refused.StatusCode,
        InvalidDataException => StatusCodes.Status400BadRequest,
        _ => StatusCodes.Status500InternalServerError,
    };
}
