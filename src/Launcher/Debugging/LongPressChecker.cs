using Engine;
using Morvek.Base;

namespace Launcher;

/// <summary>Notices three fingers that come down together and lie still: a way into what players do not need.</summary>
public static class LongPressChecker
{
    public const float KLongTouchTime = 5;

    const int Fingers = 3, FramesToPass = 9, RulerLength = 128;
    const float MostMove = 8;

    static float s_lastTouchDownTime;
    static bool s_isLongTouch;
    static int s_lastTouchDownFrame;
    static Vector2 s_lastMousePos;
    static int s_consoleLogIndex;

    /// <summary>To be asked once per frame; true once for each press.</summary>
    public static bool Check()
    {
        if (Input.anyKey || Input.touchCount != Fingers)
        {
            Reset();
            return false;
        }
        if (Input.GetPointerDown())
        {
            (s_lastTouchDownTime, s_lastTouchDownFrame) = (Time.realtimeSinceStartup, Time.frameCount);
            (s_lastMousePos, s_isLongTouch) = (Input.pointerPosition, true);
            return false;
        }
        s_isLongTouch &= Input.GetPointer() && (Input.pointerPosition - s_lastMousePos).sqrMagnitude <= MostMove * MostMove;
        if (!s_isLongTouch || Time.realtimeSinceStartup - s_lastTouchDownTime < KLongTouchTime || Time.frameCount - s_lastTouchDownFrame <= FramesToPass)
            return false;
        Reset();
        return true;
    }

    public static void app_debug_log(string? text)
    {
        string ruler = new('=', RulerLength);
        ULogFile.Shared.instance.GLog("@Console", "[{0}]\n{1}\n{2}\n{3}", s_consoleLogIndex++, ruler, text ?? "......", ruler);
    }

    static void Reset() => (s_lastTouchDownTime, s_isLongTouch, s_lastTouchDownFrame, s_lastMousePos) = (0, false, 0, default);
}
