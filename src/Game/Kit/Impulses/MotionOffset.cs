using Engine;

namespace ZUVovadar;

/// <summary>
/// Holds an object aside of its place for the part of a frame in which it is drawn. It goes back before anything else moves it, so that the object's own
/// way stays as it is.
/// </summary>
[ExecutionOrder(-100)]
sealed class MotionOffset : Behaviour
{
    Vector3 _position;
    Quaternion _rotation = Quaternion.identity;
    bool _isAside;

    internal void Move(in Vector3 position, in Quaternion rotation)
    {
        TakeBack();
        (_position, _rotation, _isAside) = (position, rotation, true);
        transform.position += position;
        transform.rotation *= rotation;
    }

    internal void TakeBack()
    {
        if (!_isAside) return;
        _isAside = false;
        transform.position -= _position;
        transform.rotation *= Quaternion.Inverse(_rotation);
    }

    void Update() => TakeBack();
    void OnDisable() => TakeBack();
}
