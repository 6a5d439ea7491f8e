/*
 * Holds the sheet animation settings of one particle system apart from that system, so that they
 * can be put on another. CopyFrom reads them from a module that is on, and ApplyTo writes the same
 * set to a system and turns its module on. Neither method touches sprite, so that list has to be
 * filled and applied by other code.
 */
using System.Collections.Generic;
using Engine;

namespace Morvek.Core.Gfx;

/// <summary>Pictures out of a sheet.</summary>
public sealed class TextureSheetAnimationModule
{
    public int mode, timeMode, numTilesX, numTilesY, rowMode, cycleCount, rowIndex, uvChannelMask;
    public float fps, frameOverTimeMultiplier, startFrameMultiplier;
    public ParticleSheetRows animation;
    public MinMaxCurve frameOverTime, startFrame;
    public Vector2 speedRange;
    /// <summary>Kept in stored records; systems keep their own.</summary>
    public List<Sprite>? sprite;

    public bool CopyFrom(ParticleTextureSheet source)
    {
        // A module that is off gives nothing: the fields keep what they held before, which in a
        // new object are the defaults.
        if (!source.enabled) return false;
        (mode, timeMode, fps, numTilesX, numTilesY) = (source.mode, source.timeMode, source.fps, source.numTilesX, source.numTilesY);
        (animation, rowMode, frameOverTime, frameOverTimeMultiplier) = (source.animation, source.rowMode, source.frameOverTime, source.frameOverTimeMultiplier);
        (startFrame, startFrameMultiplier, cycleCount, rowIndex) = (source.startFrame, source.startFrameMultiplier, source.cycleCount, source.rowIndex);
        (uvChannelMask, speedRange) = (source.uvChannelMask, source.speedRange);
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        // Nothing is assigned back to the system afterwards, so the code counts on target writing
        // through to it.
        ParticleTextureSheet target = system.textureSheetAnimation;
        target.enabled = true;
        (target.mode, target.timeMode, target.fps, target.numTilesX, target.numTilesY) = (mode, timeMode, fps, numTilesX, numTilesY);
        (target.animation, target.rowMode, target.frameOverTime, target.frameOverTimeMultiplier) = (animation, rowMode, frameOverTime, frameOverTimeMultiplier);
        (target.startFrame, target.startFrameMultiplier, target.cycleCount, target.rowIndex) = (startFrame, startFrameMultiplier, cycleCount, rowIndex);
        (target.uvChannelMask, target.speedRange) = (uvChannelMask, speedRange);
        return true;
    }
}
