using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace ZUVovadar;

/// <summary>Displaces cameras while they draw. At any other time they stand where the game has put them.</summary>
public abstract class CameraMover : GOU_CameraSearcher
{
    /// <summary>Sorted by depth, highest first: the offset of the first camera decides those of the others.</summary>
    readonly List<Output> _outputs = [];
    readonly Action<ICameraRelay> _onBegin, _onEnd;
    Action<GOU_PipelineCameraCallbackProxy, RenderContext, Camera>? _onBeginPiped, _onEndPiped;
    bool _awaked;

    struct Output
    {
        internal Camera Camera;
        internal Transform Target;
        internal CameraPlace Place;
        internal ICameraRelay Relay;
    }

    protected CameraMover() => (_onBegin, _onEnd) = (Begin, End);

    public bool awaked => _awaked;

    /// <summary>What tells when the first camera draws; one of the two, by the pipeline that draws it.</summary>
    public CameraCallbackProxy? proxy => _outputs is [var first, ..] ? first.Relay as CameraCallbackProxy : null;
    public GOU_PipelineCameraCallbackProxy? proxyPipeline => _outputs is [var first, ..] ? first.Relay as GOU_PipelineCameraCallbackProxy : null;

    // What moves a camera and puts it back, for whoever draws one by himself.

    public Action<CameraCallbackProxy> onPreCull => _onBegin;
    public Action<CameraCallbackProxy> onPostRender => _onEnd;
    public Action<GOU_PipelineCameraCallbackProxy, RenderContext, Camera> onBeginPipelineCameraRendering => _onBeginPiped ??= (relay, _, _) => Begin(relay);
    public Action<GOU_PipelineCameraCallbackProxy, RenderContext, Camera> onEndPipelineCameraRendering => _onEndPiped ??= (relay, _, _) => End(relay);

    /// <summary>The present offset of the camera at an index; false when it has none.</summary>
    protected abstract bool TryGetOffset(int index, out Vector3 position, out Quaternion rotation);
    /// <summary>Sets the cameras that are moved from now on.</summary>
    protected abstract void SetTargets(List<Transform> targets);
    /// <summary>Whether there is something that moves the cameras.</summary>
    protected abstract bool IsMoving { get; }

    protected override void OnAwake()
    {
        _awaked = true;
        Bind(cameraTargets);
    }

    protected override void OnTargetCameraChanged(List<Camera> cameras)
    {
        if (_awaked) Bind(cameras);
    }

    protected override void OnFinish() => Bind([]);

    /// <summary>A camera that was made or switched on since the last look is moved with the others.</summary>
    void LateUpdate()
    {
        if (IsMoving) UpdateTargetCameras(false);
    }

    /// <summary>A camera that stays keeps its relay: the new ones are taken before the old ones are given back.</summary>
    void Bind(List<Camera> cameras)
    {
        using var old = GlobalBuffer<Output>.Get();
        old.AddRange(_outputs);
        _outputs.Clear();
        foreach (Camera camera in cameras)
        {
            if (camera == null || TakeRelay(camera) is not { } relay) continue;
            _outputs.Add(new Output { Camera = camera, Target = camera.transform, Place = CameraPlace.Of(camera.transform), Relay = relay });
        }
        foreach (Output output in old) Release(output);
        _outputs.Sort(static (a, b) => b.Camera.depth.CompareTo(a.Camera.depth));
        foreach (Output output in _outputs)
        {
            output.Relay.onBegin += _onBegin;
            output.Relay.onEnd += _onEnd;
        }
        SetTargets(_outputs.ConvertAll(static output => output.Target));
    }

    static ICameraRelay? TakeRelay(Camera camera) => RenderPipeline.current == null
        ? GOU_CounterGroup.AquireComponentWithKey<CameraCallbackProxy>(camera.gameObject, null, true)
        : GOU_CounterGroup.AquireComponentWithKey<GOU_PipelineCameraCallbackProxy>(camera.gameObject, null, true);

    void Release(in Output output)
    {
        if (output.Camera == null) return;
        output.Place.PutBack(this);
        output.Relay.onBegin -= _onBegin;
        output.Relay.onEnd -= _onEnd;
        GameObject eye = output.Camera.gameObject;
        if (output.Relay is CameraCallbackProxy own) GOU_CounterGroup.ReleaseComponentWithKey(eye, ref own!, null, false);
        else if (output.Relay is GOU_PipelineCameraCallbackProxy piped) GOU_CounterGroup.ReleaseComponentWithKey(eye, ref piped!, null, false);
    }

    void Begin(ICameraRelay relay)
    {
        int index = Find(relay);
        if (index < 0) return;
        Output output = _outputs[index];
        output.Place.PutBack(this);
        if (!isActiveAndEnabled || !TryGetOffset(index, out Vector3 position, out Quaternion rotation)) return;
        if (index > 0) position = output.Target.TransformVector(_outputs[0].Target.InverseTransformVector(position));
        output.Place.Move(this, position, rotation);
    }

    void End(ICameraRelay relay)
    {
        int index = Find(relay);
        if (index >= 0) _outputs[index].Place.PutBack(this);
    }

    int Find(ICameraRelay relay)
    {
        for (int i = 0; i < _outputs.Count; i++)
        {
            if (ReferenceEquals(_outputs[i].Relay, relay)) return i;
        }
        return -1;
    }
}
