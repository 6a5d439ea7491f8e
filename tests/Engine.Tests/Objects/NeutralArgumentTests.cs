/*
 * Calls a wide range of engine methods with null or with destroyed objects and expects a harmless
 * result instead of an exception. Gives compares a result and Does only runs a call; both end in
 * Does, which turns an exception or a failed comparison into an entry of _faults. So one failure
 * does not hide the ones after it, and the list is checked once at the end.
 */
using System;
using System.Collections;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace Engine.Tests.Objects;

public sealed class NeutralArgumentTests
{
    readonly List<string> _faults = [];

    [Fact]
    public void Missing_and_destroyed_arguments_give_the_neutral_result()
    {
        HeadlessHost host = TestHost.Get();
        GameObject live = new("live", typeof(Part)), dead = new("dead", typeof(Part));
        Part part = live.GetComponent<Part>()!, deadPart = dead.GetComponent<Part>()!;
        AssetBundle bundle = SampleBundle.Open(("t.txt", "text"));
        // The C# references dead and deadPart stay usable after this, which is what the calls
        // below rely on.
        EngineObject.DestroyImmediate(dead);

        Gives(null, () => EngineObject.Instantiate(dead));
        Gives(null, () => EngineObject.Instantiate((Part)null!));
        Gives(null, () => dead.AddComponent<Part>());
        Gives(null, () => deadPart.GetComponent<Part>());
        Gives(null, () => live.GetComponent((Type)null!));
        Gives(0, () => live.GetComponentsInChildren((Type)null!).Length);
        Gives(null, () => live.transform.Find(null!));
        Gives(null, () => GameObject.Find(null!));
        Gives(null, () => part.StartRoutine((IEnumerator)null!));
        Gives(null, () => part.StartRoutine((string)null!));
        Gives(null, () => Resources.Load(null!));
        // The asynchronous loaders with an asset or a bundle as result hand back an operation even
        // for null; only its result is null. LoadSceneAsync below returns null itself.
        Gives(null, () => Resources.LoadAsync(null!).asset);
        Gives(null, () => bundle.LoadAsset(null!));
        Gives(null, () => AssetBundle.LoadFromFile(null!));
        Gives(null, () => AssetBundle.LoadFromStreamAsync(null!).assetBundle);
        Gives(null, () => SceneManager.LoadSceneAsync(null!));
        Gives(false, () => SceneManager.UnloadScene(default));
        // The default passed in comes back, not an empty text.
        Gives("d", () => PlayerPrefs.GetString(null!, "d"));
        Gives(-1, () => LayerMask.NameToLayer(null!));
        Does(() => PlayerPrefs.SetInt(null!, 1));
        Does(() => EngineObject.Destroy(dead));
        Does(() => deadPart.enabled = false);
        Does(() => dead.SetActive(false));
        Does(() => dead.transform.SetParent(live.transform));
        Does(() => live.transform.SetParent(dead.transform));
        Does(() => live.SendMessage(null!));
        Does(() => part.InvokeRepeating(null!, 0, 1));
        Does(() => live.AddComponent<MeshRenderer>().sharedMaterials = null!);
        Does(() => live.AddComponent<Animator>().Play(null!));
        // A sprite is made even without a texture, with an empty name.
        Gives("", () => Sprite.Create(null!, default, default).name);
        bool posted = false;
        // The missing action is posted ahead of a real one. That posted turns true after the step
        // shows that it neither stops the step nor blocks the queue.
        Does(() => MainThread.Post(null!));
        MainThread.Post(() => posted = true);
        Does(() => host.Step(0.01));
        Gives(true, () => posted);
        // Two placeholders and no values, for which string.Format would throw.
        Does(() => Debug.LogFormat(LogType.Log, LogOption.None, "{0} {1}", null!));
        Does(() => Debug.Log(new Unspeakable()));

        // Neither attempt to join live and dead may have left a trace on the living side.
        Assert.Equal((null, 0), (live.transform.parent, live.transform.childCount));
        EngineObject.DestroyImmediate(live);
        bundle.Unload(true);
        Assert.Empty(_faults);
    }

    /// <summary>
    /// The compiler fills in text with the source of the argument, so a fault names the very call
    /// that failed.
    /// </summary>
    void Does(Action call, [CallerArgumentExpression(nameof(call))] string text = "")
    {
        if (Record.Exception(call) is { } failure) _faults.Add($"{text}: {failure.Message}");
    }

    /// <summary>
    /// Passes its own text on; otherwise Does would report the comparison written here instead of
    /// the caller's expression.
    /// </summary>
    void Gives(object? neutral, Func<object?> call, [CallerArgumentExpression(nameof(call))] string text = "") =>
        Does(() => Assert.Equal(neutral, call()), text);

    sealed class Part : Behaviour;

    sealed class Unspeakable
    {
        public override string ToString() => throw new InvalidOperationException("no text");
    }
}
