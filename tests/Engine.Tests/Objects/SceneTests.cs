/*
 * Loads and unloads scenes from a bundle built in memory and checks the order of what follows.
 * Before each test, scene A is loaded and made the present one; then the listeners join in, and
 * together with the Guest in each scene they write to the static log of Recorder. Loading takes
 * effect in a step of the host, so tests compare the state before and after a step. Dispose leaves
 * the empty scene "Off" behind.
 */
using System;
using System.Text;
using System.Threading;

namespace Engine.Tests.Objects;

public sealed class SceneTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly AssetBundle _bundle = Bundle("Assets/Levels/A.engine", "Assets/Levels/B.engine", "Assets/Levels/Broken.engine");

    public SceneTests()
    {
        SceneManager.LoadScene("A");
        _host.Step(0.1);
        Recorder.Take();
        // Added only after A has arrived and the log is emptied, so the records start with what
        // the test itself does.
        SceneManager.sceneUnloaded += NoteUnloaded;
        SceneManager.activeSceneChanged += NoteActive;
        SceneManager.sceneLoaded += NoteLoaded;
    }

    public void Dispose()
    {
        // The listeners go first, because NoteLoaded would otherwise put an object into "Off" and
        // the count of roots would not be 0.
        SceneManager.sceneUnloaded -= NoteUnloaded;
        SceneManager.activeSceneChanged -= NoteActive;
        SceneManager.sceneLoaded -= NoteLoaded;
        _bundle.Unload(true);
        SceneManager.LoadScene("Off");
        _host.Step(0.1);
        Assert.Equal(("Off", 0), (SceneManager.GetActiveScene().name, SceneManager.GetActiveScene().rootCount));
    }

    [Fact]
    public void A_scene_of_a_bundle_replaces_the_present_one_in_the_next_frame()
    {
        Scene a = SceneManager.GetActiveScene();
        SceneManager.LoadScene("B");
        // The bundle is closed between the request and the step; the scene must arrive all the
        // same.
        _bundle.Unload(false);

        Scene b = SceneManager.GetSceneByPath("Assets/Levels/B.engine");
        // Already valid and known by its path, but not loaded before the step.
        Assert.Equal((true, "Assets/Levels/B.engine", true, false), (b.IsValid(), b.path, b.buildIndex >= 0, b.isLoaded));
        Assert.Equal("", Recorder.Take());

        _host.Step(0.1);
        // The old scene is gone before the objects of the new one wake, and B is the active scene
        // by the time sceneLoaded is raised.
        Assert.Equal("Guest.OnDestroy unloaded:A Guest.Awake active:A>B loaded:B", Recorder.Take());
        // The object made by NoteLoaded is in B, since B was active by then. The handle of A is no
        // longer valid but still tells its name.
        Assert.Equal((true, b, false, "A"), (b.isLoaded, GameObject.Find("made")!.scene, a.IsValid(), a.name));
    }

    [Fact]
    public void An_operation_holds_the_scene_back_until_it_is_let_in()
    {
        AsyncOperation load = SceneManager.LoadSceneAsync("B")!;
        load.allowSceneActivation = false;
        // Each try runs another frame, as the loading moves on only with the host. It ends at 0.9,
        // where a held back scene waits, or after a minute.
        SpinWait.SpinUntil(() => _host.Step(0.01) && load.progress == 0.9f, TimeSpan.FromSeconds(60));
        Assert.Equal((false, 0.9f, "A"), (load.isDone, load.progress, SceneManager.GetActiveScene().name));

        // Letting the scene in takes effect with the next step, not at once.
        load.allowSceneActivation = true;
        _host.Step(0.1);
        Assert.Equal((true, 1, "B"), (load.isDone, load.progress, SceneManager.GetActiveScene().name));
        Assert.Null(SceneManager.LoadSceneAsync("NoSuchScene"));
    }

    [Fact]
    public void A_damaged_scene_leaves_the_present_one_alone()
    {
        SceneManager.LoadScene("Broken");
        _host.Step(0.1);
        // The empty log shows that A was not even begun to be taken down: its Guest is still
        // there.
        Assert.Equal(("A", false, ""), (SceneManager.GetActiveScene().name, SceneManager.GetSceneByName("Broken").IsValid(), Recorder.Take()));
    }

    [Fact]
    public void Added_scenes_can_be_unloaded_but_not_the_last_one_and_kept_objects_outlive_them_all()
    {
        var kept = new GameObject("kept");
        EngineObject.DontDestroyOnLoad(kept);
        Scene a = SceneManager.GetActiveScene();
        // A is the only scene, so both ways of unloading it are refused; the kept object does not
        // count as another one.
        Assert.Equal((null, false), (SceneManager.UnloadSceneAsync(a), SceneManager.UnloadScene(a)));

        SceneManager.LoadScene("B", LoadSceneMode.Additive);
        _host.Step(0.1);
        Assert.Equal("Guest.Awake loaded:B", Recorder.Take());
        // An added scene does not become the active one, so the object made on its arrival goes to
        // A.
        Assert.Equal(a, GameObject.Find("made")!.scene);

        AsyncOperation unload = SceneManager.UnloadSceneAsync(a)!;
        Assert.False(unload.isDone);
        _host.Step(0.1);
        Assert.Equal("Guest.OnDestroy unloaded:A active:A>B", Recorder.Take());
        Assert.Equal((true, "kept"), (unload.isDone, GameObject.Find("kept")!.name));
        // No change of scene would remove it, so the test has to.
        EngineObject.DestroyImmediate(kept);
    }

    [Fact]
    public void Objects_of_an_ending_scene_can_unload_neither_it_again_nor_the_last_other_one()
    {
        Scene a = SceneManager.GetActiveScene();
        new GameObject("closer").AddComponent<Closer>();
        SceneManager.LoadScene("B", LoadSceneMode.Additive);
        _host.Step(0.1);
        // Drops the notes about the arrival of B.
        Recorder.Take();
        // While A ends, its Closer asks for the end of A and of B. The log must show A unloaded
        // once and B left alone to become active.
        Assert.True(SceneManager.UnloadScene(a));
        Assert.Equal("Guest.OnDestroy unloaded:A active:A>B", Recorder.Take());
    }

    static AssetBundle Bundle(params string[] scenes)
    {
        string guest = $$"""{"objects": [{"name": "guest", "components": [{"type": "{{TypeNames.Of(typeof(Guest))}}"}]}]}""";
        var writer = new BundleWriter { Scene = scenes[0] };
        // Each scene holds the same single guest. The first 40 characters break off inside the
        // word "components", which makes the text of the broken one unreadable as JSON.
        foreach (string path in scenes)
            writer.Add(new BundleEntry(path, nameof(Scene), "id of " + path), Encoding.UTF8.GetBytes(path.Contains("Broken") ? guest[..40] : guest));
        return AssetBundle.LoadFromMemory(writer.ToArray())!;
    }

    static void NoteUnloaded(Scene scene) => Recorder.Log.Add($"unloaded:{scene.name}");
    static void NoteActive(Scene before, Scene now) => Recorder.Log.Add($"active:{before.name}>{now.name}");

    /// <summary>
    /// The new object is put into whichever scene is active at this moment, which lets a test tell
    /// whether the switch came before sceneLoaded.
    /// </summary>
    static void NoteLoaded(Scene scene, LoadSceneMode mode)
    {
        Recorder.Log.Add($"loaded:{scene.name}");
        _ = new GameObject("made");
    }

    /// <summary>
    /// Its two requests come from inside the unloading: one for the scene that is already ending,
    /// one for the last that would remain.
    /// </summary>
    sealed class Closer : Behaviour
    {
        void OnDestroy()
        {
            SceneManager.UnloadScene(gameObject.scene);
            SceneManager.UnloadScene(SceneManager.GetSceneByName("B"));
        }
    }

    sealed class Guest : Recorder
    {
        void Awake() => Note("Awake");
        void OnDestroy() => Note("OnDestroy");
    }
}
