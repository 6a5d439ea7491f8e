/*
 * Lets somebody at the console inspect and drive the social platform in use, through commands
 * under app.social. Each command goes to Social.Active or Social.localUser as it is at that
 * moment, so the same command can answer differently after a change of platform. The queries write
 * their outcome to the shared log, with users turned into JSON by Describe, while the two UI
 * commands log nothing themselves.
 */
using System;
using Engine;
using Morvek.Base;

namespace Morvek.SocialPlatforms;

public sealed partial class SocialPlatformsHelper
{
    public static class ConsoleCommands
    {
        public const string NameSpace = "app.social";

        [ConsoleMethod(NameSpace + ".localUser")]
        public static void ShowLocalUser()
        {
            LocalUser user = Social.localUser;
            JsonNode json = Describe(user);
            json.Add("authenticated", user.authenticated);
            json.Add("underage", user.underage);
            JsonNode friends = JsonNode.NewArray();
            // Friends get only the common fields of Describe; authenticated and underage are read
            // from the local user alone.
            foreach (UserProfile friend in user.friends) friends.Add(Describe(friend));
            json.Add("friends", friends);
            ULogFile.Shared.instance.Log("app.social.localUser -> {0}", json.ToString(pretty: true));
        }

        [ConsoleMethod(NameSpace + ".localUser.Authenticate")]
        public static void Authenticate() =>
            Social.localUser.Authenticate(static (isDone, message) => ULogFile.Shared.instance.Log("app.social.localUser.Authenticate -> ({0}, {1})", isDone, message));

        /// <summary>
        /// Logs just the flag from the callback; app.social.localUser shows the friends themselves.
        /// </summary>
        [ConsoleMethod(NameSpace + ".localUser.LoadFriends")]
        public static void LoadFriends() =>
            Social.localUser.LoadFriends(static isDone => ULogFile.Shared.instance.Log("app.social.localUser.LoadFriends -> {0}", isDone));

        /// <summary>Takes several ids in one text.</summary>
        [ConsoleMethod(NameSpace + ".LoadUsers")]
        public static void LoadUsers(string userIds)
        {
            // Separators can be mixed and empty pieces are dropped: "a, b||c" gives a, b and c.
            string[] ids = userIds.Split(['|', ',', ';', ' ', '\0', '\n'], StringSplitOptions.RemoveEmptyEntries);
            Social.Active.LoadUsers(ids, static profiles =>
            {
                foreach (UserProfile profile in profiles) ULogFile.Shared.instance.Log("app.social.LoadUsers -> {0}", Describe(profile).ToString());
            });
        }

        [ConsoleMethod(NameSpace + ".ShowAchievementsUI")]
        public static void ShowAchievementsUI() => Social.Active.ShowAchievementsUI();

        [ConsoleMethod(NameSpace + ".ShowLeaderboardUI")]
        public static void ShowLeaderboardUI() => Social.Active.ShowLeaderboardUI();

        static JsonNode Describe(UserProfile? profile)
        {
            JsonNode json = JsonNode.NewObject();
            // A null profile becomes an empty object instead of an exception.
            if (profile == null) return json;
            json.Add("userName", profile.userName);
            json.Add("id", profile.id);
            json.Add("isFriend", profile.isFriend);
            json.Add("state", profile.state.ToString());
            return json;
        }
    }
}
