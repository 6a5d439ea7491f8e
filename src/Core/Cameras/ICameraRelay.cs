using System;
using Engine;

namespace Morvek.Gfx;

/// <summary>Tells when a camera draws, whatever pipeline it draws with.</summary>
public interface ICameraRelay
{
    Transform transform { get; }
    Camera camera { get; }

    /// <summary>Raised before the camera culls what it doesn't see.</summary>
    event Action<ICameraRelay> onBegin;
    event Action<ICameraRelay> onEnd;
}
