/*
 * Fills in for a missing background camera with a black one until the scene has its own.
 * CheckCamera adds it to the owner and hands it to CheckBGCamera, which runs as a routine on the
 * owner's BehaviourEntry. That routine asks HasBGCamera once per frame, leaving the temporary
 * camera out of the search, and removes it at the first hit. An owner without a BehaviourEntry
 * gets no such routine, so there the caller has only the returned camera to go by.
 */
using System.Collections;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Launcher;

public sealed partial class BehaviourEntry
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
        if (entry != null) entry.StartRoutine(CheckBGCamera(owner, before, camera));
        return camera;
    }

    static Camera? HasBGCamera(Camera? except)
    {
        using GlobalBuffer<Camera> cameras = GlobalBuffer<Camera>.Get();
        CameraTracker.GetAllCameras(cameras);
        Camera? lowest = null;
        foreach (Camera camera in cameras)
        {
            // A camera that clears only depth, or nothing, leaves old pixels on the screen and so
            // does not count.
            if (camera == except || camera.clearFlags is not (CameraClearFlags.Skybox or CameraClearFlags.SolidColor)) continue;
            // Of equal depths the first in the list stays: 0, -100, -100 gives the second camera.
            if (lowest == null || camera.depth < lowest.depth) lowest = camera;
        }
        return lowest;
    }

    static IEnumerator CheckBGCamera(GameObject owner, Component[] before, Camera temporary)
    {
        yield return s_endOfFrame;
        Camera? found;
        while ((found = HasBGCamera(temporary)) == null) yield return s_endOfFrame;
        // What came with the camera goes before it.
        List<Component> added = [.. owner.GetComponents<Component>().Except(before).OrderBy(static component => component is Camera)];
        foreach (Component component in added) Destroy(component);
        ULogFile.Shared.instance.Log("BGCamera found: '{0}', Delete temporary BGClear camera.", EngineUtils.GetHierarchyPath(found.transform));
    }
}
