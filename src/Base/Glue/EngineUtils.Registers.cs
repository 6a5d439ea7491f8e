/*
 * Passes registrations for the phases of a frame on to functions that are installed from outside.
 * Each phase has one slot in two arrays, one for the function that registers and one for the
 * function that takes back. The setters fill or empty a slot through _SetGlobalUpdateRegister, and
 * the methods to register and unregister call what the slot holds. A phase must be given its pair
 * first: until then registrations return false and are not remembered.
 */
using System;

namespace Morvek.Base;

partial class EngineUtils
{
    /// <summary>The phases of a frame that actions can be registered for.</summary>
    public enum UpdateType { Pre = 0, Fixed = 1, ManualFixed = 2, Normal = 3, Default = 3, Late = 4, _Count = 5 }

    // Filled by the layer above, which runs the registered actions in the order of their ids.
    static readonly Func<Action, int, bool>?[] _RegisterGlobalUpdate = new Func<Action, int, bool>?[(int)UpdateType._Count];
    /// <summary>
    /// Has the same slots as the array above. Both are written together, so a slot is filled in
    /// both or in neither. Normal and Default are both 3 and share one.
    /// </summary>
    static readonly Func<Action, int, bool>?[] _UnregisterGlobalUpdate = new Func<Action, int, bool>?[(int)UpdateType._Count];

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
    /// The result tells whether the phase has a pair after the call, not whether anything changed.
    /// </summary>
    public static bool SetGlobalPreUpdateRegister(Func<Action, int, bool>?[]? pair) => _SetGlobalUpdateRegister(UpdateType.Pre, pair);
    public static bool SetGlobalFixedUpdateRegister(Func<Action, int, bool>?[]? pair) => _SetGlobalUpdateRegister(UpdateType.Fixed, pair);
    public static bool SetGlobalManualFixedUpdateRegister(Func<Action, int, bool>?[]? pair) => _SetGlobalUpdateRegister(UpdateType.ManualFixed, pair);
    public static bool SetGlobalUpdateRegister(Func<Action, int, bool>?[]? pair) => _SetGlobalUpdateRegister(UpdateType.Normal, pair);
    public static bool SetGlobalLateUpdateRegister(Func<Action, int, bool>?[]? pair) => _SetGlobalUpdateRegister(UpdateType.Late, pair);

    /// <summary>
    /// False can mean an empty slot as well as a refusal by the installed function. With an empty
    /// slot func is dropped, and the caller has to register it again later.
    /// </summary>
    static bool Register(UpdateType type, Action func, int orderId) => _RegisterGlobalUpdate[(int)type]?.Invoke(func, orderId) ?? false;
    static bool Unregister(UpdateType type, Action func, int orderId) => _UnregisterGlobalUpdate[(int)type]?.Invoke(func, orderId) ?? false;

    /// <summary>Takes a pair of functions, one to register and one to take back. Half a pair empties the phase.</summary>
    static bool _SetGlobalUpdateRegister(UpdateType type, Func<Action, int, bool>?[]? pair)
    {
        int slot = (int)type;
        // Read before the slots change, as the log line at the end depends on it.
        bool hadAny = _RegisterGlobalUpdate[slot] != null || _UnregisterGlobalUpdate[slot] != null;
        // A null array, fewer than two entries or a null among the first two does not match;
        // entries after the second are ignored.
        if (pair is [{ } register, { } unregister, ..])
        {
            // Setting the same pair again counts as success but is not logged.
            if (_RegisterGlobalUpdate[slot] == register && _UnregisterGlobalUpdate[slot] == unregister) return true;
            (_RegisterGlobalUpdate[slot], _UnregisterGlobalUpdate[slot]) = (register, unregister);
            ULogFile.Shared.instance.Log("Enable Global{0}UpdateRegister.", type);
            return true;
        }
        (_RegisterGlobalUpdate[slot], _UnregisterGlobalUpdate[slot]) = (null, null);
        // Logged when functions were removed or when just one of the two was given; both together
        // would have matched above. Passing null to an empty phase stays silent.
        if (hadAny || pair is [_, _, ..] && (pair[0] ?? pair[1]) != null) ULogFile.Shared.instance.Log("Disable Global{0}UpdateRegister.", type);
        return false;
    }
}
