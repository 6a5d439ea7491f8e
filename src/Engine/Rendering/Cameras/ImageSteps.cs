using System;

namespace Engine;

/// <summary>
/// Runs OnRenderImage(source, destination) of the components of a camera's object, in the order of their adding: each
/// gets the picture so far and fills the next one, the last of them the camera's own target.
/// </summary>
readonly struct ImageSteps
{
    readonly GameObject _owner;
    readonly RenderTexture? _target, _own;

    /// <summary>
    /// The camera draws into its target directly when there are no steps, and when the target keeps its picture: colours and depths of what was drawn before
    /// have to be there. Else it gets a picture of its own.
    /// </summary>
    internal ImageSteps(Camera camera)
    {
        (_owner, _target, _own) = (camera.gameObject, camera.targetTexture, null);
        if (FindNext(0) < 0 || camera.clearFlags >= CameraClearFlags.Depth) return;
        int samples = _target is not null ? _target.antiAliasing : camera.allowMSAA ? ScenePicture.Samples : 1;
        Vector2Int size = ScenePicture.SizeOf(_target);
        _own = RenderTexture.GetTemporary(size.x, size.y, 24, antiAliasing: samples);
    }

    /// <summary>What the camera draws into.</summary>
    internal RenderTexture? DrawTarget => _own is null ? _target : _own;

    /// <summary>Brings the finished picture to the camera's target, also when the last step was switched off meanwhile.</summary>
    internal void Run()
    {
        int step = FindNext(0);
        if (step < 0 && _own is null) return;
        var source = _own is null ? CopyTarget() : _own;
        if (_own is not null) ClearDepth();
        while (step >= 0)
        {
            int after = FindNext(step + 1);
            Component? next = after < 0 ? null : _owner.Components[after];
            var destination = next is null ? _target : RenderTexture.GetTemporary(source.width, source.height);
            RenderTexture.active = destination;
            _owner.Components[step].Call(Callback.OnRenderImage, source, destination);
            if (next is null) break;
            RenderTexture.ReleaseTemporary(source);
            // The step may have taken itself away, or the next one.
            (source, step) = (destination!, _owner.Components.IndexOf(next));
        }
        if (step < 0) Graphics.Blit(source, _target);
        RenderTexture.ReleaseTemporary(source);
    }

    /// <summary>The target's depths are of an older picture: they would hide the new one, and what other cameras add to it.</summary>
    void ClearDepth()
    {
        RenderTexture.active = _target;
        Graphics.Clear(depth: true, color: false, default);
    }

    /// <summary>No step can read what it writes.</summary>
    RenderTexture CopyTarget()
    {
        Vector2Int size = ScenePicture.SizeOf(_target);
        var copy = RenderTexture.GetTemporary(size.x, size.y);
        if (ScenePicture.Behind(_target) is { } picture) Graphics.Blit(picture, copy);
        else Graphics.Device.CopyWindow(copy.RequireTarget());
        return copy;
    }

    int FindNext(int start)
    {
        for (int i = start; i < _owner.Components.Length; i++)
            if (_owner.Components[i].TakesPart && _owner.Components[i].Class[Callback.OnRenderImage] != 0) return i;
        return -1;
    }
}
