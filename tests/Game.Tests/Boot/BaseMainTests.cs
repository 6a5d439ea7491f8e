/*
 * Takes an IBaseMain through its whole life, from Awake to OnDestroy, while a Scenes object in the
 * place of the scene manager notes the calls that reach it. The getter for the scene manager is
 * static, so the constructor swaps it and Dispose puts the former one back.
 */
using System;
using System.Collections.Generic;
using Engine;
using PlumeGame;

namespace Game.Tests.Boot;

public sealed class BaseMainTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly Func<IGameSceneManagerAPI?>? _before = IGameSceneManagerAPI.Static.API_get_sharedInstance;
    readonly Scenes _scenes = new();

    public BaseMainTests() => IGameSceneManagerAPI.Static.API_get_sharedInstance = () => _scenes;

    public void Dispose() => IGameSceneManagerAPI.Static.API_get_sharedInstance = _before;

    [Fact]
    public void It_frames_the_game_and_a_resting_frame_allocates_nothing()
    {
        PlumeGame.AOT.Setup.InitCoreLib();
        var owner = new GameObject("Boot");
        IBaseMain main = IBaseMain.CreateInstance()!;
        Assert.Same(main, main.Create(owner));
        main.onUpdate = _ => _scenes.Heard.Add("update");
        main.Awake();
        main.PostEnter();
        // These frames come first so that one-time allocations are over before the measured ones.
        for (int i = 0; i < 100; i++) Step();
        main.onUpdate = null;
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 100; i++) Step();
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
        Assert.Equal(["start", "update", "scene"], _scenes.Heard.GetRange(0, 3));

        _scenes.Heard.Clear();
        // The hook throws, yet no exception may reach the test, and the scenes must still hear of
        // the pause and the quit.
        main.onExit = () => throw new InvalidOperationException("one step fails");
        main.OnApplicationPause(true);
        main.OnApplicationQuit();
        main.PostExit();
        main.OnDestroy();
        Assert.Equal(["pause", "quit"], _scenes.Heard);
        EngineObject.DestroyImmediate(owner);

        void Step()
        {
            main.Update();
            main.LateUpdate();
        }
    }

    sealed class Scenes : IGameSceneManagerAPI
    {
        /// <summary>
        /// Entries stop at 900 in Update, below this capacity, so the list never has to grow and
        /// spoil the measurement of allocations.
        /// </summary>
        internal readonly List<string> Heard = new(1000);

        public void Initialize() => Heard.Add("start");
        public void Uninitialize() { }
        public void OnApplicationQuit() => Heard.Add("quit");
        public void OnApplicationPause(bool status) => Heard.Add("pause");

        public bool Update(float deltaTime)
        {
            if (Heard.Count < 900) Heard.Add("scene");
            return true;
        }
    }
}
