using System;

namespace Engine;

/// <summary>The part of the texture that a particle shows.</summary>
static class SheetCell
{
    internal static Rect Of(ParticleTextureSheet sheet, in Particle particle)
    {
        int columns = sheet.numTilesX, rows = sheet.numTilesY;
        if (!sheet.enabled || columns < 1 || rows < 1) return new Rect(0, 0, 1, 1);
        bool isRow = sheet.animation == ParticleSheetRows.SingleRow;
        int count = isRow ? columns : columns * rows;
        float random = particle.Random(ParticleRandom.Sheet), share = particle.Share * sheet.cycleCount;
        float frame = sheet.frameOverTime.Evaluate(share - MathF.Floor(share), random) * count + sheet.startFrame.Evaluate(0, random) * count;
        int cell = (int)frame % count;
        if (cell < 0) cell += count;
        // Random rows have the mode 1.
        int row = isRow ? sheet.rowMode == 1 ? (int)(particle.Random(ParticleRandom.Row) * 0.9999f * rows) : sheet.rowIndex : cell / columns;
        return new Rect((float)(cell % columns) / columns, 1 - (row + 1f) / rows, 1f / columns, 1f / rows);
    }
}
