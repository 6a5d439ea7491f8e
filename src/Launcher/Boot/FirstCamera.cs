using System.Collections;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Launcher;

/// <summary>Paints the screen black until a camera of the game clears it.</summary>
static class FirstCamera
{
    static readonly WaitForEndOfFrame s_endOfFrame = new();

    /// <summary>Makes a camera that paints the screen black until another one clears it. Null when there is one already.</summary>
    internal static Camera? Ensure(GameObject owner)
    {
        if (Find(null) != null) return null;
        ULogFile.Shared.instance.Log("There is no BGClear camera in scene, create temporary.");
        Component[] before = owner.GetComponents<Component>();
        Camera camera = owner.AddComponent<Camera>()!;
        (camera.clearFlags, camera.backgroundColor, camera.depth) = (CameraClearFlags.SolidColor, Color.black, -100);
        (camera.allowMSAA, camera.allowHDR) = (false, false);
        BehaviourEntry? entry = owner.GetComponent<BehaviourEntry>();
        if (entry != null) entry.StartRoutine(RemoveWhenOthersClear([.. owner.GetComponents<Component>().Except(before)], camera));
        return camera;
    }

    /// <summary>The camera that clears the screen first.</summary>
    static Camera? Find(Camera? except)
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
    static IEnumerator RemoveWhenOthersClear(Component[] added, Camera temporary)
    {
        yield return s_endOfFrame;
        Camera? found;
        while ((found = Find(temporary)) == null) yield return s_endOfFrame;
        // Nothing may need a camera that is gone.
        foreach (Component component in added.OrderBy(static component => component is Camera)) EngineObject.Destroy(component);
        ULogFile.Shared.instance.Log("BGCamera found: '{0}', Delete temporary BGClear camera.", EngineUtils.GetHierarchyPath(found.transform));
    }
}
