using System.Collections;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Launcher;

public partial class BehaviourEntry
{
    /// <summary>Makes a camera that paints the screen black until another one clears it. Null when there is one already.</summary>
    public static Camera? CheckCamera(GameObject owner)
    {
        if (HasBGCamera(null) != null) return null;
        ULogFile.Shared.instance.Log("There is no BGClear camera in scene, create temporary.");
        Component[] before = owner.GetComponents<Component>();
        Camera camera = owner.AddComponent<Camera>()!;
        (camera.clearFlags, camera.backgroundColor, camera.depth) = (CameraClearFlags.SolidColor, Color.black, -100);
        (camera.allowMSAA, camera.allowHDR) = (false, false);
        BehaviourEntry? entry = owner.GetComponent<BehaviourEntry>();
        if (entry != null) entry.StartRoutine(CheckBGCamera([.. owner.GetComponents<Component>().Except(before)], camera));
        return camera;
    }

    static Camera? HasBGCamera(Camera? except)
    {
        using GlobalBuffer<Camera> cameras = GlobalBuffer<Camera>.Get();
        CameraTracker.GetAllCameras(cameras);
        Camera? lowest = null;
        foreach (Camera camera in cameras)
        {
            if (camera == except || camera.clearFlags is not (CameraClearFlags.Skybox or CameraClearFlags.SolidColor)) continue;
            if (lowest == null || camera.depth < lowest.depth) lowest = camera;
        }
        return lowest;
    }

    /// <summary>Removes the camera, with what came with it, in the frame in which another one clears the screen.</summary>
    static IEnumerator CheckBGCamera(Component[] added, Camera temporary)
    {
        yield return s_endOfFrame;
        Camera? found;
        while ((found = HasBGCamera(temporary)) == null) yield return s_endOfFrame;
        // Nothing may need a camera that is gone.
        foreach (Component component in added.OrderBy(static component => component is Camera)) Destroy(component);
        ULogFile.Shared.instance.Log("BGCamera found: '{0}', Delete temporary BGClear camera.", EngineUtils.GetHierarchyPath(found.transform));
    }
}
