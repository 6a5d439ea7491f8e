using System.Runtime.InteropServices;

namespace NativeLua;

unsafe partial class LuaDLL
{
    /// <summary>What a script thread wanted in its last step.</summary>
    [StructLayout(LayoutKind.Sequential)]
    internal struct ScriptWait
    {
        public int Frames, Milliseconds;
        /// <summary>Not 0: it waits where managed code can call a function inside it.</summary>
        public int TakesCalls;
    }

    static nint s_pushwaits, s_resumescript, s_showglobals;

    /// <summary>Gives the table on top of the stack a metatable, with which the globals are found where it has no value of its own.</summary>
    internal static void ShowGlobals(nint L) => ((delegate* unmanaged<nint, void>)Entry(ref s_showglobals, "host_showglobals"))(L);

    /// <summary>Pushes the functions that wait for frames and for time.</summary>
    internal static void PushWaits(nint L) => ((delegate* unmanaged<nint, void>)Entry(ref s_pushwaits, "host_pushwaits"))(L);

    /// <summary>With a function, that runs inside the script, which then waits on. It may not throw.</summary>
    internal static int ResumeScript(nint L, nint from, int arguments, out ScriptWait wait, delegate* unmanaged<nint, int> call = null)
    {
        ScriptWait wanted = default;
        int status = ((delegate* unmanaged<nint, nint, int, ScriptWait*, delegate* unmanaged<nint, int>, int>)Entry(ref s_resumescript, "host_resumescript"))(
            L, from, arguments, &wanted, call);
        wait = wanted;
        return status;
    }
}
