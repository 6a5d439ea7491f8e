using System;
using System.Collections.Generic;
using System.IO;
using System.Net.Http;
using System.Text;

namespace Engine;

/// <summary>The body that a web request sends.</summary>
public class UploadHandler : IDisposable
{
    /// <summary>The data is copied.</summary>
    public UploadHandler(ReadOnlySpan<byte> data, string contentType = "application/octet-stream") =>
        (this.data, this.contentType) = (data.ToArray(), contentType);

    public byte[] data { get; }

    public string contentType { get; set; }

    /// <summary>Fields as a browser sends them.</summary>
    public static UploadHandler Form(IEnumerable<KeyValuePair<string, string>> fields)
    {
        var text = new StringBuilder();
        foreach (var (name, value) in fields) text.Append(text.Length > 0 ? "&" : "").Append(Escape(name)).Append('=').Append(Escape(value));
        return new UploadHandler(Encoding.UTF8.GetBytes(text.ToString()), "application/x-www-form-urlencoded");
    }

    /// <summary>Fields and files, each a part of its own.</summary>
    public static UploadHandler Multipart(IEnumerable<MultipartField> fields)
    {
        using var content = new MultipartFormDataContent();
        foreach (var field in fields)
        {
            var part = new ByteArrayContent(field.Data);
            if (field.ContentType != null) part.Headers.TryAddWithoutValidation("Content-Type", field.ContentType);
            if (field.FileName != null) content.Add(part, field.Name, field.FileName);
            else content.Add(part, field.Name);
        }
        var stream = new MemoryStream();
        content.CopyTo(stream, null, default);
        return new UploadHandler(stream.ToArray(), content.Headers.ContentType!.ToString());
    }

    public virtual void Dispose() => GC.SuppressFinalize(this);

    static string Escape(string? text) => Uri.EscapeDataString(text ?? "").Replace("%20", "+");
}

public readonly record struct MultipartField(string Name, byte[] Data, string? FileName = null, string? ContentType = null)
{
    public MultipartField(string name, string text) : this(name, Encoding.UTF8.GetBytes(text)) { }
}
