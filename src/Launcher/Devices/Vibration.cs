using Plugins.AOT;

/// <summary>Drives the phone's vibrator.</summary>
public sealed class Vibration : VibrationAPI
{
    public static new void ExportAPIs() { }
}
