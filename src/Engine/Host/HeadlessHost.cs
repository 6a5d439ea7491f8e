using System;

namespace Engine;

/// <summary>The engine without window, sound and graphics card; its clock moves only by hand.</summary>
public sealed partial class HeadlessHost : EngineHost
{
    /// <summary>Moves the clock and runs exactly one frame.</summary>
    public void Step(double unscaledSeconds) => throw new NotImplementedException();
}
