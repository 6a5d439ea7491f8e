using System.Collections.Generic;
using System.Runtime.CompilerServices;
using Engine;

namespace ZUVovadar;

/// <summary>The true pose of a camera while components displace it for its picture. The first of them that ends puts it back for all.</summary>
sealed class CameraPlace
{
    static readonly ConditionalWeakTable<Transform, CameraPlace> s_all = [];

    readonly Transform _camera;
    readonly List<CameraMover> _movers = [];
    Vector3 _position;
    Quaternion _rotation;

    CameraPlace(Transform camera) => _camera = camera;

    internal static CameraPlace Of(Transform camera) => s_all.GetValue(camera, static camera => new CameraPlace(camera));

    internal void Move(CameraMover mover, in Vector3 position, in Quaternion rotation)
    {
        if (_movers.Count == 0) (_position, _rotation) = (_camera.localPosition, _camera.localRotation);
        _movers.Add(mover);
        _camera.position += position;
        _camera.rotation *= rotation;
    }

    /// <summary>Called before each picture, too: if the end of the last one was not reported, offsets would add up.</summary>
    internal void PutBack(CameraMover mover)
    {
        if (!_movers.Contains(mover)) return;
        (_camera.localPosition, _camera.localRotation) = (_position, _rotation);
        _movers.Clear();
    }
}
