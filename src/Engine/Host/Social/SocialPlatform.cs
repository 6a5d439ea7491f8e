using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>The social platform of a device without one: a single local player who has no friends. Base of the others.</summary>
public class SocialPlatform
{
    public virtual LocalUser localUser { get; } = new() { id = "1000", userName = "Player", state = UserState.Online };

    public virtual void Authenticate(LocalUser user, Action<bool, string> callback)
    {
        user.authenticated = true;
        callback(true, "");
    }

    public virtual void LoadFriends(LocalUser user, Action<bool> callback) => callback(true);

    /// <summary>Answers with the profiles of those that it knows.</summary>
    public virtual void LoadUsers(IReadOnlyCollection<string> ids, Action<UserProfile[]> callback) => callback([]);

    public virtual void ShowAchievementsUI() => Debug.Log("This device has no list of achievements.");
    public virtual void ShowLeaderboardUI() => Debug.Log("This device has no leaderboard.");
}
