using System.Collections.Generic;
using System.Runtime.CompilerServices;
using System.Threading;

namespace Morvek.Base;

/// <summary>
/// Process-wide ids of asynchronous requests. The top byte tells the subsystem that issued an id, the rest is unique among all.
/// </summary>
public static class AsyncID
{
    const int CounterBits = 56;

    static long s_lastId;
    static int s_lastSubsystem;

    /// <summary>Who took which number, for whoever looks at it in a debugger.</summary>
    static readonly Dictionary<int, SubsystemAddress> s_subsystems = [];

    public static ID64 GenID(byte subsystemId) => Interlocked.Increment(ref s_lastId) | (long)subsystemId << CounterBits;

    public static byte GetSubsystemID(ID64 id) => (byte)(id.Value >>> CounterBits);

    /// <summary>A number for a subsystem, which takes it once; there are 255.</summary>
    public static byte AllocSubsystemID(
        [CallerMemberName] string memberName = "", [CallerFilePath] string sourceFilePath = "",
        [CallerLineNumber] int sourceLineNumber = 0)
    {
        int number;
        lock (s_subsystems)
        {
            number = ++s_lastSubsystem;
            s_subsystems[number] = new SubsystemAddress(memberName, sourceFilePath, sourceLineNumber);
        }
        if (number > byte.MaxValue) ULogFile.Shared.instance.LogError("AllocSubsystemID failed! To many subsystems!");
        return (byte)number;
    }

    readonly record struct SubsystemAddress(string name, string filePath, int line);
}
