using Assets.Plugins.Launcher;
using Game.UI;
using Morvek.Base;
using Network;
using Network.Messages.PlumeGame;

namespace PlumeGame.Login;

/// <summary>Sends players with an application that is too old to the store; until then nobody signs in.</summary>
static class UpdatePrompt
{
    const int Text_Title = 1000210, Text_Content = 1000229, Text_Yes = 1000064, Text_No = 1000084;

    static bool s_isOpen;
    /// <summary>Set when a developer has closed the question to go on with the old application.</summary>
    static bool s_isCancelled;

    internal static void Show()
    {
        ULogFile.Shared.instance.Log("[App] Application should be updated. current version: '{0}'", EngineAPIWrapper.Application.version);
        string store = ApplicationWorkingEnv.TryGetCurrent(false)?.appStoreURL ?? "";
        if (GameServerChoice.Listed is { } server)
        {
            ULogFile.Shared.instance.Log(
                "[App] game server: name = '{0}', address = '{1}:{2}', prod = {3}\nappStoreURL = '{4}'",
                server.name, server.ip, server.port, server.isProd, store);
        }
        LoginFlowBase.ApplicationShouldBeUpdated = !EngineUtils.isEditor || !s_isCancelled;
        if (!LoginFlowBase.ApplicationShouldBeUpdated) return;
        if (Networker.valid) Networker.sharedInstance!.Disconnect(notify: true, clearConnectionInfo: true);
        NetReconnectorAPI.SetEnable(false, "应用需要更新，关闭自动重连", null, disconnectNetworkWhenDisable: true);
        if (s_isOpen) return;
        s_isOpen = true;
        CommonUtilsAPI.ShowTips(Text_Content, log: false);
        CommonUtilsAPI.OpenConfirmWindow(
            CommonUtilsAPI.GetLocalizedText(Text_Title), CommonUtilsAPI.GetLocalizedText(Text_Content),
            CommonUtilsAPI.GetLocalizedText(Text_Yes), CommonUtilsAPI.GetLocalizedText(Text_No),
            () => OpenStore(store), Cancel, EngineUtils.isEditor ? ConfirmType.YesOrNo : ConfirmType.Yes, null);
    }

    static void OpenStore(string store)
    {
        if (store.Length > 0) EngineAPIWrapper.Application.OpenURL(store);
        ULogFile.Shared.instance.Log("[App] jump to appstore button clicked: '{0}'", store);
        Close();
    }

    static void Cancel()
    {
        s_isCancelled = true;
        Close();
    }

    /// <summary>Who was playing when the news came has no line any more, and nothing that they do would be kept.</summary>
    static void Close()
    {
        s_isOpen = false;
        NetReconnectorAPI.TryReturnToLoginState("应用需要更新", LogoutMode.None);
    }
}
