using System.Collections.Generic;

namespace Engine;

/// <summary>Shows one picture after the other out of a sheet.</summary>
public sealed class ParticleTextureSheet
{
    public bool enabled;
    /// <summary>0: the cells of a grid; 1: <see cref="sprites"/>, which must lie in the material's texture.</summary>
    public int mode;
    /// <summary>What the present picture depends on. 0: the age, 1: the speed, 2: the time, at <see cref="fps"/>.</summary>
    public int timeMode;
    public float fps = 30;
    public int numTilesX = 1, numTilesY = 1;
    public ParticleSheetRows animation;
    public int rowMode;
    public ParticleCurve frameOverTime = 0;
    public ParticleCurve startFrame;
    public int cycleCount = 1;
    public int rowIndex;
    public int uvChannelMask = -1;
    public Vector2 speedRange = new(0, 1);
    public List<Sprite?> sprites = [];

    public float frameOverTimeMultiplier { get => frameOverTime.multiplier; set => frameOverTime.multiplier = value; }
    public float startFrameMultiplier { get => startFrame.multiplier; set => startFrame.multiplier = value; }
}
