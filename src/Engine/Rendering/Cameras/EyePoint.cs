namespace Engine;

/// <summary>From where a picture is seen. In parallel views that is no place but a direction, the same for all things.</summary>
readonly struct EyePoint
{
    readonly Vector3 _place;
    readonly bool _isFar;

    internal EyePoint(Camera camera)
    {
        _isFar = camera.projectionMatrix.m33 == 1;
        _place = _isFar ? camera.transform.forward * -1 : camera.transform.position;
    }

    internal Vector3 From(Vector3 point) => _isFar ? _place : _place - point;
}
