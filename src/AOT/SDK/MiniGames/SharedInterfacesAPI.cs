using System;
using Morvek.Base;

namespace Morvek.SDK;

/// <summary>What the game asks of the platform that it runs in: to check texts, and to copy and paste. Answers come in a later frame.</summary>
public partial class SharedInterfacesAPI
{
    /// <summary>Where a text that is checked comes from.</summary>
    public enum TextSource { Chat = 1, RoleNickName = 2, ForumNickName = 3, ForumContent = 4, LaborUnion = 5, BulletScreen = 6, Other = 7 }

    public static Action<string?, Action<bool>?, string?, string?, TextSource>? API_CheckTextAsync;
    public static Func<string?, Action<bool, string>?, bool>? API_SetClipboardData;
    public static Func<Action<bool, string>?, bool>? API_GetClipboardData;

    static SharedInterfacesAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Bind("Morvek.SDK.SharedInterfaces");

    public static void CheckTextAsync(string? text, Action<bool>? callback, string? account, string? nickname, TextSource source) =>
        API_CheckTextAsync?.Invoke(text, callback, account, nickname, source);

    public static bool SetClipboardData(string? data, Action<bool, string>? callback) => API_SetClipboardData?.Invoke(data, callback) ?? false;
    public static bool GetClipboardData(Action<bool, string>? callback) => API_GetClipboardData?.Invoke(callback) ?? false;

    static void Bind(string implementation) => Facade.Bind(typeof(SharedInterfacesAPI), implementation, AssemblyID.Assembly_Host_firstpass);
}
