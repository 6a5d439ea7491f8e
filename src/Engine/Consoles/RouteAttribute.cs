using System;
using System.Net;
using System.Text.RegularExpressions;

namespace Engine;

/// <summary>Makes a static method with one <see cref="RouteContext"/> answer requests of the remote console.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class RouteAttribute(string pattern, string methods = "GET", bool mainThread = true) : Attribute
{
    public Regex Pattern { get; } = new($"^{pattern}$", RegexOptions.None, TimeSpan.FromSeconds(1));
    public string Methods { get; } = methods;
    public bool MainThread { get; } = mainThread;
}

public sealed record RouteContext(Match match, HttpListenerRequest request, HttpListenerResponse response);
