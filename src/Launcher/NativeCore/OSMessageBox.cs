using System;
using Morvek.Base;

namespace Morvek.NativeCore;

/// <summary>The system's message box, which this program never shows: every question is answered with OK.</summary>
public static class OSMessageBox
{
    public const uint ID_OK = 1, ID_CANCEL = 2, ID_ABORT = 3, ID_RETRY = 4, ID_IGNORE = 5, ID_YES = 6, ID_NO = 7;
    public const uint MB_OK = 0, MB_OKCANCEL = 1, MB_ABORTRETRYIGNORE = 2, MB_YESNOCANCEL = 3, MB_YESNO = 4, MB_RETRYCANCEL = 5, MB_CANCELTRYCONTINUE = 6;
    public const uint ICON_Hand = 0x10, ICON_Question = 0x20, ICON_Exclamation = 0x30, ICON_Asterisk = 0x40, ICON_User = 0x80;

    static readonly Func<string, string, uint, uint> s_func = Show;

    static OSMessageBox() => ULogFile.Shared.instance.Log("OSMessageBox Setup.");

    public static uint Show(string title, string msg, uint flags) => ID_OK;

    public static object GetInterface() => s_func;

    public static object[] GetInterfaces() => [s_func];
}
