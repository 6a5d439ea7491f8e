/*
 * Places the camera at once in Watch, then lets LateUpdate close part of the gap to the target
 * each frame.
 */
using System;
using Engine;

namespace PlumeGame;

/// <summary>Keeps the hero in the picture and lags a little behind.</summary>
sealed class Follower : Behaviour
{
    const float Speed = 3.5f, FieldOfView = 42;

    static readonly Vector3 s_offset = new(0, 3.5f, -8.6f), s_look = new(0, 1.45f, 0.8f);

    Transform _target = null!;

    internal static Follower Watch(Transform target)
    {
        Camera camera = Camera.main!;
        camera.fieldOfView = FieldOfView;
        camera.transform.position = target.position + s_offset;
        camera.transform.LookAt(target.position + s_look, Vector3.up);
        Follower follower = camera.gameObject.AddComponent<Follower>();
        follower._target = target;
        return follower;
    }

    void LateUpdate()
    {
        Vector3 wanted = _target.position + s_offset;
        // The exponential keeps the lag alike at any frame rate: at 60 a second, about 5.7% of the
        // gap closes each frame.
        transform.position = Vector3.Lerp(transform.position, wanted, 1 - MathF.Exp(-Speed * Time.deltaTime));
        // Aims where the target would be without the lag, so the camera's angle stays fixed.
        transform.LookAt(transform.position - s_offset + s_look, Vector3.up);
    }
}
