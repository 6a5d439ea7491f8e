using Engine;
using Morvek.Core;
using PlumeGame;

namespace Player;

/// <summary>The clearing of the game, without the game: models, a flower that sways, fire, fireflies, a star with its trail, texts and buttons.</summary>
[InstalledOnly]
sealed class Gallery : Behaviour
{
    const string Place = "Clearing";

    static readonly Vector3 s_middle = new(-0.8f, 1.6f, 0.6f);

    Transform? _camera;

    void Awake()
    {
        PlumeGame.AOT.Setup.InitCoreLib();
        GameObjectPool.Create();
        AssetSystemSetup.Execute();
        DontDestroyOnLoad(gameObject);
        SceneLoader.LoadScene(Place, ABMApi.Load(SceneLoader.GetLevelFullPath(Place), null, AssetLoadFlag.None));

        var camera = new GameObject("Camera") { tag = "MainCamera" }.AddComponent<Camera>();
        camera.transform.SetParent(transform);
        camera.gameObject.AddComponent<AudioListener>();
        camera.fieldOfView = 38;
        _camera = camera.transform;
        gameObject.AddComponent<EventSystem>();
        Star.Add(transform);
        GalleryScreen.Build(transform);
        LateUpdate();
    }

    void Update()
    {
        ABMApi.Update();
        AssetLoader.TickAsyncLoading();
    }

    /// <summary>A slow look from side to side.</summary>
    void LateUpdate()
    {
        float angle = System.MathF.Sin(Time.time * 0.15f) * 0.35f;
        _camera!.position = new Vector3(System.MathF.Sin(angle) * 11, 3.5f, -System.MathF.Cos(angle) * 11);
        _camera.LookAt(s_middle, Vector3.up);
    }
}
