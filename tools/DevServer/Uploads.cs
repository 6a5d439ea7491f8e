/*
 * Takes a form with files, checks their names and then its token, and only then writes to the
 * folder. Each file is finished under a random name before it gets its own. What was kept is noted
 * for the line of the request log.
 */
using System;
using System.IO;
using System.Linq;
using System.Security.Cryptography;
using System.Text;
using System.Threading.Tasks;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;

namespace DevServer;

/// <summary>Keeps the logs and crash reports that devices send.</summary>
sealed class Uploads(string folder, string key)
{
    /// <summary>
    /// The body may have 16 × 1,048,576 = 16,777,216 bytes. The name is counted in UTF-8 bytes, not
    /// in characters.
    /// </summary>
    const int LargestBody = 16 << 20, LongestName = 200;

    internal async Task Take(HttpContext context)
    {
        // Has to come before the form is read: the limit can't be changed once reading has begun.
        context.Features.Get<IHttpMaxRequestBodySizeFeature>()!.MaxRequestBodySize = LargestBody;
        IFormCollection form = context.Request.HasFormContentType ? await context.Request.ReadFormAsync() : FormCollection.Empty;
        IFormFileCollection files = form.Files;
        // One bad name refuses the whole request, before any file is written.
        if (files.Count == 0 || !files.All(static file => IsPlainName(file.FileName)))
        {
            context.Response.StatusCode = StatusCodes.Status400BadRequest;
            return;
        }
        // For uid 7 and time 100 this hashes "7_", the key and "_100". The hex digits are compared
        // in lower case.
        if (form["token"] != Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes($"{form["uid"]}_{key}_{form["time"]}"))))
        {
            context.Response.StatusCode = StatusCodes.Status403Forbidden;
            return;
        }
        Directory.CreateDirectory(folder);
        foreach (IFormFile file in files) await Keep(file);
        RequestLog.Note(context, string.Join(", ", files.Select(static file => $"{file.FileName} ({file.Length} bytes)")));
    }

    async Task Keep(IFormFile file)
    {
        string path = Path.Combine(folder, file.FileName), unfinished = Path.Combine(folder, Path.GetRandomFileName());
        // An upload that breaks off never stands under its final name. The move replaces an
        // earlier file of that name.
        await using (FileStream target = File.Create(unfinished)) await file.CopyToAsync(target);
        File.Move(unfinished, path, true);
    }

    /// <summary>Whether a file name is safe: it cannot lead out of the folder. Logs are named in every script.</summary>
    static bool IsPlainName(string name) =>
        name.Length > 0 && Encoding.UTF8.GetByteCount(name) <= LongestName && name[0] != '.'
        && name.All(static c => char.IsLetterOrDigit(c) || c is '.' or '_' or '-' or '+');
}
