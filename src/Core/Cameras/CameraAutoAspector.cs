using Engine;

namespace Morvek.Core;

/// <summary>Keeps the camera's picture as wide as the screen, also when it draws into something else.</summary>
public sealed class CameraAutoAspector : Behaviour
{
    Camera? m_camera;

    void Awake() => m_camera = GetComponent<Camera>();

    void Update()
    {
        if (m_camera != null) m_camera.aspect = (float)Screen.width / Screen.height;
    }
}
