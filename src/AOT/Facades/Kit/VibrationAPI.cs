using System;
using Morvek.Base;

namespace Plugins.AOT;

/// <summary>Lets the phone buzz. Other devices do nothing.</summary>
public class VibrationAPI
{
    public static Action? API_VibratePop, API_VibratePeek, API_VibrateNope;
    public static Action<long, int>? API_Vibrate_LI;
    public static Action<long[]?, int, object?>? API_Vibrate_LnIO;
    public static Action<long[]?, int[]?, int, object?>? API_Vibrate_LnInIO;
    public static Action? API_Cancel;
    public static Func<bool>? API_HasVibrator, API_HasAmplitudeControl;
    public static Action? API_Vibrate;

    static VibrationAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(VibrationAPI), "Vibration", AssemblyID.Assembly_Host_firstpass);

    public static void VibratePop() => API_VibratePop?.Invoke();
    public static void VibratePeek() => API_VibratePeek?.Invoke();
    public static void VibrateNope() => API_VibrateNope?.Invoke();

    /// <param name="amplitude">From 1 to 255; anything else is the device's own strength.</param>
    public static void Vibrate(long milliseconds, int amplitude) => API_Vibrate_LI?.Invoke(milliseconds, amplitude);

    /// <param name="timings">Milliseconds off and on in turn.</param>
    /// <param name="repeatIndex">Where to begin again; -1 for once.</param>
    /// <param name="cacheKey">Names the pattern, whose effect is then kept.</param>
    public static void Vibrate(long[]? timings, int repeatIndex, object? cacheKey) => API_Vibrate_LnIO?.Invoke(timings, repeatIndex, cacheKey);
    public static void Vibrate(long[]? timings, int[]? amplitudes, int repeatIndex, object? cacheKey) =>
        API_Vibrate_LnInIO?.Invoke(timings, amplitudes, repeatIndex, cacheKey);

    public static void Cancel() => API_Cancel?.Invoke();
    public static bool HasVibrator() => API_HasVibrator?.Invoke() ?? false;
    public static bool HasAmplitudeControl() => API_HasAmplitudeControl?.Invoke() ?? false;
    public static void Vibrate() => API_Vibrate?.Invoke();
}
