using System.Runtime.CompilerServices;

namespace NativeLua;

// Objects and their members, as far as the library knows them.
unsafe partial class LuaDLL
{
    static nint s_onobjects, s_toobject, s_tovalue, s_pushcollector, s_pushaccess, s_makemethod, s_pushknown, s_pushnew;

    /// <summary>Pushes the function that forgets the object of a collected userdata.</summary>
    internal static void PushCollector(nint L) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, void>)Entry(ref s_pushcollector, "host_pushcollector"))(L);

    /// <summary>Pushes two functions, which read and write members of the class on top of the stack.</summary>
    internal static void PushAccess(nint L) => Check(L, ((delegate* unmanaged<nint, int>)Entry(ref s_pushaccess, "host_pushaccess"))(L));

    /// <summary>Makes the userdata of a <see cref="BoundMethod"/> on top of the stack the function that calls it.</summary>
    internal static void MakeMethod(nint L) => Check(L, ((delegate* unmanaged<nint, int>)Entry(ref s_makemethod, "host_makemethod"))(L));

    /// <summary>Nothing that these do may throw.</summary>
    internal static void ServeObjects(
        delegate* unmanaged<nint, nint, int> get, delegate* unmanaged<nint, nint, int> set, delegate* unmanaged<nint, nint, int> invoke,
        delegate* unmanaged<nint, int> missing, delegate* unmanaged<nint, void> collect) =>
        ((delegate* unmanaged<void*, void*, void*, void*, void*, void>)Entry(ref s_onobjects, "host_onobjects"))(get, set, invoke, missing, collect);

    /// <summary>The handle in a userdata; 0 for every other value.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static nint ToHandle(nint L, int index) =>
        index > 0 && StackValues.AreKnown ? StackValues.ReadHandle(L, index) : AskHandle(L, index);

    /// <summary>The type of the value, with its number; 1 for true.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static int ToValue(nint L, int index, out double number) =>
        index > 0 && StackValues.AreKnown ? StackValues.Read(L, index, out number) : AskValue(L, index, out number);

    internal static nint AskHandle(nint L, int index) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, nint>)Entry(ref s_toobject, "host_toobject"))(L, index);

    internal static int AskValue(nint L, int index, out double number)
    {
        double value;
        int type = ((delegate* unmanaged[SuppressGCTransition]<nint, int, double*, int>)Entry(ref s_tovalue, "host_tovalue"))(L, index, &value);
        number = value;
        return type;
    }

    /// <summary>False: the object has no userdata any more and nothing was pushed.</summary>
    internal static bool PushKnown(nint L, int objects, nint handle) =>
        ((delegate* unmanaged[SuppressGCTransition]<nint, int, nint, int>)Entry(ref s_pushknown, "host_pushknown"))(L, objects, handle) != 0;

    /// <summary>
    /// Pushes a new userdata and enters it in the table of objects, if any. False: the table of classes, if any, has no metatable for that type.
    /// </summary>
    internal static bool PushNew(nint L, int objects, int classes, nint type, nint handle)
    {
        int result = ((delegate* unmanaged<nint, int, int, nint, nint, int>)Entry(ref s_pushnew, "host_pushnew"))(L, objects, classes, type, handle);
        return result >= 0 ? result != 0 : throw LuaException.Take(L);
    }
}
