using Engine;

namespace ZUVovadar;

/// <summary>
/// Holds an object aside of its place for the part of a frame in which it is drawn. It goes back before anything else moves it, so that the object's own
/// way stays as it is.
/// </summary>
[ExecutionOrder(-100)]
sealed class MotionOffset : Behaviour
{
    /// <summary>Local poses, since the parent may turn meanwhile. Stored, so that a copy that is made aside goes back, too.</summary>
    [Stored] (Vector3 Position, Quaternion Rotation) _own, _aside;
    [Stored] bool _isAside;

    (Vector3 Position, Quaternion Rotation) Place => (transform.localPosition, transform.localRotation);

    /// <summary>Several calls in one frame add up.</summary>
    internal void Move(in Vector3 position, in Quaternion rotation)
    {
        if (!_isAside) _own = Place;
        _isAside = true;
        transform.position += position;
        transform.rotation *= rotation;
        _aside = Place;
    }

    internal void TakeBack()
    {
        if (!_isAside) return;
        _isAside = false;
        // Exactly back, unless somebody moved it after all: that way stays.
        (Vector3 position, Quaternion rotation) = Place;
        transform.localPosition = position.Equals(_aside.Position) ? _own.Position : position - _aside.Position + _own.Position;
        transform.localRotation = rotation.Equals(_aside.Rotation) ? _own.Rotation : rotation * Quaternion.Inverse(_aside.Rotation) * _own.Rotation;
    }

    void Update() => TakeBack();
    void OnDisable() => TakeBack();
}
