namespace Engine;

public sealed partial class Camera
{
    Matrix4x4? _projection;

    /// <summary>From position and rotation, without scale; the view looks along -z.</summary>
    public Matrix4x4 worldToCameraMatrix => cameraToWorldMatrix.inverse;

    public Matrix4x4 cameraToWorldMatrix => Matrix4x4.TRS(transform.position, transform.rotation, new Vector3(1, 1, -1));

    /// <summary>To a clip volume from -w to w on all axes. Set by hand it stays until <see cref="ResetProjectionMatrix"/>.</summary>
    public Matrix4x4 projectionMatrix
    {
        get
        {
            if (_projection is { } own) return own;
            float width = orthographicSize * aspect;
            return orthographic
                ? Matrix4x4.Ortho(-width, width, -orthographicSize, orthographicSize, nearClipPlane, farClipPlane)
                : Matrix4x4.Perspective(fieldOfView, aspect, nearClipPlane, farClipPlane);
        }
        set => _projection = value;
    }

    public void ResetProjectionMatrix() => _projection = null;

    /// <summary>x and y in pixels from the bottom left, z the depth along the camera's forward; a negative depth lies mirrored behind it.</summary>
    public Vector3 ScreenToWorldPoint(Vector3 point)
    {
        Matrix4x4 p = projectionMatrix;
        float w = p.m33 - p.m32 * point.z;
        float x = (point.x / pixelWidth * 2 - 1) * w, y = (point.y / pixelHeight * 2 - 1) * w;
        var view = new Vector3((x + p.m02 * point.z - p.m03) / p.m00, (y + p.m12 * point.z - p.m13) / p.m11, -point.z);
        return cameraToWorldMatrix.MultiplyPoint3x4(view);
    }

    public Vector3 WorldToScreenPoint(Vector3 point)
    {
        Vector3 view = worldToCameraMatrix.MultiplyPoint3x4(point);
        Vector4 clip = projectionMatrix * new Vector4(view.x, view.y, view.z, 1);
        return new Vector3((clip.x / clip.w + 1) / 2 * pixelWidth, (clip.y / clip.w + 1) / 2 * pixelHeight, -view.z);
    }

    /// <summary>From the near plane on through the pixel.</summary>
    public Ray ScreenPointToRay(Vector3 point)
    {
        Vector3 near = ScreenToWorldPoint(new Vector3(point.x, point.y, nearClipPlane));
        return new Ray(near, (ScreenToWorldPoint(new Vector3(point.x, point.y, farClipPlane)) - near).normalized);
    }
}
