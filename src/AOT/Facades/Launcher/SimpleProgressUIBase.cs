/*
 * Lays down what a loading screen must implement: the elements it can show, its progress and the
 * counters beside it. The bar colours and the percentage text are shared by the screens, and
 * GetMeshText builds that text from a fraction between 0 and 1.
 */
using System;
using Engine;
using Morvek.Base;

namespace Launcher;

/// <summary>What every loading screen offers.</summary>
public abstract class SimpleProgressUIBase
{
    [Flags]
    public enum ElementMask
    {
        Background = 1,
        ProgressBar = 2,
        Version = 4,
        Logo = 8,
        Text = 16,
        /// <summary>The usual elements; the two below show on request only.</summary>
        All = Background | ProgressBar | Version | Logo | Text,
        FixAppButtom = 32,
        Tips = 64,
    }

    public static readonly Color BarColor_x = DrawingColor.Orange, BarColor_0 = DrawingColor.Orange;
    public static readonly Color BarColor_1 = DrawingColor.Yellow, BarColor_2 = DrawingColor.GreenYellow, BarColor_3 = DrawingColor.DeepSkyBlue;

    /// <summary>A percentage made of pictures, one for each digit.</summary>
    public static string progressFormatStr = "<sprite name=\"{0}\"><sprite name=\"{1}\"><size=40%><sprite name=\"%\"></size>";

    public abstract Image? progressor { get; set; }
    public abstract float progressValue { get; set; }
    public abstract int totalCount { get; set; }
    public abstract long totalSize { get; set; }
    public abstract string filename { get; set; }
    public abstract void OpenWindow(ElementMask mask, float progress, string? textOverride, Color? barColor);

    public static string GetMeshText(float progress)
    {
        // Adding 0.5 before the cut rounds to the nearest percent: 0.426 becomes 43.1 and then 43,
        // while 0.996 already becomes 100.
        int percent = (int)(progress * 100 + 0.5f);
        // Below 100 there are two digits, so 7 gives "0" and "7". From 100 on the text is fixed,
        // so progress above 1 still reads 100. A replaced format string must keep both
        // placeholders.
        return percent < 100 ? string.Format(progressFormatStr, percent / 10, percent % 10) : "<sprite name=\"1\">" + string.Format(progressFormatStr, 0, 0);
    }

    public static ElementMask PatchProgressUIElementMask(ElementMask mask) => mask;
}
