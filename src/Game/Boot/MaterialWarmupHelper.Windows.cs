/*
 * Brackets the destruction of a pooled window. The first hook publishes the set of its canvases in
 * GraphicRegistry and unregisters them; the second, which must follow it, puts an empty set back
 * and disposes of the first. Instances from other pools pass through untouched.
 */
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Game;

// A window that is destroyed takes all its graphics out of the registry at once, not one after the other.
partial class MaterialWarmupHelper
{
    static readonly HashSet<Canvas> s_noCanvas = [];

    public static SValue OnSpawnPoolInstanceDestroy(SpawnPool? spawnPool, PrefabPool prefabPool, GameObject instance)
    {
        if (!IsOfWindows(spawnPool)) return SValue.nil;
        using var canvases = GlobalBuffer<Canvas>.Get();
        instance.GetComponentsInChildren(false, canvases);
        GraphicRegistry.canvasWillBeDestroyList = GlobalHashSet<Canvas>.Get();
        foreach (Canvas canvas in canvases)
        {
            GraphicRegistry.canvasWillBeDestroyList.Add(canvas);
            GraphicRegistry.UnregisterAll(canvas);
        }
        return SValue.nil;
    }

    public static void OnSpawnPoolInstanceDestroyFinished(SpawnPool? spawnPool, PrefabPool prefabPool, SValue context)
    {
        // s_noCanvas is a plain HashSet and fails this type test, so it is not disposed of.
        if (!IsOfWindows(spawnPool) || GraphicRegistry.canvasWillBeDestroyList is not GlobalHashSet<Canvas> ended) return;
        GraphicRegistry.canvasWillBeDestroyList = s_noCanvas;
        ended.Dispose();
    }
}
