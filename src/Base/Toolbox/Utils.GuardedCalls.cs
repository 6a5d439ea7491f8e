using System;
using Morvek.Generators;

namespace Morvek.Base;

/// <remarks>
/// PCall and PRCall guard the places where callbacks of others are called: a failure goes to the log, under the given group,
/// and no further.
/// </remarks>
partial class Utils
{
    public static void PCall(Action? action, string? logGroupName = null)
    {
        try
        {
            action?.Invoke();
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.GLogException(logGroupName, e);
        }
    }

    [Overloads(8)]
    public static void PCall<T1>(Action<T1>? action, T1 arg1, string? logGroupName = null)
    {
        try
        {
            action?.Invoke(arg1);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.GLogException(logGroupName, e);
        }
    }

    /// <summary>The function's result, or the default value when it is missing or fails.</summary>
    public static TResult PRCall<TResult>(Func<TResult>? function, TResult defaultValue, string? logGroupName = null)
    {
        try
        {
            return function == null ? defaultValue : function();
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.GLogException(logGroupName, e);
            return defaultValue;
        }
    }

    /// <inheritdoc cref="PRCall{TResult}"/>
    [Overloads(8)]
    public static TResult PRCall<T1, TResult>(Func<T1, TResult>? function, T1 arg1, TResult defaultValue, string? logGroupName = null)
    {
        try
        {
            return function == null ? defaultValue : function(arg1);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.GLogException(logGroupName, e);
            return defaultValue;
        }
    }
}
