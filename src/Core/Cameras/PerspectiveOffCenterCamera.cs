/*
 * Gives the camera on its object a skewed projection, built anew in each LateUpdate from the four
 * borders and the camera's current clip planes, and hands back the normal one when disabled.
 */
using Engine;

namespace Morvek.Core;

/// <summary>Looks through a window that need not lie straight ahead. The borders are measured on the near plane.</summary>
public sealed class PerspectiveOffCenterCamera : Behaviour
{
    public float left = -0.2f;
    public float right = 0.2f;
    public float top = 0.2f;
    public float bottom = -0.2f;

    Camera? _camera;

    /// <summary>
    /// Each difference is a divisor, so opposite borders must differ, and near from far. Left 0,
    /// right 0.4 and near 0.1 give m00 = 0.5 and m02 = 1.
    /// </summary>
    public static Matrix4x4 PerspectiveOffCenter(float left, float right, float bottom, float top, float near, float far) => new()
    {
        m00 = 2 * near / (right - left), m02 = (right + left) / (right - left),
        m11 = 2 * near / (top - bottom), m12 = (top + bottom) / (top - bottom),
        m22 = -(far + near) / (far - near), m23 = -2 * far * near / (far - near),
        m32 = -1,
    };

    void Awake() => _camera = GetComponent<Camera>();

    void OnDisable()
    {
        if (_camera != null) _camera.ResetProjectionMatrix();
    }

    void LateUpdate()
    {
        if (_camera != null) _camera.projectionMatrix = PerspectiveOffCenter(left, right, bottom, top, _camera.nearClipPlane, _camera.farClipPlane);
    }
}
