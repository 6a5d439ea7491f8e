using System.Collections.Generic;

namespace Engine;

/// <summary>The ears: where sounds in space are heard from. Of several the one that was enabled first counts.</summary>
public sealed class AudioListener : Behaviour
{
    static readonly List<AudioListener> s_enabled = [];

    internal static AudioListener? Current => s_enabled.Count > 0 ? s_enabled[0] : null;

    internal override void EngineEnable() => s_enabled.Add(this);
    internal override void EngineDisable() => s_enabled.Remove(this);
}
