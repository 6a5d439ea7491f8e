/*
 * Passes calls to the connection keeper "Network.Messages.PlumeGame.NetReconnector" through static
 * delegates. The static constructor binds them before the first static member is used. Without a
 * delegate, commands do nothing and questions give false or null, so a caller gets no sign that a
 * command was dropped.
 */
using System;
using Morvek.Base;
using PlumeGame.Login;

namespace Network.Messages.PlumeGame;

/// <summary>The connection keeper of the game-logic module.</summary>
public static class NetReconnectorAPI
{
    public static Func<bool>? API_get_valid;
    public static Func<INetReconnector?>? API_get_sharedInstance;
    public static Func<string?, LogoutMode, bool>? API_TryReturnToLoginState;
    public static Action<bool, string?, INetReconnector.Status?, bool>? API_SetEnable;
    public static Action? API_SendAdjustSDKParams;
    public static Action<bool>? API_ResetKickOutState;
    public static Action<string?>? API_SaveReconnectSign;
    /// <summary>
    /// The types alone fix the order here: device id, address, port, connected, account type,
    /// account, user id. Swapping two values of the same type, such as port and account type, would
    /// still compile.
    /// </summary>
    public static Action<string?, string?, int, bool, int, string?, long>? API_SaveConnectionInfo;

    static NetReconnectorAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(NetReconnectorAPI), "Network.Messages.PlumeGame.NetReconnector", AssemblyID.Game_Main);

    public static bool valid => API_get_valid?.Invoke() ?? false;
    public static INetReconnector? sharedInstance => API_get_sharedInstance?.Invoke();

    /// <summary>
    /// False covers both a refusal and a missing implementation.
    /// </summary>
    public static bool TryReturnToLoginState(string? msg, LogoutMode logoutMode) => API_TryReturnToLoginState?.Invoke(msg, logoutMode) ?? false;
    public static void SetEnable(bool enable, string? logText, INetReconnector.Status? status, bool disconnectNetworkWhenDisable) =>
        API_SetEnable?.Invoke(enable, logText, status, disconnectNetworkWhenDisable);
    public static void SendAdjustSDKParams() => API_SendAdjustSDKParams?.Invoke();
    public static void ResetKickOutState(bool value) => API_ResetKickOutState?.Invoke(value);
    public static void SaveReconnectSign(string? sign) => API_SaveReconnectSign?.Invoke(sign);
    public static void SaveConnectionInfo(string? deviceId, string? ip, int port, bool connected, int accountType, string? account, long userId) =>
        API_SaveConnectionInfo?.Invoke(deviceId, ip, port, connected, accountType, account, userId);
}
