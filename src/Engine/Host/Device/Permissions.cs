using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>What the player allows the program to do. The host profile answers for the player.</summary>
public static class Permissions
{
    static readonly HashSet<string> s_granted = [];

    static PermissionProfile Profile => Application.Profile.Permissions;

    public static bool HasPermission(string permission) => s_granted.Contains(permission) || Array.IndexOf(Profile.Held, permission) >= 0;

    /// <summary>Asks for all of them at once; each is answered by one of the callbacks, inside the call or in later frames.</summary>
    public static void Request(IEnumerable<string> permissions, Action<string>? granted, Action<string>? denied, Action<string>? deniedForEver)
    {
        foreach (string permission in permissions ?? []) HostAnswers.After(Profile.DelayFrames, () => Answer(permission, granted, denied, deniedForEver));
    }

    static void Answer(string permission, Action<string>? granted, Action<string>? denied, Action<string>? deniedForEver)
    {
        var answer = HasPermission(permission) ? PermissionAnswer.Granted : Profile.Answers.GetValueOrDefault(permission, PermissionAnswer.Granted);
        if (answer == PermissionAnswer.Granted) s_granted.Add(permission);
        var callback = answer switch
        {
            PermissionAnswer.Granted => granted,
            PermissionAnswer.Denied => denied,
            _ => deniedForEver,
        };
        callback?.Invoke(permission);
    }
}
