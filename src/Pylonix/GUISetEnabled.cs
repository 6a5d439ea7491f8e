using System;
using Engine;

namespace Morvek.Pylonix;

/// <summary>Restores whether the immediate user interface is enabled at the end of a block.</summary>
public readonly record struct GUISetEnabled(bool PreviousEnabled) : IDisposable
{
    public void Dispose() => GUI.enabled = PreviousEnabled;
}
