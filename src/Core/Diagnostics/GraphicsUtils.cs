/*
 * Writes what the engine tells about the device and its quality settings to the log, as four
 * entries. ShowSystemInfo gathers each entry in one pooled StringBuilder, and Log writes and
 * empties it before the next begins. A failure is logged instead of thrown, and entries written
 * before it remain.
 */
using System;
using System.Reflection;
using System.Text;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>Logs the graphics features of the device.</summary>
public static class GraphicsUtils
{
    /// <summary>In megabytes.</summary>
    public static int systemMemorySize => SystemInfo.systemMemorySize;
    /// <summary>In megabytes.</summary>
    public static int graphicsMemorySize => SystemInfo.graphicsMemorySize;

    public static void ShowSystemInfo()
    {
        // Borrowed from the pool, so it must go back in the finally block whatever happens.
        StringBuilder? text = StringBuilderPool.Alloc(true);
        try
        {
            // Reflection picks up new properties of SystemInfo by itself. A getter that throws
            // ends the report here, before the formats and quality settings.
            foreach (PropertyInfo property in typeof(SystemInfo).GetProperties(BindingFlags.Static | BindingFlags.Public))
            {
                text.AppendLine($"{property.Name} = {property.GetValue(null)}");
            }
            Log("SystemInfo", text);
            AddSupported<RenderTextureFormat>(text, SystemInfo.SupportsRenderTextureFormat);
            Log("SupportsRenderTextureFormat", text);
            AddSupported<TextureFormat>(text, SystemInfo.SupportsTextureFormat);
            Log("SupportsTextureFormat", text);
            text.AppendLine($"qualityLevel = {QualitySettings.qualityLevel}");
            text.AppendLine($"asyncUploadBufferSize = {QualitySettings.asyncUploadBufferSize}");
            text.AppendLine($"asyncUploadTimeSlice = {QualitySettings.asyncUploadTimeSlice}");
            text.AppendLine($"anisotropicFiltering = {QualitySettings.anisotropicFiltering}");
            Log("QualitySettings", text);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        finally
        {
            StringBuilderPool.Free(ref text);
        }
    }

    /// <summary>
    /// Asks about each value of the enum and joins the supported ones on one line. Names that share
    /// a number give repeated entries, as GetValues returns one value per name.
    /// </summary>
    static void AddSupported<T>(StringBuilder text, Func<T, bool> isSupported) where T : struct, Enum =>
        text.AppendJoin(", ", Array.FindAll(Enum.GetValues<T>(), format => isSupported(format)));

    /// <summary>Writes the text as one entry of the log, and clears it.</summary>
    static void Log(string title, StringBuilder text)
    {
        // The text goes in as an argument, not as part of the format, so braces in a device's
        // values are not taken for placeholders.
        ULogFile.Shared.instance.Log("{0}:{1}{2}", title, Environment.NewLine, text);
        text.Clear();
    }
}
