using System;

namespace Engine;

/// <summary>
/// Runs the engine on the devices that a subclass gives it. One host per process; the thread that starts it is the main thread.
/// </summary>
public abstract partial class EngineHost : IDisposable
{
    public static EngineHost? Current { get; protected set; }

    /// <summary>Brings the engine up to the first frame.</summary>
    public void Start() => throw new NotImplementedException();

    /// <summary>Runs exactly one frame.</summary>
    public void Step() => throw new NotImplementedException();

    /// <summary>Runs frames until something asks to quit; returns the exit code.</summary>
    public int Run() => throw new NotImplementedException();

    public virtual void Dispose() => GC.SuppressFinalize(this);
}
