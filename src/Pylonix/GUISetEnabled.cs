using System;
using Engine;

namespace Morvek.Pylonix;

/// <summary>Sets at the end of a block whether the immediate texts answer, as it was before.</summary>
public readonly record struct GUISetEnabled(bool PreviousEnabled) : IDisposable
{
    public void Dispose() => GUI.enabled = PreviousEnabled;
}
