/*
 * Moves the progress bar, both by real reports and by itself while none come. SetProgress takes a
 * report and notes its time and frame; Tick compares these with the present and lets Creep push
 * the bar on when the wait grows long. Tick also moves the dots at the end of the text. Times are
 * unscaled, so a paused or slowed game does not stop the bar.
 */
using System;
using Engine;
using Morvek.Base;

namespace Launcher;

public sealed partial class SimpleProgressUI
{
    const double DotsInterval = 0.5, CreepInterval = 1.25;
    const float MostStep = 0.25f, LeastStep = 0.01f, CreepLimit = 0.99f;
    const int FewestFrames = 2;

    int lastProgressUpdateFrame;
    double lastProgressUpdateTime, lastFakeProgressAdvanceTime, lastDotsTime;

    static double Now => Time.unscaledTimeAsDouble;

    public static float GetProgress() => isOpened && _UI!._progressor != null ? Math.Clamp(_UI._progressor.fillAmount, 0, 1) : 0;

    /// <summary>Only forward.</summary>
    public static void SetProgress(float value, bool advanceCheck)
    {
        if (!isOpened || _UI!._progressor == null) return;
        // Done before the comparison, so even a report that brings no progress removes a
        // percentage from the text.
        _UI.DropPercentage();
        value = Math.Clamp(value, 0, 1);
        // Leaves the timers alone as well. If the bar has crept to 0.62, a report of 0.6 changes
        // nothing and does not delay the next creep.
        if (value <= _UI._progressor.fillAmount) return;
        (_UI.lastProgressUpdateTime, _UI.lastProgressUpdateFrame) = (Now, Time.frameCount);
        _UI._progressor.fillAmount = value;
    }

    /// <summary>Tells developers how long a report of progress was waited for, and how much it brought.</summary>
    public static void ReportProgressUpdateElapsedTimeMS(SimpleProgressUI ui, float preProgress, double preProgressUpdateTime, int preProgressUpdateFrame)
    {
        if (!UDebug.enabled || ui._progressor == null) return;
        // The earlier values must be taken before the report and this called after it. 80 frames
        // in 1600 ms print in yellow as 50 fps.
        int elapsed = (int)((ui.lastProgressUpdateTime - preProgressUpdateTime) * 1000), frames = ui.lastProgressUpdateFrame - preProgressUpdateFrame;
        int fill = ToPercent(ui._progressor.fillAmount), gain = ToPercent(ui._progressor.fillAmount - preProgress);
        using var color = UDebug.ChangeColor(elapsed switch { >= 2000 => ColorIndex.Red, >= 1500 => ColorIndex.Yellow, >= 1000 => ColorIndex.White, _ => ColorIndex.Grey });
        UDebug.Print(
            "[SimpleProgressUI] progress: {0}/{1}{2}%, deltaFrame = {3}, deltaTime = {4}/MS, fps = {5:0.00}", fill, gain >= 1 ? "+" : "", gain, frames, elapsed, frames * 1000f / Math.Max(elapsed, 1));
    }

    static int ToPercent(float part) => (int)(Math.Clamp(part, 0, 1) * 100);

    void ResetTimers()
    {
        lastProgressUpdateTime = lastFakeProgressAdvanceTime = Now;
        lastProgressUpdateFrame = Time.frameCount;
    }

    void Tick()
    {
        if (Now - lastDotsTime >= DotsInterval)
        {
            lastDotsTime = Now;
            MoveDots();
        }
        // Both must hold: one long frame can last over 1.25 seconds without any chance for a
        // report, so time alone would not prove a wait.
        bool isWaiting = Time.frameCount - lastProgressUpdateFrame >= FewestFrames && Now - lastProgressUpdateTime >= CreepInterval;
        if (!isWaiting || Now - lastFakeProgressAdvanceTime < CreepInterval) return;
        if (_progressor == null || !_progressor.isActiveAndEnabled || _progressor.fillAmount >= 1) return;
        lastFakeProgressAdvanceTime = Now;
        _progressor.fillAmount = Creep(_progressor.fillAmount);
        DropPercentage();
    }

    void MoveDots()
    {
        // Runs from 0 to 5 and changes each second: at 8400 ms it is 2. A text without the six
        // places gives -1 and is left as it is.
        int dots = (int)(Utils.GetSystemTicksMS() / 1000 % LoadingText.TailLength), shown = LoadingText.CountTail(_rawText);
        if (shown >= 0 && shown != dots) Show(LoadingText.WithDots(_rawText, dots));
    }

    /// <summary>Ever smaller steps, and never to the end.</summary>
    internal static float Creep(float fill)
    {
        // The smallest positive number marks the start; the next step from there is the full 0.25.
        if (fill <= 0) return float.Epsilon;
        if (fill >= CreepLimit) return fill;
        float eased = fill < 0.5f ? 4 * fill * fill * fill : 1 - MathF.Pow(2 - 2 * fill, 3) / 2;
        // The step shrinks as the eased curve rises: 0.5 gives 0.5 eased, a step of 0.125 and so
        // 0.625. Near 0.9 the curve would leave about 0.001, so LeastStep takes over and gives
        // 0.91.
        return MathF.Min(fill + MathF.Max(MostStep * Math.Clamp(1 - eased, 0, 1), LeastStep), CreepLimit);
    }

    /// <summary>A percentage in the text would no longer be true.</summary>
    void DropPercentage()
    {
        if (_rawText.Contains('%')) SetRawText(LoadingText.Translate(InstallingText));
    }
}
