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
    /// <summary>The name of the same component in other scenes.</summary>
    public sealed class CameraAspectAutoFixer : Core.CameraAutoAspector;
}
