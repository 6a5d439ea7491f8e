namespace Morvek.Base;

/// <summary>The palette of console and log text; <see cref="Default"/> means no colour.</summary>
public enum ColorIndex
{
    Default, Black, White, Grey, Red, Green, Blue, Cyan, Magenta, Yellow,
    DarkBlue, LightBlue, Purple, Silver, Orange, Brown, Maroon, DarkGreen, Olive, Clear,
}
