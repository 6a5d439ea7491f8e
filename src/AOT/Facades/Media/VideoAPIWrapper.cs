using System;

namespace PlumeGame.Plugins;

/// <summary>Plays videos by the game-logic module, which sets the function itself.</summary>
public static class VideoAPIWrapper
{
    /// <summary>Takes the video's name and what to do at its end; gives what stops it.</summary>
    public static Func<string, Action?, Action?>? s_playVideo;

    public static Action? PlayVideo(string name, Action? callBack) => s_playVideo?.Invoke(name, callBack);
}
