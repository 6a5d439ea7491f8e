/*
 * Logs direction and button masks, one line for each set bit, sorted into went down, came up and
 * still held; both handlers share Print and differ in how they name a bit.
 */
using System;
using Engine;
using Morvek.Base;
using static ZUVovadar.SimpleInput;
using Button = ZUVovadar.SimpleInput.Button;

namespace ZUVovadar;

/// <summary>Prints what the game pad tells.</summary>
public sealed class GOU_SimpleInputListener : Behaviour
{
    [Stored] bool m_debugLog;

    public void OnDirectionChanged(Direction mask) => Print("key", (int)mask, static bit => EnumInt32<Direction>.ToString((Direction)bit));
    public void OnButtonChanged(Button mask) => Print("button", (int)mask, static bit => EnumInt32<Button>.ToString((Button)bit));

    void Print(string kind, int mask, Func<int, string> name)
    {
        if (!m_debugLog) return;
        int wentDown = mask >> Down & Mask;
        PrintEach(ColorIndex.Green, "triggered", wentDown);
        PrintEach(ColorIndex.Cyan, "un-triggered", mask >> Up & Mask);
        // Bits that went down in this frame are taken out, so 0x0101 prints as triggered alone.
        PrintEach(ColorIndex.Yellow, "pressed", mask & Mask & ~wentDown);

        void PrintEach(ColorIndex color, string what, int bits)
        {
            using var scope = UDebug.ChangeColor(color);
            // Callers mask to eight bits, so the shift can't overflow; 5 gives bits 1 and 4, zero
            // none.
            for (int bit = 1; bit <= bits; bit <<= 1)
            {
                if ((bits & bit) != 0) UDebug.Print("Direction {0} {1}: '{2}', frame: {3}", kind, what, name(bit), Time.frameCount);
            }
        }
    }
}
