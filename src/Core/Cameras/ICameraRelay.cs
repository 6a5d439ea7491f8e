using System;
using Engine;

namespace Morvek.Gfx;

/// <summary>Tells when a camera draws, whatever pipeline it draws with.</summary>
public interface ICameraRelay
{
    Transform transform { get; }
    Camera camera { get; }

    /// <summary>Before the camera looks what it sees.</summary>
    event Action<ICameraRelay> onBegin;
    event Action<ICameraRelay> onEnd;
}
