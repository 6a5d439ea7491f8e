using System;
using System.IO;
using System.Text.Json;
using System.Threading.Tasks;
using Microsoft.AspNetCore.Http;

namespace DevServer;

/// <summary>Takes the beacons that tell how far a device gets.</summary>
static class Beacons
{
    internal const int LargestBody = 1 << 14;

    /// <summary>A host that only the developers' network has: a device that gets the word for an answer knows that it is in that network.</summary>
    const string InternalHost = "collector.plume.test", InternalWord = "ok";

    internal static async Task Take(HttpContext context)
    {
        using var body = new StreamReader(context.Request.Body);
        if (ActionOf(await body.ReadToEndAsync()) is not { } action)
        {
            context.Response.StatusCode = StatusCodes.Status400BadRequest;
            return;
        }
        RequestLog.Note(context, $"beacon {action}");
        if (context.Request.Host.Host == InternalHost) await context.Response.WriteAsync(InternalWord);
    }

    /// <summary>The body is the Base64 text of a JSON object.</summary>
    static int? ActionOf(string body)
    {
        try
        {
            using var beacon = JsonDocument.Parse(Convert.FromBase64String(body));
            return beacon.RootElement.GetProperty("action").GetInt32();
        }
        catch (Exception fault) when (fault is FormatException or JsonException or InvalidOperationException or System.Collections.Generic.KeyNotFoundException)
        {
            return null;
        }
    }
}
