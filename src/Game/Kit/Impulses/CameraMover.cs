using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace ZUVovadar;

/// <summary>Holds cameras aside of their places while they draw; nobody else sees them there.</summary>
public abstract class CameraMover : GOU_CameraSearcher
{
    /// <summary>The highest camera first: how it is moved says how the others are.</summary>
    [NotStored] readonly List<Output> m_output = [];
    [NotStored] readonly Action<ICameraRelay> _onBegin, _onEnd;
    bool m_awaked;

    struct Output
    {
        internal Camera Camera;
        internal Transform Target;
        internal CameraPlace Place;
        internal ICameraRelay Relay;
    }

    protected CameraMover() => (_onBegin, _onEnd) = (Begin, End);

    public bool awaked => m_awaked;

    /// <summary>How far the camera at a place in the list is aside now; false when it is not.</summary>
    protected abstract bool TryGetOffset(int index, out Vector3 position, out Quaternion rotation);
    /// <summary>Sets the cameras that are moved from now on.</summary>
    protected abstract void SetTargets(List<Transform> targets);

    protected override void OnAwake()
    {
        m_awaked = true;
        Bind(cameraTargets);
    }

    protected override void OnTargetCameraChanged(List<Camera> cameras)
    {
        if (m_awaked) Bind(cameras);
    }

    protected override void OnFinish() => Bind([]);

    /// <summary>A camera that stays keeps its relay: the new ones are taken before the old ones are given back.</summary>
    void Bind(List<Camera> cameras)
    {
        using var old = GlobalBuffer<Output>.Get();
        old.AddRange(m_output);
        m_output.Clear();
        foreach (Camera camera in cameras)
        {
            if (camera == null || TakeRelay(camera) is not { } relay) continue;
            m_output.Add(new Output { Camera = camera, Target = camera.transform, Place = CameraPlace.Of(camera.transform), Relay = relay });
        }
        foreach (Output output in old) Release(output);
        m_output.Sort(static (a, b) => b.Camera.depth.CompareTo(a.Camera.depth));
        foreach (Output output in m_output)
        {
            output.Relay.onBegin += _onBegin;
            output.Relay.onEnd += _onEnd;
        }
        SetTargets(m_output.ConvertAll(static output => output.Target));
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
        Output output = m_output[index];
        output.Place.PutBack(this);
        if (!isActiveAndEnabled || !TryGetOffset(index, out Vector3 position, out Quaternion rotation)) return;
        if (index > 0) position = output.Target.TransformVector(m_output[0].Target.InverseTransformVector(position));
        output.Place.Move(this, position, rotation);
    }

    void End(ICameraRelay relay)
    {
        int index = Find(relay);
        if (index >= 0) m_output[index].Place.PutBack(this);
    }

    int Find(ICameraRelay relay)
    {
        for (int i = 0; i < m_output.Count; i++)
        {
            if (ReferenceEquals(m_output[i].Relay, relay)) return i;
        }
        return -1;
    }
}
