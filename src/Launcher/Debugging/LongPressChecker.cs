using Engine;
using Morvek.Base;

namespace Launcher;

/// <summary>Notices three fingers that come down together and lie still: a way into what players do not need.</summary>
public static class LongPressChecker
{
    public const float KLongTouchTime = 5;

    const int Fingers = 3, FramesToPass = 9, RulerLength = 128;
    const float MostMove = 8;

    static float lastTouchDownTime;
    static bool isLongTouch;
    static int lastTouchDownFrame;
    static Vector2 lastMousePos;
    static int consoleLogIndex;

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
            (lastTouchDownTime, lastTouchDownFrame, lastMousePos, isLongTouch) = (Time.realtimeSinceStartup, Time.frameCount, Input.pointerPosition, true);
            return false;
        }
        isLongTouch &= Input.GetPointer() && (Input.pointerPosition - lastMousePos).sqrMagnitude <= MostMove * MostMove;
        if (!isLongTouch || Time.realtimeSinceStartup - lastTouchDownTime < KLongTouchTime || Time.frameCount - lastTouchDownFrame <= FramesToPass) return false;
        Reset();
        return true;
    }

    public static void app_debug_log(string? text)
    {
        string ruler = new('=', RulerLength);
        ULogFile.Shared.instance.GLog("@Console", "[{0}]\n{1}\n{2}\n{3}", consoleLogIndex++, ruler, text ?? "......", ruler);
    }

    static void Reset() => (lastTouchDownTime, isLongTouch, lastTouchDownFrame, lastMousePos) = (0, false, 0, default);
}
