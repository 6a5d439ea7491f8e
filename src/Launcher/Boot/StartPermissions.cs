/*
 * Asks the player for those of the given permissions that are still missing, and quits the game
 * when one is denied. Ask is a coroutine: its two local functions collect the answers that
 * Permissions.Request reports, and the code after the request decides by the count they share.
 */
using System.Collections;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Launcher;

/// <summary>What the player must allow before the game starts.</summary>
static class StartPermissions
{
    const float SecondsToRead = 2;

    /// <summary>Asks for what the player has not allowed yet, and waits one frame for the answer. Without them the game ends.</summary>
    internal static IEnumerator Ask(string[] permissions)
    {
        string[] missing = [.. permissions.Where(static permission => !Permissions.HasPermission(permission))];
        foreach (string held in permissions.Except(missing)) ULogFile.Shared.instance.Log("[BehaviourEntry] user permission authorized: '{0}'", held);
        if (missing.Length == 0) yield break;
        var answered = new HashSet<string>();
        int denied = 0;
        void Grant(string permission)
        {
            if (answered.Add(permission)) ULogFile.Shared.instance.Log("[BehaviourEntry] user permission granted: '{0}'", permission);
        }
        void Deny(string permission)
        {
            // Add returns false for a permission that was already answered, so a repeated callback
            // cannot raise the count twice.
            if (!answered.Add(permission)) return;
            denied++;
            ULogFile.Shared.instance.Log("[BehaviourEntry] user permission denied: '{0}'", permission);
        }
        Permissions.Request(missing, Grant, Deny, Deny);
        // When all answers came during Request itself, no frame is spent.
        if (answered.Count < missing.Length) yield return new WaitForEndOfFrame();
        if (denied == 0) yield break;
        ULogFile.Shared.instance.Log("[BehaviourEntry] Application will exit dut to the user has denied the necessary permissions.");
        yield return new WaitForSeconds(SecondsToRead);
        Application.Quit();
    }
}
