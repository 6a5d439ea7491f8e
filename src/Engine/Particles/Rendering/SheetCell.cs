/*
 * Chooses a sprite from a list or a cell from a grid and returns its rectangle in texture
 * coordinates, falling back to the whole texture when there is nothing to choose from. Pick adds a
 * start to the progress of the animation, which comes from age and frame rate or, through
 * Progress, from speed or Share.
 */
using System;

namespace Engine;

/// <summary>The part of the texture that a particle shows.</summary>
static class SheetCell
{
    internal static Rect Of(ParticleTextureSheet sheet, in Particle particle)
    {
        var whole = new Rect(0, 0, 1, 1);
        if (!sheet.enabled) return whole;
        if (sheet.mode == 1)
        {
            Sprite? sprite = sheet.sprites.Count > 0 ? sheet.sprites[Pick(sheet, particle, sheet.sprites.Count)] : null;
            return sprite != null ? sprite.UV : whole;
        }
        int columns = sheet.numTilesX, rows = sheet.numTilesY;
        if (columns < 1 || rows < 1) return whole;
        bool isRow = sheet.animation == ParticleSheetRows.SingleRow;
        int cell = Pick(sheet, particle, isRow ? columns : columns * rows);
        // In row mode 1 each particle has a random row.
        int row = isRow ? sheet.rowMode == 1 ? (int)(particle.Random(ParticleRandom.Row) * 0.9999f * rows) : sheet.rowIndex : cell / columns;
        // Rows count from the top, but v grows upwards. In a sheet of 4 by 2, cell 5 is column 1
        // of row 1, at x = 0.25 and y = 1 - 2 / 2 = 0.
        return new Rect((float)(cell % columns) / columns, 1 - (row + 1f) / rows, 1f / columns, 1f / rows);
    }

    static int Pick(ParticleTextureSheet sheet, in Particle particle, int count)
    {
        float random = particle.Random(ParticleRandom.Sheet), start = sheet.startFrame.Evaluate(0, random) * count;
        float run = sheet.timeMode == 2 ? particle.Age * sheet.fps : sheet.frameOverTime.Evaluate(Progress(sheet, particle), random) * count;
        int cell = (int)(start + run) % count;
        // The remainder keeps the sign of the sum, so -3 of 8 cells becomes 5.
        return cell < 0 ? cell + count : cell;
    }

    static float Progress(ParticleTextureSheet sheet, in Particle particle)
    {
        if (sheet.timeMode == 1) return particle.SpeedShare(sheet.speedRange);
        float share = particle.Share * sheet.cycleCount;
        // Dropping the whole part starts each cycle anew: a Share of 0.6 with 2 cycles gives 1.2,
        // thus 0.2.
        return share - MathF.Floor(share);
    }
}
