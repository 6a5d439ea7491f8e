using System.Numerics;
using Game.UI;
using UIElement = Game.UI.ILoginWindow.UIElement;

namespace PlumeGame.Login;

/// <summary>Shows on the game's login window what a running login wants. Without a window nothing happens.</summary>
static class LoginScreen
{
    const string Name = "LoginWindow";

    /// <summary>Null while there is no such window that the player can use.</summary>
    internal static ILoginWindow? Ready => WindowIDsStaticCache.GetWindow<ILoginWindow>(Name, isReady: true);

    /// <summary>The window, which is opened first where it is closed; null in a game without one.</summary>
    internal static ILoginWindow? Open() => WindowIDsStaticCache.TryGetOrOpenWindow<ILoginWindow>(Name);

    internal static void ShowAccountField(bool isShown) =>
        Open()?.SetUIElements(isShown ? UIElement.AccountInputField : UIElement.None, UIElement.AccountInputField);

    internal static void ShowStartButton() => Open()?.SetUIElements(UIElement.StartButton, UIElement.StartButton | UIElement.LoginMode);

    /// <summary>Where there is but one way in, there is nothing to choose.</summary>
    internal static void ShowStartButtonAndModes()
    {
        if (Open() is not { } window) return;
        const UIElement Both = UIElement.StartButton | UIElement.LoginMode;
        window.SetUIElements(BitOperations.IsPow2(window.supportedLoginModeMask) ? UIElement.StartButton : Both, Both);
    }
}
