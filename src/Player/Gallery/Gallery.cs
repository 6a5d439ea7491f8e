using Engine;
using Scenery;

namespace Player;

/// <summary>A clearing that shows everything the engine draws: models, a plant that sways, sprites, particles, trails, texts and buttons.</summary>
sealed class Gallery : Behaviour
{
    static readonly Vector3 s_middle = new(0, 1.75f, 0);

    Transform? _camera;

    void Awake()
    {
        Sky.Raise(transform);
        Clearing.Build(transform);
        Magic.Build(transform);
        Signs.Build(transform);

        var camera = new GameObject("Camera") { tag = "MainCamera" }.AddComponent<Camera>();
        camera.gameObject.AddComponent<AudioListener>();
        camera.fieldOfView = 38;
        _camera = camera.transform;
        new GameObject("Events").AddComponent<EventSystem>();
        LateUpdate();
    }

    /// <summary>A slow look from side to side.</summary>
    void LateUpdate()
    {
        float angle = System.MathF.Sin(Time.time * 0.15f) * 0.35f;
        _camera!.position = new Vector3(System.MathF.Sin(angle) * 11, 3.5f, -System.MathF.Cos(angle) * 11);
        _camera.LookAt(s_middle, Vector3.up);
    }
}
