using System.Collections.Generic;

namespace Engine;

public sealed partial class WebRequest
{
    volatile bool _isDone;
    WebAnswer? _answer;
    long _uploaded;

    /// <summary>Any thread.</summary>
    public bool isDone => _isDone;

    public WebRequestResult result { get; private set; }

    /// <summary>Null as long as nothing failed; never empty otherwise.</summary>
    public string? error { get; private set; }

    /// <summary>0 without an answer.</summary>
    public int responseCode => _answer?.Code ?? 0;

    public ulong uploadedBytes => (ulong)_uploaded;

    /// <summary>With a file handler never more than the file holds.</summary>
    public ulong downloadedBytes => (ulong)(_download?.Report() ?? 0);

    /// <summary>From 0 to 1; 0 until the end when the server does not say how much there is.</summary>
    public float downloadProgress => _isDone ? 1 : Share(_download?.Count ?? 0, _answer?.Length ?? 0);

    public float uploadProgress => _isDone ? 1 : Share(_uploaded, _upload?.data.Length ?? 0);

    public string? GetResponseHeader(string name) => _answer?.Headers.GetValueOrDefault(name);

    /// <summary>Null without an answer.</summary>
    public Dictionary<string, string>? GetResponseHeaders() => _answer != null ? new(_answer.Headers) : null;

    static float Share(long part, long whole) => whole > 0 ? (float)part / whole : 0;
}
