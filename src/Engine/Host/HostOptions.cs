using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>How a host is to be started.</summary>
public sealed record HostOptions
{
    public HostProfile Profile { get; init; } = HostProfile.SimulatedAndroid;
    /// <summary>Loaded before the first frame; none starts with an empty scene.</summary>
    public string? FirstScene { get; init; }
    /// <summary>Simple names of the compiled modules, in the order in which they are loaded and their start-up hooks run.</summary>
    public IReadOnlyList<string> Modules { get; init; } = [];
    /// <summary>Warnings and failures; the log file gets all messages in any case.</summary>
    public bool LogToConsole { get; init; } = true;
    /// <summary>What a restart does; tests only note that one was asked for.</summary>
    public Action Restart { get; init; } = ProcessImage.Restart;
}
