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
    public static string GetCallStack(int skipFrame)
    {
        var text = new TextBuilder();
        AppendFrames(ref text, new StackTrace(skipFrame, true), 0, int.MaxValue);
        string result = text.ToString();
        text.Dispose();
        return result;
    }

    /// <summary>The number of frames on the calling thread's stack, without this method's own.</summary>
    [MethodImpl(MethodImplOptions.NoInlining | MethodImplOptions.NoOptimization)]
    public static int GetCallStackSize() => new StackTrace(1, false).FrameCount;

    /// <summary>The prefix, and below it the frames from the one that called into logging.</summary>
    static string _GetCallStack(int maxFrame, string? prefix)
    {
        var text = new TextBuilder();
        if (!string.IsNullOrEmpty(prefix))
        {
            text.Append(prefix);
            text.Append(Environment.NewLine);
        }
        AppendCallerStack(ref text, maxFrame);
        string result = text.ToString();
        text.Dispose();
        return result;
    }

    /// <summary>Appends the stack from the frame that called into logging.</summary>
    internal static void AppendCallerStack(ref TextBuilder text, int maxFrame = int.MaxValue)
    {
        var trace = new StackTrace(true);
        int first = 0;
        while (first < trace.FrameCount && IsLogging(trace.GetFrame(first)?.GetMethod())) first++;
        AppendFrames(ref text, trace, first, maxFrame);
    }

    static bool IsLogging(MethodBase? method)
    {
        Type? type = method?.DeclaringType;
        while (type?.DeclaringType != null) type = type.DeclaringType;
        return type == typeof(UDebug) || type == typeof(LogFile);
    }

    static void AppendFrames(ref TextBuilder text, StackTrace trace, int first, int max)
    {
        int end = (int)Math.Min(trace.FrameCount, (long)first + max);
        for (int i = first; i < end; i++)
        {
            StackFrame? frame = trace.GetFrame(i);
            if (frame?.GetMethod() is { } method)
                text.AppendFormat("{0}(at {1}: {2})", method, frame.GetFileName(), frame.GetFileLineNumber());
            text.Append(Environment.NewLine);
        }
        if (end >= trace.FrameCount) return;
        text.Append("...");
        text.Append(Environment.NewLine);
    }
}
