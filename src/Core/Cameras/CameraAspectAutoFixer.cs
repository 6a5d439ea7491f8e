using Engine;

namespace Morvek.Gfx;

/// <summary>Keeps a camera in the screen's proportions.</summary>
public sealed class CameraAspectAutoFixer : Behaviour
{
    Camera? m_camera;

    void Awake() => TryGetComponent(out m_camera);

    void Update()
    {
        if (m_camera != null) m_camera.aspect = (float)Screen.width / Screen.height;
    }
}
