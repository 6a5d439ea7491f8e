/*
 * Works out once per picture the axes, the size factor and the screen limits that follow from
 * camera, renderer and system, which leaves little to do per particle. FitScreen then limits a
 * size by its distance, and GetAxes starts from the shared axes and replaces or turns them where
 * speed, place or rotation of the particle matter. The pose of the camera is copied, so each
 * picture needs a new frame.
 */
using System;

namespace Engine;

/// <summary>What all particles of one picture share: where the camera looks, and how sizes are limited.</summary>
readonly struct QuadFrame
{
    internal readonly Vector3 Normal;
    /// <summary>What sizes are multiplied by.</summary>
    internal readonly float Scale;

    readonly ParticleSystemRenderer _renderer;
    readonly Vector3 _eye, _forward, _right, _up;
    readonly float _smallest, _largest;
    readonly bool _isFlat;

    internal QuadFrame(ParticleSystem system, ParticleSystemRenderer renderer, Camera camera)
    {
        _renderer = renderer;
        Transform view = camera.transform;
        (_eye, _forward) = (view.position, view.forward);
        // Horizontal and vertical billboards ignore the alignment; the vertical one drops the y of
        // the view to stay upright. Facing and Velocity end in the last case, whose up axis
        // GetAxes uses as a hint when it turns each particle.
        Quaternion facing = renderer.renderMode switch
        {
            ParticleRenderMode.HorizontalBillboard => Quaternion.LookRotation(Vector3.down, Vector3.forward),
            ParticleRenderMode.VerticalBillboard => Quaternion.LookRotation(new Vector3(view.forward.x, 0, view.forward.z), Vector3.up),
            _ => renderer.alignment switch
            {
                ParticleAlignment.World => Quaternion.identity,
                ParticleAlignment.Local => renderer.transform.rotation,
                _ => renderer.allowRoll ? view.rotation : Quaternion.LookRotation(view.forward, Vector3.up),
            },
        };
        (_right, _up, Normal) = (facing * Vector3.right, facing * Vector3.up, facing * Vector3.back);
        Vector3 scale = system.SizeScale;
        Scale = Math.Max(MathF.Abs(scale.x), MathF.Abs(scale.y));

        // Height of what the camera sees: at distance 1, or anywhere in a parallel view.
        _isFlat = camera.orthographic;
        // PI / 360 halves the angle and turns degrees into radians. At 90 degrees the height is 2
        // * tan(45°) = 2, so a maxParticleSize of 0.5 allows a size of 1 at distance 1 and of 10
        // at distance 10.
        float height = _isFlat ? camera.orthographicSize * 2 : 2 * MathF.Tan(camera.fieldOfView * MathF.PI / 360);
        (_smallest, _largest) = (renderer.minParticleSize * height, renderer.maxParticleSize * height);
    }

    /// <summary>The factor that keeps a size within its limits on the screen.</summary>
    internal float FitScreen(Vector3 center, float size)
    {
        if (size <= 0) return 1;
        float away = _isFlat ? 1 : (center - _eye).magnitude;
        // Clamp throws when its lower limit exceeds the upper one, so the upper is raised where
        // the settings cross and the smallest size wins.
        return Math.Clamp(size, _smallest * away, Math.Max(_smallest, _largest) * away) / size;
    }

    /// <summary>Parallel views see everything from the same side.</summary>
    Vector3 LookAt(Vector3 center) => _isFlat ? _forward : center - _eye;

    internal void GetAxes(in Particle particle, in Matrix4x4 toWorld, Vector3 center, out Vector3 right, out Vector3 up, ref Vector3 size)
    {
        (right, up) = (_right, _up);
        if (_renderer.renderMode == ParticleRenderMode.Stretch)
        {
            Vector3 way = toWorld.MultiplyVector(particle.Speed);
            float speed = way.magnitude;
            // A particle almost at rest has no direction to stretch along; it keeps the shared
            // axes and its plain size, and the division below is avoided.
            if (speed < 1e-4f) return;
            // Stretched particles fly with the right side of their texture in front.
            right = way / speed;
            // At right angles to both the way and the line of sight, so the quad shows the camera
            // its flat side.
            up = Vector3.Cross(right, -LookAt(center)).normalized;
            // Size 1 at speed 5, with a length scale of 2 and a velocity scale of 0.1, becomes 1 *
            // 2 + 5 * 0.1 = 2.5 long.
            size.x = size.x * _renderer.lengthScale + speed * _renderer.velocityScale;
            return;
        }
        if (_renderer.alignment is ParticleAlignment.Facing or ParticleAlignment.Velocity && _renderer.renderMode == ParticleRenderMode.Billboard)
        {
            Vector3 forward = _renderer.alignment == ParticleAlignment.Facing ? LookAt(center) : toWorld.MultiplyVector(particle.Speed);
            Quaternion turned = forward == Vector3.zero ? Quaternion.identity : Quaternion.LookRotation(forward, _up);
            (right, up) = (turned * Vector3.right, turned * Vector3.up);
        }
        // A flat quad turns by z alone; stretched particles have returned before this. At a
        // quarter turn right becomes -up and up becomes right, which is clockwise.
        if (particle.Rotation == Vector3.zero) return;
        (float sin, float cos) = MathF.SinCos(particle.Rotation.z);
        (right, up) = (right * cos - up * sin, right * sin + up * cos);
    }
}
