/*
 * Collects frame rate, quality, screen and job worker settings into one pooled text and writes it
 * to the log as a single entry. Write rents the text, has the Describe methods fill it ahead of
 * its own two lines, and returns it at the end. Add labels a value with the source text of its
 * argument, so renaming an expression here changes the report.
 */
using System;
using System.Text;
using Engine;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Writes a report about the device into the log.</summary>
static class SystemReport
{
    internal static void Write()
    {
        StringBuilder? text = StringBuilderPool.Alloc(true);
        try
        {
            DescribeFrames(text);
            DescribeScreen(text);
            Add(text, JobWorkers.count);
            Add(text, JobWorkers.maximumCount);
            text.AppendLine();
            ULogFile.Shared.instance.Log("ExtraInfo:{0}{1}", Environment.NewLine, text);
        }
        catch (Exception e)
        {
            // A property that throws ends the report: the exception is logged in its place, and
            // the lines gathered so far are dropped.
            ULogFile.Shared.instance.LogException(e);
        }
        finally
        {
            // Runs after a failure too, so the builder goes back to the pool either way.
            StringBuilderPool.Free(ref text);
        }
    }

    static void DescribeFrames(StringBuilder text)
    {
        Add(text, Application.targetFrameRate);
        Add(text, Application.backgroundLoadingPriority);
        text.AppendLine();
        Add(text, QualitySettings.vSyncCount);
        Add(text, QualitySettings.activeColorSpace);
        // The label is given by hand, since the captured one would be the whole string.Join call.
        Add(text, string.Join(',', QualitySettings.names), "QualitySettings.names");
        text.AppendLine();
    }

    static void DescribeScreen(StringBuilder text)
    {
        Add(text, Screen.width);
        Add(text, Screen.height);
        Add(text, Screen.dpi);
        Add(text, Screen.orientation);
        Add(text, Screen.brightness);
        Add(text, Screen.currentResolution);
        Add(text, string.Join(';', Screen.resolutions), "Screen.resolutions");
        Add(text, Screen.safeArea);
        Add(text, string.Join(';', Screen.cutouts), "Screen.cutouts");
        Add(text, Screen.autorotateToLandscapeLeft);
        Add(text, Screen.autorotateToLandscapeRight);
        Add(text, Screen.autorotateToPortrait);
        Add(text, Screen.autorotateToPortraitUpsideDown);
        text.AppendLine();
    }

    /// <summary>Adds a line with the expression in the code and its value.</summary>
    static void Add<T>(StringBuilder text, T value, [System.Runtime.CompilerServices.CallerArgumentExpression(nameof(value))] string name = "") =>
        text.AppendLine($"{name} = {value}");
}
