using System;
using System.Diagnostics;
using System.Reflection;
using System.Runtime.CompilerServices;
using Engine;

namespace Morvek.Base;

partial class UDebug
{
    /// <summary>The calling thread's stack, a line for each frame: 0 begins with this method, 1 with its caller.</summary>
    [MethodImpl(MethodImplOptions.NoInlining | MethodImplOptions.NoOptimization)]
    public static string GetCallStack(int skipFrame) => Describe(new StackTrace(skipFrame, true), 0, int.MaxValue);

    /// <summary>The number of frames on the calling thread's stack, without this method's own.</summary>
    [MethodImpl(MethodImplOptions.NoInlining | MethodImplOptions.NoOptimization)]
    public static int GetCallStackSize() => new StackTrace(1, false).FrameCount;

    /// <summary>The stack from the frame that called into logging.</summary>
    internal static string GetCallerStack(int maxFrame = int.MaxValue)
    {
        var trace = new StackTrace(true);
        int first = 0;
        while (first < trace.FrameCount && IsLogging(trace.GetFrame(first)?.GetMethod())) first++;
        return Describe(trace, first, maxFrame);
    }

    static bool IsLogging(MethodBase? method)
    {
        Type? type = method?.DeclaringType;
        while (type?.DeclaringType != null) type = type.DeclaringType;
        return type == typeof(UDebug) || type == typeof(LogFile);
    }

    static string Describe(StackTrace trace, int first, int max)
    {
        var text = new TextBuilder();
        int end = (int)Math.Min(trace.FrameCount, (long)first + max);
        for (int i = first; i < end; i++)
        {
            StackFrame? frame = trace.GetFrame(i);
            if (frame?.GetMethod() is { } method)
                text.AppendFormat("{0}(at {1}: {2})", method, frame.GetFileName(), frame.GetFileLineNumber());
            text.Append(Environment.NewLine);
        }
        if (end < trace.FrameCount) text.AppendFormat("...{0}", Environment.NewLine);
        string result = text.ToString();
        text.Dispose();
        return result;
    }
}
