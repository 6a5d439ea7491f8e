/*
 * Checks that a hook stands in front of the engine's store: what a hook takes never gets there,
 * while a call without a hook, or with one that throws, goes on to the engine. Hooks and stored
 * values are static, so Dispose clears both.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

public sealed class LocalPrefsTests : IDisposable
{
    public LocalPrefsTests() => TestHost.Get();

    public void Dispose()
    {
        LocalPrefs.hooks = default;
        LocalPrefs.DeleteAll();
    }

    [Fact]
    public void Engine_keeps_what_no_hook_takes()
    {
        var taken = new List<string>();
        LocalPrefs.hooks = new LocalPrefs.Hooks
        {
            SetString = (key, value) => taken.Add($"{key}={value} {LocalPrefs.depth}"),
            GetInt = static (_, _) => throw new InvalidOperationException("hook"),
        };
        LocalPrefs.SetString("text", "hooked");
        LocalPrefs.SetInt("number", 3);
        LocalPrefs.SetFloat("part", 0.5f);

        // The 1 is the depth read inside the hook; the last assertion finds it back at 0, even
        // after a hook has thrown.
        Assert.Equal(["text=hooked 1"], taken);
        Assert.Equal(("", "none"), (LocalPrefs.GetString("text"), LocalPrefs.GetString("text", "none")));
        Assert.Equal((3, 5, 0.5f), (LocalPrefs.GetInt("number"), LocalPrefs.GetInt("other", 5), LocalPrefs.GetFloat("part")));
        LocalPrefs.DeleteKey("number");
        Assert.Equal((false, true, 0), (LocalPrefs.HasKey("number"), PlayerPrefs.HasKey("part"), LocalPrefs.depth));
    }
}
