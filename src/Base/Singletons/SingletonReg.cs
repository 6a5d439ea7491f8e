using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>The plain singletons that are alive, with where each was made.</summary>
static class SingletonReg
{
    /// <summary>Above 0 while one is being initialised.</summary>
    internal static int s_guard;

    static readonly Dictionary<Type, string> s_regs = [];

    internal static void Reg(Type type) => s_regs.Add(type, UDebug.showCallStackEnabled ? UDebug.GetCallStack(3) : "");
    internal static void Unreg(Type type) => s_regs.Remove(type);
}
