using System;

namespace Engine;

/// <summary>Leads host names to the addresses that the host profile gives them. Any thread.</summary>
public static class HostNames
{
    /// <summary>The same host and port when the profile says nothing about them.</summary>
    public static (string Host, int Port) Resolve(string host, int port)
    {
        var names = Application.Profile.HostNames;
        if (!names.TryGetValue($"{host}:{port}", out string? target) && !names.TryGetValue(host, out target)) return (host, port);
        int colon = target.LastIndexOf(':');
        return colon < 0 ? (target, port) : (target[..colon], int.Parse(target.AsSpan(colon + 1)));
    }
}
