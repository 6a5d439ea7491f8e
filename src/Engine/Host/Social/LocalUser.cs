using System;

namespace Engine;

/// <summary>The player of this device.</summary>
public class LocalUser : UserProfile
{
    public UserProfile[] friends { get; protected internal set; } = [];
    public bool authenticated { get; protected internal set; }
    public bool underage { get; protected internal set; }

    /// <summary>The callback hears of success, with a message when there is none.</summary>
    public void Authenticate(Action<bool, string> callback) => Social.Active.Authenticate(this, callback);

    public void LoadFriends(Action<bool> callback) => Social.Active.LoadFriends(this, callback);
}
