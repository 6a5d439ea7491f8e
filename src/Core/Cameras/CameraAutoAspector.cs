using Engine;

namespace Morvek.Core
{
    /// <summary>Keeps the camera's picture as wide as the screen, also when it draws into something else.</summary>
    public class CameraAutoAspector : Behaviour
    {
        Camera? _camera;

        void Awake() => TryGetComponent(out _camera);

        void Update()
        {
            if (_camera != null) _camera.aspect = (float)Screen.width / Screen.height;
        }
    }
}

namespace Morvek.Gfx
{
    /// <summary>The name under which other scenes know it.</summary>
    public sealed class CameraAspectAutoFixer : Core.CameraAutoAspector;
}
