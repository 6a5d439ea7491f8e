/*
 * Gathers static helpers over the engine: platform queries, registration for the phases of a
 * frame, checked engine calls, components, transforms and walks through the hierarchy. The
 * platform is found once and kept. The tables for frame phases stay empty until SetRegister puts a
 * pair of functions in, and Register and Unregister just pass on to these. Console events go to
 * EngineLogCopy, whose count for each thread the DisableEngineLogToFile scopes move. The walks
 * share one stack, of which each uses the part above the point where it began.
 */
using System;
using System.Collections.Generic;
using System.Reflection;
using Engine;

namespace Morvek.Base;

/// <summary>Short ways into the engine that the whole framework uses.</summary>
public static partial class EngineUtils
{
    /// <summary>
    /// One bit for each kind, at the position of its enum value; these are the same three kinds
    /// that IsEngineToFileLogType accepts.
    /// </summary>
    const int FailuresOnly = 1 << (int)EngineLogType.Error | 1 << (int)EngineLogType.Assert | 1 << (int)EngineLogType.Exception;

    /// <summary>
    /// Null until first asked for. NoTarget is a value like the others, so it counts as found and
    /// is not looked up again.
    /// </summary>
    static BuildPlatform? s_buildPlatform;
    static bool? s_isDebugBuild;
    static bool s_enableEditorAsyncLoadingDelaySimulation;

    public static (int, int) editorAsyncLoadingDelaySimulationFrameRange = (30, 60);
    public static (float, float) editorAsyncLoadingDelaySimulationTimeRange = (0.5f, 1);

    // Filled by the layer above, which runs the registered actions in the order of their ids.
    static readonly Func<Action, int, bool>?[] s_registerGlobalUpdate = new Func<Action, int, bool>?[(int)UpdateType._Count];
    /// <summary>
    /// Both tables are indexed by UpdateType, so _Count must stay one above the highest phase.
    /// SetRegister writes a slot in both together: either both hold a function or both are null.
    /// </summary>
    static readonly Func<Action, int, bool>?[] s_unregisterGlobalUpdate = new Func<Action, int, bool>?[(int)UpdateType._Count];

    /// <summary>
    /// Objects still to be visited by WalkHierarchy. It is one list for all walks and has no lock,
    /// so walks must not run on two threads at a time.
    /// </summary>
    static readonly List<Transform> s_searchStack = [];

    /// <summary>The camera that shows the game.</summary>
    public static Camera? mainCamera => Application.isPlaying && CameraTracker.sharedInstance is { } tracker && tracker ? tracker.main : Camera.main;

    /// <summary>What upper layers hang their own helpers on, as extension methods.</summary>
    public sealed class Extensions
    {
        /// <summary>
        /// Internal, so that upper layers extend the one instance in ext and make none of their
        /// own.
        /// </summary>
        internal Extensions() { }
    }

    public static Extensions ext { get; } = new();

    public static BuildPlatform buildPlatform => s_buildPlatform ?? ResolveBuildPlatform();

    /// <summary>
    /// Goes by the player's platform, so where that resolves to NoTarget the group is Unknown.
    /// </summary>
    public static BuildPlatformGroup buildPlatformGroup => buildPlatform switch
    {
        BuildPlatform.StandaloneOSX or BuildPlatform.StandaloneWindows64 or BuildPlatform.StandaloneLinux64 => BuildPlatformGroup.Standalone,
        BuildPlatform.iOS => BuildPlatformGroup.iOS,
        BuildPlatform.Android => BuildPlatformGroup.Android,
        BuildPlatform.WebGL => BuildPlatformGroup.WebGL,
        _ => BuildPlatformGroup.Unknown,
    };

    public static RuntimePlatform platform => Application.platform;
    public static bool isEditor => Application.isEditor;
    public static bool isPlaying => Application.isPlaying;

    public static bool isDebugBuild
    {
        // The engine is asked at the first read; a value set before that takes its place, and the
        // engine is then not asked.
        get => s_isDebugBuild ??= Application.isDebugBuild;
        set => s_isDebugBuild = value;
    }

    /// <summary>Only an editor can switch it on.</summary>
    public static bool enableEditorAsyncLoadingDelaySimulation
    {
        get => s_enableEditorAsyncLoadingDelaySimulation;
        // In a player, setting true is no error: the value just stays false.
        set => s_enableEditorAsyncLoadingDelaySimulation = value && isEditor;
    }

    // Null while the module is not loaded.
    public static Assembly? Assembly_Host_firstpass => UtilsExtensions.GetAssembly(UtilsExtensions.AssemblyID.Assembly_Host_firstpass);
    public static Assembly? Assembly_Host => UtilsExtensions.GetAssembly(UtilsExtensions.AssemblyID.Assembly_Host);
    public static Assembly? Assembly_Host_Editor_firstpass => UtilsExtensions.GetAssembly(UtilsExtensions.AssemblyID.Assembly_Host_Editor_firstpass);
    public static Assembly? Assembly_Host_Editor => UtilsExtensions.GetAssembly(UtilsExtensions.AssemblyID.Assembly_Host_Editor);

    static BuildPlatform ResolveBuildPlatform()
    {
        // Set before the report below: a listener of the log may ask for the platform again.
        s_buildPlatform = BuildPlatform.NoTarget;
        // A platform without a line of its own gives NoTarget, which the Ensure below then
        // reports.
        BuildPlatform found = platform switch
        {
            RuntimePlatform.OSXPlayer => BuildPlatform.StandaloneOSX,
            RuntimePlatform.WindowsPlayer => BuildPlatform.StandaloneWindows64,
            RuntimePlatform.IPhonePlayer => BuildPlatform.iOS,
            RuntimePlatform.Android => BuildPlatform.Android,
            RuntimePlatform.LinuxPlayer => BuildPlatform.StandaloneLinux64,
            RuntimePlatform.WebGLPlayer => BuildPlatform.WebGL,
            _ => BuildPlatform.NoTarget,
        };
        using var scope = new ULogFile.EnableStackTraceScope(FailuresOnly);
        UDebug.Ensure(found != BuildPlatform.NoTarget, memberName: nameof(buildPlatform));
        // Replaces the provisional NoTarget. From here on buildPlatform answers from the field, so
        // an unknown platform is not reported at each read.
        s_buildPlatform = found;
        return found;
    }

    /// <summary>The phases of a frame that actions can be registered for.</summary>
    public enum UpdateType { Pre = 0, Fixed = 1, ManualFixed = 2, Normal = 3, Default = 3, Late = 4, _Count = 5 }

    public static bool RegisterGlobalPreUpdate(Action func, int orderId) => Register(UpdateType.Pre, func, orderId);
    public static bool UnregisterGlobalPreUpdate(Action func, int orderId) => Unregister(UpdateType.Pre, func, orderId);
    public static bool RegisterGlobalFixedUpdate(Action func, int orderId) => Register(UpdateType.Fixed, func, orderId);
    public static bool UnregisterGlobalFixedUpdate(Action func, int orderId) => Unregister(UpdateType.Fixed, func, orderId);
    public static bool RegisterGlobalManualFixedUpdate(Action func, int orderId) => Register(UpdateType.ManualFixed, func, orderId);
    public static bool UnregisterGlobalManualFixedUpdate(Action func, int orderId) => Unregister(UpdateType.ManualFixed, func, orderId);
    public static bool RegisterGlobalUpdate(Action func, int orderId) => Register(UpdateType.Normal, func, orderId);
    public static bool UnregisterGlobalUpdate(Action func, int orderId) => Unregister(UpdateType.Normal, func, orderId);
    public static bool RegisterGlobalLateUpdate(Action func, int orderId) => Register(UpdateType.Late, func, orderId);
    public static bool UnregisterGlobalLateUpdate(Action func, int orderId) => Unregister(UpdateType.Late, func, orderId);

    /// <summary>
    /// These setters expect the function that registers at index 0 and the one that takes back at
    /// index 1. They return whether the phase has a pair afterwards.
    /// </summary>
    public static bool SetGlobalPreUpdateRegister(Func<Action, int, bool>?[]? pair) => SetRegister(UpdateType.Pre, pair);
    public static bool SetGlobalFixedUpdateRegister(Func<Action, int, bool>?[]? pair) => SetRegister(UpdateType.Fixed, pair);
    public static bool SetGlobalManualFixedUpdateRegister(Func<Action, int, bool>?[]? pair) => SetRegister(UpdateType.ManualFixed, pair);
    public static bool SetGlobalUpdateRegister(Func<Action, int, bool>?[]? pair) => SetRegister(UpdateType.Normal, pair);
    public static bool SetGlobalLateUpdateRegister(Func<Action, int, bool>?[]? pair) => SetRegister(UpdateType.Late, pair);

    /// <summary>
    /// An empty slot gives false and nothing is queued: an action that was offered before the pair
    /// was set has to be offered again.
    /// </summary>
    static bool Register(UpdateType type, Action func, int orderId) => s_registerGlobalUpdate[(int)type]?.Invoke(func, orderId) ?? false;
    /// <summary>
    /// Asks the function that is in the slot now. If the pair was exchanged after the action was
    /// registered, the new pair is asked, not the one that took the action.
    /// </summary>
    static bool Unregister(UpdateType type, Action func, int orderId) => s_unregisterGlobalUpdate[(int)type]?.Invoke(func, orderId) ?? false;

    /// <summary>Takes a pair of functions, one to register and one to take back. Half a pair empties the phase.</summary>
    static bool SetRegister(UpdateType type, Func<Action, int, bool>?[]? pair)
    {
        int slot = (int)type;
        // Read before the slot is changed, since the log line at the end depends on whether there
        // was something to clear.
        bool hadAny = s_registerGlobalUpdate[slot] != null || s_unregisterGlobalUpdate[slot] != null;
        // Matches from two elements on, with the first two not null; further ones are ignored. A
        // null array does not match and so empties the phase.
        if (pair is [{ } register, { } unregister, ..])
        {
            // Delegates are equal when target and method are, so setting the same methods again
            // changes nothing and logs nothing, even through new delegates.
            if (s_registerGlobalUpdate[slot] == register && s_unregisterGlobalUpdate[slot] == unregister) return true;
            (s_registerGlobalUpdate[slot], s_unregisterGlobalUpdate[slot]) = (register, unregister);
            ULogFile.Shared.instance.Log("Enable Global{0}UpdateRegister.", type);
            return true;
        }
        (s_registerGlobalUpdate[slot], s_unregisterGlobalUpdate[slot]) = (null, null);
        // Logs when something was cleared or when half a pair was given. Passing null for a phase
        // that is empty already stays silent.
        if (hadAny || pair is [_, _, ..] && (pair[0] ?? pair[1]) != null) ULogFile.Shared.instance.Log("Disable Global{0}UpdateRegister.", type);
        return false;
    }

    /// <summary>Calls something that reports its failures to the engine's console only.</summary>
    /// <param name="logType">A kind of failure makes errors on the console count; with any other only an exception does.</param>
    /// <param name="logTypeMask">The kinds of messages to copy into the log file: 1 &lt;&lt; kind for each.</param>
    /// <returns>Whether it went well.</returns>
    public static bool CheckEngineAPICall(Action? action, EngineLogType logType, int logTypeMask) =>
        action == null || CheckEngineAPIRCall(() => { action(); return true; }, logType, logTypeMask).ok;

    /// <inheritdoc cref="CheckEngineAPICall"/>
    public static (bool ok, T? result) CheckEngineAPIRCall<T>(Func<T>? function, EngineLogType logType, int logTypeMask)
    {
        // Nothing to call counts as success, with the default as result.
        if (function == null) return (true, default);
        bool failed = false;
        T? result = default;
        Application.LogCallback listener = (condition, stackTrace, type) =>
        {
            // Both kinds must be failures, but they need not be the same: with logType Error an
            // assert on the console fails the call, while with logType Warning not even an error
            // does.
            failed |= IsEngineToFileLogType(logType) && IsEngineToFileLogType(type);
            // The log file shows its entries on the console: they would come back for ever.
            if (!LogToFileDisabled && (logTypeMask >> (int)type & 1) != 0) ULogFile.Shared.instance.Log("{0}\n{1}", condition, stackTrace);
        };
        // This is the event of the main thread, so a message from another thread comes a frame
        // later, when the listener is gone, and does not count. Adding a listener also starts
        // EngineLogCopy, which goes on after the listener is removed.
        LogCallback += listener;
        try
        {
            result = function();
        }
        catch (Exception e)
        {
            // The exception ends here: the caller learns of it through ok being false and gets the
            // default as result. It is written to the log file only if the mask has the bit of
            // logType, not that of Exception.
            failed = true;
            if ((logTypeMask >> (int)logType & 1) != 0) ULogFile.Shared.instance.LogException(e);
        }
        finally
        {
            // Also runs after an exception. A listener left behind would go on copying messages of
            // later, unrelated calls.
            LogCallback -= listener;
        }
        // When messages alone made the call fail, the result of the function is still handed over.
        return (!failed, result);
    }

    /// <summary>An unknown name counts as the highest layer.</summary>
    public static int GetLayerMask(params string[] layers)
    {
        // Layers 0 and 5 give 1 | 32 = 33, and no names give 0. An unknown name comes as -1, and
        // -1 & 31 is 31, so the shift stays in range.
        int mask = 0;
        foreach (string layer in layers) mask |= 1 << (LayerMask.NameToLayer(layer) & 31);
        return mask;
    }

    public static void SetLayer(Transform trans, int layer, bool recursively)
    {
        if (recursively) SetLayerRecursively(trans, layer);
        else trans.gameObject.layer = layer;
    }

    /// <summary>
    /// With an empty mask no object keeps its layer.
    /// </summary>
    public static void SetLayerRecursively(Transform trans, int layer) => SetLayerRecursively(trans, layer, 0);

    /// <summary>Objects on a layer of the mask keep it; those below them are still set.</summary>
    public static void SetLayerRecursively(Transform trans, int layer, int ignoreLayerMask)
    {
        // The mask is tested against the layer that the object has before the change: with 1 << 5,
        // objects on layer 5 stay there.
        if ((ignoreLayerMask & 1 << trans.gameObject.layer) == 0) trans.gameObject.layer = layer;
        for (int i = 0; i < trans.childCount; i++) SetLayerRecursively(trans.GetChild(i), layer, ignoreLayerMask);
    }

    public static void SetRenderOrder(Transform trans, int orderId, bool recursive)
    {
        // Takes one renderer for each object. An object without one is passed over, but its
        // children are still reached.
        if (trans.TryGetComponent(out Renderer? renderer)) renderer.sortingOrder = orderId;
        // The flag stands in the loop's condition, so without it no child is visited.
        for (int i = 0; recursive && i < trans.childCount; i++) SetRenderOrder(trans.GetChild(i), orderId, true);
    }

    // The engine's console, see EngineLogCopy.

    /// <inheritdoc cref="EngineLogCopy.OnMainThread"/>
    public static event Application.LogCallback? LogCallback
    {
        add => EngineLogCopy.OnMainThread += value;
        remove => EngineLogCopy.OnMainThread -= value;
    }

    /// <inheritdoc cref="EngineLogCopy.OnAnyThread"/>
    public static event Application.LogCallback? LogCallbackThreaded
    {
        // Handlers run on the thread that wrote the message, so they must cope with calls from
        // several threads at once.
        add => EngineLogCopy.OnAnyThread += value;
        remove => EngineLogCopy.OnAnyThread -= value;
    }

    /// <inheritdoc cref="EngineLogCopy.Listen"/>
    public static void RegisterLogCallback() => EngineLogCopy.Listen();

    /// <summary>
    /// Counts the handlers added through either event. The copying into the log file is not among
    /// them, as Listen adds it to the engine directly.
    /// </summary>
    public static bool DoesUserLogCallbackExist() => EngineLogCopy.HasListeners;

    /// <summary>Whether messages of the kind are copied into the log file.</summary>
    public static bool IsEngineToFileLogType(EngineLogType type) => type is EngineLogType.Error or EngineLogType.Assert or EngineLogType.Exception;

    /// <summary>Whether messages that this thread writes to the engine's console stay out of the log file.</summary>
    public static bool LogToFileDisabled => EngineLogCopy.DisableCount > 0;

    public static DisableEngineLogToFile DisableLogCallbackScope() => new(0);

    /// <summary>Keeps what the calling thread writes to the engine's console out of the log file until the end of a block.</summary>
    public struct DisableEngineLogToFile : IDisposable
    {
        /// <summary>
        /// False in a default value, whose Dispose therefore leaves the count alone.
        /// </summary>
        bool _isOpen;

        /// <summary>
        /// The argument is ignored. It is there because new() without one would give an empty
        /// struct without running this constructor, and the scope would not open.
        /// </summary>
        public DisableEngineLogToFile(int dummy)
        {
            _isOpen = true;
            // The count belongs to the thread, so a scope must be disposed on the thread that
            // opened it. Scopes can be nested: copying starts again when the count is back at 0.
            EngineLogCopy.DisableCount++;
        }

        public void Dispose()
        {
            // A second Dispose of the same variable does nothing. A copy of the struct has its own
            // flag and would count down once more, so scopes should not be copied.
            if (_isOpen) EngineLogCopy.DisableCount--;
            _isOpen = false;
        }
    }

    // Components: in lists that were read before, and on objects.

    public static Component? FindComponent(List<Component> list, Type type) => list.Find(type.IsInstanceOfType);
    /// <summary>
    /// T may be an interface, as the test is on the object and not on its declared type. Null when
    /// nothing fits.
    /// </summary>
    public static T? FindComponent<T>(List<Component> list) where T : class => list.Find(static component => component is T) as T;

    public static Component? PopComponent(List<Component> list, Type type)
    {
        int index = list.FindIndex(type.IsInstanceOfType);
        if (index < 0) return null;
        Component found = list[index];
        // Keeps the order of the others, which the generic PopComponent does not.
        list.RemoveAt(index);
        return found;
    }

    /// <summary>The last component takes the place of the removed one.</summary>
    public static T? PopComponent<T>(List<Component> list) where T : class
    {
        int index = list.FindIndex(static component => component is T);
        if (index < 0) return null;
        var found = list[index] as T;
        // Saves moving the rest up: taking B out of A, B, C, D leaves A, D, C. If the match is the
        // last one, it overwrites itself and is then cut off.
        list[index] = list[^1];
        list.RemoveAt(list.Count - 1);
        return found;
    }

    /// <summary>
    /// Goes through the overload with a Type, so here the list keeps its order.
    /// </summary>
    public static T? PopComponentFromList<T>(List<Component> list) where T : Component => PopComponent(list, typeof(T)) as T;

    public static void ParentTo<T>(IReadOnlyList<T?>? children, Transform? parent) where T : Component
    {
        // A null list counts as empty, and null children in it are passed over.
        foreach (T? child in children ?? [])
        {
            if (child != null) child.transform.SetParent(parent);
        }
    }

    public static Component? RequireComponent(GameObject? gameObject, Type type) => RequireComponent(gameObject, type, out _);
    public static T? RequireComponent<T>(GameObject? gameObject) where T : Component => RequireComponent<T>(gameObject, out _);

    /// <summary>
    /// isNew is true only when a component was added here; without an object both the result is
    /// null and isNew is false.
    /// </summary>
    public static Component? RequireComponent(GameObject? gameObject, Type type, out bool isNew)
    {
        isNew = false;
        if (gameObject == null) return null;
        if (gameObject.TryGetComponent(type, out Component? found)) return found;
        isNew = true;
        return gameObject.AddComponent(type);
    }

    public static T? RequireComponent<T>(GameObject? gameObject, out bool isNew) where T : Component
    {
        isNew = false;
        if (gameObject == null) return null;
        if (gameObject.TryGetComponent(out T? found)) return found;
        isNew = true;
        return gameObject.AddComponent<T>();
    }

    /// <summary>Looks in a list that was read before, in place of the object.</summary>
    public static T? RequireComponent<T>(GameObject? gameObject, List<Component>? list, bool popIfFound) where T : Component
    {
        // Only without a list is the object itself searched. A given list must be complete: if the
        // component is missing from it, another one is added to the object.
        if (list == null) return RequireComponent<T>(gameObject);
        T? found = popIfFound ? PopComponent<T>(list) : FindComponent<T>(list);
        // A component added here is not put into the list. Without an object the result is what
        // the list had, or null.
        return found != null || gameObject == null ? found : gameObject.AddComponent<T>();
    }

    // Transforms.

    public struct TransformData
    {
        public Vector3 position;
        public Quaternion rotation;
        public Vector3 scale;
    }

    /// <summary>Position and rotation in the world, scale as the object has it.</summary>
    public static TransformData GetTransformData(Transform trans) => new() { position = trans.position, rotation = trans.rotation, scale = trans.localScale };

    public static Transform Reset(Transform trans)
    {
        // These are local values, so the object ends up at its parent's place, turned and scaled
        // like it.
        trans.localScale = Vector3.one;
        trans.SetLocalPositionAndRotation(Vector3.zero, Quaternion.identity);
        return trans;
    }

    public static GameObject ResetTransform(GameObject gameObject)
    {
        Reset(gameObject.transform);
        return gameObject;
    }

    public static void CopyTransform(Transform from, Transform to)
    {
        // The parent comes first, since the local values copied next are relative to it.
        to.SetParent(from.parent);
        to.SetLocalPositionAndRotation(from.localPosition, from.localRotation);
        to.localScale = from.localScale;
    }

    public static void CopyTransformSRT(Transform from, Transform to)
    {
        // The parent of the target stays. Place and rotation are taken in the world but scale
        // locally, so under parents of different scale the two can differ in size.
        to.SetPositionAndRotation(from.position, from.rotation);
        to.localScale = from.localScale;
    }

    /// <summary>The scale in x that all parents give together; flat ones are passed over.</summary>
    public static float GetTransformScaleX(Transform trans)
    {
        float result = 1;
        for (Transform? at = trans; at != null; at = at.parent)
        {
            float world = at.lossyScale.x, local = at.localScale.x;
            // With local x 2 under a parent of world x 4, world is 8 and the result 2 / 8 = 0.25.
            // A world scale of zero or below fails the test, and the loop goes on to the parent.
            if (world > float.Epsilon) return result * (local / world);
            if (local > float.Epsilon) result *= local;
        }
        // Reached when no object on the way had a positive world scale, or when there was no
        // object at all, which gives 1.
        return result;
    }

    public static Transform? ResetLossyScale(Transform? trans)
    {
        if (trans == null) return trans;
        Vector3 local = trans.localScale, world = trans.lossyScale;
        // Makes the scale in the world 1 on each axis: local 2 under a parent of 4 is 8 in the
        // world, and 2 / 8 = 0.25 under that parent gives 1. An axis that is 0 in the world keeps
        // its local value.
        trans.localScale = new Vector3(local.x / NotZero(world.x), local.y / NotZero(world.y), local.z / NotZero(world.z));
        return trans;
    }

    /// <summary>The child at the path. What is missing on the way there is made, and stands at the world's origin.</summary>
    public static Transform RequireChildTransform(Transform parent, string childName)
    {
        // The common case, where the whole path exists, ends here without splitting the name.
        if (parent.Find(childName) is { } found) return found;
        Transform at = parent;
        foreach (string name in childName.Split('/'))
        {
            // Goes on from what is there: for a/b/c with only a present, a is used again, and b
            // and c are made below it.
            Transform? next = at.Find(name);
            if (next == null)
            {
                next = new GameObject(name).transform;
                next.SetParent(at);
            }
            at = next;
        }
        return at;
    }

    /// <summary>
    /// For use as a divisor: a 0 becomes 1, so the division leaves the other number as it is.
    /// </summary>
    static float NotZero(float value) => value == 0 ? 1 : value;

    // The hierarchy: components and objects above and below one.

    /// <summary>Leaves out the components of objects for which the filter is true; those below them are still looked at.</summary>
    public static List<Component> GetComponentsInChildren(GameObject gameObject, Type type, Func<Transform, bool>? filter) =>
        Collect(gameObject.transform, filter, new List<Component>(), (part, result) => result.AddRange(part.GetComponents(type)));

    /// <summary>
    /// Parents come before their children in the list, and a null filter leaves nothing out.
    /// </summary>
    public static List<T> GetComponentsInChildren<T>(GameObject gameObject, Func<Transform, bool>? filter) where T : class =>
        Collect(gameObject.transform, filter, new List<T>(), static (part, result) => result.AddRange(part.GetComponents<T>()));

    /// <param name="depth">How many levels below the object count; below 0 all do.</param>
    public static T[] GetComponentsInChildren<T>(Transform trans, int depth) where T : class
    {
        var result = new List<T>();
        AddWithin(trans, depth, result);
        return [.. result];
    }

    public static T? GetComponentInChildren<T>(Transform? trans, int depth) where T : class
    {
        if (trans == null) return null;
        // The object itself comes first, then the whole branch of the first child before the
        // second child. So a match deep in an early branch wins over a nearer one in a later
        // branch.
        if (trans.TryGetComponent(out T? own)) return own;
        // Depth 0 stops at the object. A negative depth moves away from 0 with each level and so
        // sets no limit.
        for (int i = 0; depth != 0 && i < trans.childCount; i++)
        {
            if (GetComponentInChildren<T>(trans.GetChild(i), depth - 1) is { } found) return found;
        }
        return null;
    }

    public static T? GetComponentInChildren_IgnoreActiveStatus<T>(Transform? trans) where T : class => GetComponentInChildren<T>(trans, -1);

    public static T? GetComponentInParent<T>(Transform? current, bool includeSelef) where T : class
    {
        // A null start is kept as it is, so that its parent is not asked for.
        for (Transform? at = includeSelef || current == null ? current : current.parent; at != null; at = at.parent)
        {
            if (at.TryGetComponent(out T? found)) return found;
        }
        return null;
    }

    /// <summary>The topmost object is left out.</summary>
    public static T? GetNearestComponentFromParents<T>(GameObject? gameObject) where T : class
    {
        // Starts at the object itself, yet one without a parent is the topmost and gives null even
        // if it has the component.
        for (Transform? at = gameObject != null ? gameObject.transform : null; at != null && at.parent != null; at = at.parent)
        {
            if (at.TryGetComponent(out T? found)) return found;
        }
        return null;
    }

    /// <summary>Nearest first; the topmost object is left out.</summary>
    public static List<T>? GetAllComponentsFromParents<T>(GameObject? gameObject) where T : class
    {
        if (gameObject == null) return null;
        var result = new List<T>();
        // No object gives null, but an object with no match gives an empty list.
        for (Transform? at = gameObject.transform; at != null && at.parent != null; at = at.parent) result.AddRange(at.GetComponents<T>());
        return result;
    }

    public static int FindComponentsInScene<T>(List<T>? list) where T : class
    {
        if (list == null) return 0;
        // Whatever the list held before is dropped, so the count returned is that of this search
        // alone.
        list.Clear();
        foreach (GameObject root in SceneManager.GetActiveScene().GetRootGameObjects()) WalkHierarchy(root.transform, static (part, result) =>
        {
            result.AddRange(part.GetComponents<T>());
            // Goes below each object, so inactive branches are read as well. The list travels as
            // the context, which lets the walker capture nothing.
            return true;
        }, list);
        return list.Count;
    }

    /// <summary>Goes below an object only when the walker says so. Walks may be nested.</summary>
    public static void WalkHierarchy(Transform current, Func<Transform, bool> walker) => WalkHierarchy(current, static (part, walker) => walker(part), walker);

    public static void WalkHierarchy<TCtx>(Transform current, Func<Transform, TCtx, bool> walker, TCtx ctx)
    {
        // A walk started from within a walker finds entries of the outer one on the stack. It
        // stops at this mark and leaves them alone: begun at 3 entries, it ends at 3.
        int bottom = s_searchStack.Count;
        s_searchStack.Add(current);
        try
        {
            while (s_searchStack.Count > bottom)
            {
                Transform next = s_searchStack[^1];
                // Taken off before the walker is called, so that a nested walk sees just the
                // entries still to come. As the end is taken first, later children are visited
                // before earlier ones.
                s_searchStack.RemoveAt(s_searchStack.Count - 1);
                if (!walker(next, ctx)) continue;
                // Children are read after the walker has run, so those that it added or removed
                // below this object are taken into account.
                for (int i = 0; i < next.childCount; i++) s_searchStack.Add(next.GetChild(i));
            }
        }
        finally
        {
            // If the walker throws, entries of this walk are still there; an outer walk that
            // catches the exception would otherwise visit them as its own.
            if (s_searchStack.Count > bottom) s_searchStack.RemoveRange(bottom, s_searchStack.Count - bottom);
        }
    }

    public static Transform? SearchHierarchy(Transform current, string name, bool ignoreCase)
    {
        StringComparison comparison = ignoreCase ? StringComparison.CurrentCultureIgnoreCase : StringComparison.CurrentCulture;
        Transform? found = null;
        WalkHierarchy(current, part =>
        {
            // The start itself can match. Entries already on the stack are still visited after a
            // match, so the test for null keeps the first one, which among siblings is the later
            // child.
            if (found == null && part != null && string.Equals(part.name, name, comparison)) found = part;
            // False after a match, so that nothing more is put on the stack and the walk runs out.
            return found == null && part != null;
        });
        return found;
    }

    /// <summary>What lies below a match is not looked at.</summary>
    public static void FindAllChildContainsString(Transform parent, string contains, List<Transform>? result, bool includeDeactive)
    {
        // The parent's own name is not tested, and without a list to fill nothing is searched.
        for (int i = 0; result != null && i < parent.childCount; i++)
        {
            Transform child = parent.GetChild(i);
            bool matches = child.name.Contains(contains, StringComparison.CurrentCultureIgnoreCase) && (includeDeactive || child.gameObject.activeInHierarchy);
            if (matches) result.Add(child);
            else FindAllChildContainsString(child, contains, result, includeDeactive);
        }
    }

    public static Transform? FindChildWithName(Transform parent, string name, bool isIgnoreCase) =>
        FindChild(parent, child => string.Equals(child, name, isIgnoreCase ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal));

    public static Transform? FindChildContainsName(Transform parent, string contains, bool isIgnoreCase) =>
        FindChild(parent, child => child.Contains(contains, isIgnoreCase ? StringComparison.CurrentCultureIgnoreCase : StringComparison.Ordinal));

    static Transform? FindChild(Transform parent, Predicate<string> matches)
    {
        for (int i = 0; i < parent.childCount; i++)
        {
            Transform child = parent.GetChild(i);
            // Each child is tested before those below it and before its next sibling. Inactive
            // ones cannot be the result, though the search still goes through them.
            if (child.gameObject.activeInHierarchy && matches(child.name)) return child;
            // The pattern rules out a plain null only; the second test asks the engine object's
            // own conversion to bool.
            if (FindChild(child, matches) is { } below && below) return below;
        }
        return null;
    }

    static List<T> Collect<T>(Transform part, Func<Transform, bool>? filter, List<T> result, Action<Transform, List<T>> add)
    {
        // The filter decides about this object's own components alone; the loop below goes to its
        // children either way.
        if (filter == null || !filter(part)) add(part, result);
        for (int i = 0; i < part.childCount; i++) Collect(part.GetChild(i), filter, result, add);
        return result;
    }

    static void AddWithin<T>(Transform part, int depth, List<T> result) where T : class
    {
        result.AddRange(part.GetComponents<T>());
        // Counts down by one for each level: depth 1 takes the object and its direct children.
        for (int i = 0; depth != 0 && i < part.childCount; i++) AddWithin(part.GetChild(i), depth - 1, result);
    }

    /// <summary>
    /// Gives targetParent back when it is the start or lies above it, else null. It can thus serve
    /// as a test as well as a search.
    /// </summary>
    public static Transform? FindParent(Transform? current, Transform targetParent)
    {
        while (current != null && current != targetParent) current = current.parent;
        return current;
    }

    /// <summary>False for the object itself.</summary>
    public static bool CheckChild(Transform parent, Transform child) => child != null && child != parent && child.IsChildOf(parent);

    public static string GetHierarchyPath(Transform? trans) => GetHierarchyPathFrom(trans, null);

    /// <summary>The names below <paramref name="from"/>; the whole path when that is no parent.</summary>
    public static string GetHierarchyPathFrom(Transform? trans, Transform? from)
    {
        using var names = GlobalBuffer<string>.Get();
        // Names are gathered from the object upward and turned round afterwards. For C below B
        // below A the list is C, B, A and the path A/B/C; from A it is B/C. When both are the same
        // object, the path is empty.
        for (; trans != null && trans != from; trans = trans.parent) names.Add(trans.name);
        names.Reverse();
        return string.Join('/', names);
    }

    public static int GetHierarchyDepth(Transform trans)
    {
        // Counts the parents, so a root has depth 0 and C in A/B/C has 2.
        int depth = 0;
        for (Transform? at = trans.parent; at != null; at = at.parent) depth++;
        return depth;
    }

    /// <summary>How many objects lie between the two; -1 when <paramref name="from"/> is no parent.</summary>
    public static int GetHierarchyDepthFrom(Transform trans, Transform from)
    {
        int depth = 0;
        // Begins at the parent: in A/B/C, going from C to B gives 0 and to A gives 1. An object is
        // not its own parent, so asking for itself gives -1.
        for (Transform? at = trans.parent; at != null; at = at.parent, depth++)
        {
            if (at == from) return depth;
        }
        return -1;
    }

    public static int DetachAllChildren(Transform? t)
    {
        // Goes from the last to the first, since each child that leaves shortens the list; going
        // forward would skip every second one.
        for (int i = (t != null ? t.childCount : 0) - 1; i >= 0; i--)
        {
            // Checked again at each step, as the number of children may have dropped by more than
            // one.
            if (t != null && i < t.childCount) t.GetChild(i).SetParent(null);
        }
        // The result is 0 in each case and does not tell how many were detached.
        return 0;
    }

    public static int DestroyAllChildren(Transform t)
    {
        // Backward as well, since DestroyImmediate takes the child off the list at once.
        for (int i = t.childCount - 1; i >= 0; i--)
        {
            // A child can take others along, or the parent.
            if (t != null && i < t.childCount) EngineObject.DestroyImmediate(t.GetChild(i).gameObject);
        }
        return 0;
    }

    public static void SetGameObjectActive(Transform? tran, bool isActive)
    {
        if (tran != null) tran.gameObject.SetActive(isActive);
    }

    public static string GetActiveSceneName() => SceneManager.GetActiveScene().name;

    /// <summary>
    /// With the data path /game/Assets, /game/Assets/a.png becomes Assets/a.png. A path that does
    /// not begin with exactly that text, case and slashes included, comes back unchanged.
    /// </summary>
    public static string RelateToAssetsPath(string path) =>
        path.StartsWith(Application.dataPath, StringComparison.Ordinal) ? "Assets" + path[Application.dataPath.Length..] : path;

    /// <summary>At the end of the frame while the game runs, else at once.</summary>
    public static void DestroyObject(EngineObject? obj)
    {
        if (obj == null) return;
        // While the game runs the object can still be reached until the end of the frame, so
        // callers must not count on its being gone after this call.
        if (Application.isPlaying) EngineObject.Destroy(obj);
        else EngineObject.DestroyImmediate(obj);
    }

    public static void DestroyObject<T>(ref T? obj) where T : EngineObject
    {
        DestroyObject(obj);
        // Clears the caller's variable at once, even though the object itself may last until the
        // frame ends.
        obj = null;
    }
}
