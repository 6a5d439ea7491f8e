using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

/// <summary>Knows the main camera, and which cameras drew in the latest frame.</summary>
public sealed class CameraTracker : BehaviourSingleton<CameraTracker>
{
    static Camera[] s_cameraBuffer = [];

    readonly List<CameraStat> _cameras = [];
    readonly Dictionary<int, int> _cameraSet = [];
    Camera? _main;
    Action<Camera>? _onPreCull;
    int _curFrame = -1;

    public struct CameraStat
    {
        public Camera camera;
        public int frame;
    }

    /// <summary>The main camera that drew last; while that one is off or gone, the engine's own answer.</summary>
    public Camera? main => _main != null && _main.isActiveAndEnabled ? _main : Camera.main;

    /// <summary>-1 for a camera that has not drawn in the latest frame.</summary>
    public int GetLastActiveFrame(Camera? camera) => camera != null && _cameraSet.TryGetValue(camera.instanceId, out int index) ? _cameras[index].frame : -1;

    public static int GetAllCameras(List<Camera>? list)
    {
        if (list == null) return 0;
        list.Clear();
        if (s_cameraBuffer.Length < Camera.allCamerasCount) s_cameraBuffer = new Camera[Camera.allCamerasCount];
        int count = Camera.GetAllCameras(s_cameraBuffer);
        list.AddRange(s_cameraBuffer.AsSpan(0, count));
        return count;
    }

    /// <summary>For the editor, after it has loaded code anew.</summary>
    public static void Reload()
    {
        if (Application.isEditor && TryGet(out CameraTracker? tracker)) tracker!.Bind();
    }

    protected override void OnInitialize()
    {
        Bind();
        _main = Camera.main;
        _cameras.Clear();
        _cameraSet.Clear();
    }

    protected override void OnUninitialize() => Unbind();

    void Bind()
    {
        Unbind();
        Camera.onPreCull += _onPreCull = Track;
    }

    void Unbind()
    {
        if (_onPreCull != null) Camera.onPreCull -= _onPreCull;
        _onPreCull = null;
    }

    void Track(Camera camera)
    {
        int frame = Time.frameCount;
        if (frame != _curFrame || !Application.isPlaying)
        {
            _curFrame = frame;
            _cameras.Clear();
            _cameraSet.Clear();
        }
        if (_cameraSet.TryAdd(camera.instanceId, _cameras.Count)) _cameras.Add(new CameraStat { camera = camera, frame = frame });
        if (camera.isActiveAndEnabled && camera.CompareTag("MainCamera") && !IsCopy(camera)) _main = camera;
    }

    /// <summary>
    /// A copy of the main camera that draws a portrait or a map has its tag too: it draws into a texture while the main one fills the screen.
    /// </summary>
    bool IsCopy(Camera camera) =>
        camera.targetTexture != null && _main != null && _main != camera && _main.isActiveAndEnabled && _main.targetTexture == null;
}
