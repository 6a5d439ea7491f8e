namespace Engine;

/// <summary>
/// Runs OnRenderImage(source, destination) of the components of a camera's object, in the order of their adding: each
/// gets the picture so far and fills the next one, the last of them the camera's own target.
/// </summary>
readonly struct ImageSteps
{
    /// <summary>As many as the window has.</summary>
    const int Samples = 4;

    readonly GameObject _owner;
    readonly RenderTexture? _target, _first;

    /// <summary>Without such a component there is nothing to do, and the camera draws into its target directly.</summary>
    internal ImageSteps(Camera camera)
    {
        (_owner, _target) = (camera.gameObject, camera.targetTexture);
        _first = null;
        if (FindNext(0) < 0) return;
        // What is not cleared shows what the target held before.
        bool isKept = camera.clearFlags >= CameraClearFlags.Depth;
        int samples = _target is not null ? _target.antiAliasing : camera.allowMSAA && !isKept ? Samples : 1;
        _first = RenderTexture.GetTemporary(camera.pixelWidth, camera.pixelHeight, 24, antiAliasing: samples);
        if (isKept && _target is not null) Graphics.Blit(_target, _first);
        else if (isKept) Graphics.Device.CopyWindow(_first.RequireTarget());
    }

    /// <summary>What the camera draws into.</summary>
    internal RenderTexture? DrawTarget => _first is null ? _target : _first;

    internal void Run()
    {
        var source = _first;
        for (int step = FindNext(0); step >= 0 && source is not null;)
        {
            int next = FindNext(step + 1);
            var destination = next < 0 ? _target : RenderTexture.GetTemporary(source.width, source.height);
            RenderTexture.active = destination;
            _owner.Components[step].Call(Callback.OnRenderImage, source, destination);
            RenderTexture.ReleaseTemporary(source);
            (source, step) = (destination, next);
        }
    }

    int FindNext(int start)
    {
        for (int i = start; i < _owner.Components.Length; i++)
            if (_owner.Components[i].TakesPart && _owner.Components[i].Class[Callback.OnRenderImage] != 0) return i;
        return -1;
    }
}
