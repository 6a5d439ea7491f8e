namespace Engine;

public enum UserState { Online, OnlineAndAway, OnlineAndBusy, Offline, Playing }

/// <summary>A player as a social platform knows it.</summary>
public class UserProfile
{
    public string userName { get; protected internal set; } = "";
    public string id { get; protected internal set; } = "";
    public bool isFriend { get; protected internal set; }
    public UserState state { get; protected internal set; } = UserState.Offline;
}
