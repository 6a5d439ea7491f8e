using System.Collections.Generic;

namespace Engine;

public enum PermissionAnswer { Denied, DeniedForEver, Granted }

/// <summary>What the player answers when the program asks for permissions.</summary>
public sealed record PermissionProfile
{
    /// <summary>Held from the start.</summary>
    public string[] Held { get; init; } = [];
    /// <summary>By name of the permission; all others are granted.</summary>
    public IReadOnlyDictionary<string, PermissionAnswer> Answers { get; init; } = new Dictionary<string, PermissionAnswer>();
    /// <summary>The answers come this many frames after the question; 0 answers inside the call.</summary>
    public int DelayFrames { get; init; }
    /// <summary>"" when the player has forbidden advertising.</summary>
    public string AdvertisingId { get; init; } = "";
}
