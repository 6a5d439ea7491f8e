using System;

namespace Game.UI;

/// <summary>What a running login shows and hides on the login screen. The game's window "LoginWindow" implements it.</summary>
public interface ILoginWindow
{
    [Flags]
    public enum UIElement
    {
        None = 0,
        ServerList = 1,
        AccountInputField = 2,
        LoginMode = 4,
        StartButton = 8,
        GuestTips = 16,
        GuestIDView = 32,
        All = -1,
    }

    /// <summary>A bit per login mode.</summary>
    int supportedLoginModeMask { get; }

    bool ShowGuestID(string text);
    void ShowServerNote(string text);
    void ResetUIElements();

    /// <summary>Of the elements in the mask these are shown and the others hidden; what is not in it stays as it is.</summary>
    void SetUIElements(UIElement activeElements, UIElement mask);

    string GetIPPortFromUI(out string ip, out int port);

    event Action OnGuestIDViewClose;
}
