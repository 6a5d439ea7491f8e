using System;

namespace Morvek.Base;

public partial class LogFile
{
    public void Log(string? o) { }
    public void Log<T>(T o) { }
    public void Log<T1>(string? format, T1 arg1) { }
    public void Log(string? format, params object?[]? args) { }

    public void LogWarning(string? o) { }
    public void LogWarning<T>(T o) { }
    public void LogWarning<T1>(string? format, T1 arg1) { }
    public void LogWarning(string? format, params object?[]? args) { }

    public void LogError(string? o) { }
    public void LogError<T>(T o) { }
    public void LogError<T1>(string? format, T1 arg1) { }
    public void LogError(string? format, params object?[]? args) { }

    public void LogException(Exception e) { }

    public void GLog(string? groupName, string? o) { }
    public void GLog<T>(string? groupName, T o) { }
    public void GLog<T1>(string? groupName, string? format, T1 arg1) { }
    public void GLog(string? groupName, string? format, params object?[]? args) { }

    public void GLogWarning(string? groupName, string? o) { }
    public void GLogWarning<T>(string? groupName, T o) { }
    public void GLogWarning<T1>(string? groupName, string? format, T1 arg1) { }
    public void GLogWarning(string? groupName, string? format, params object?[]? args) { }

    public void GLogError(string? groupName, string? o) { }
    public void GLogError<T>(string? groupName, T o) { }
    public void GLogError<T1>(string? groupName, string? format, T1 arg1) { }
    public void GLogError(string? groupName, string? format, params object?[]? args) { }

    public void GLogException(string? groupName, Exception e) { }
}
