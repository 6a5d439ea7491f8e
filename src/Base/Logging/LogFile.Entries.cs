using System;
using Morvek.Generators;

namespace Morvek.Base;

// Names without a G write to the default file, names with a G to the file of a group. "@" in front of a group's name only tags
// the entry and leaves it in the default file.
partial class LogFile
{
    public void Log(string? o) => WriteText(EngineLogType.Log, null, o);
    public void Log<T>(T o) => WriteValue(EngineLogType.Log, null, o);
    public void Log(string? format, params object?[]? args) => WriteList(EngineLogType.Log, null, format, args);
    [Overloads(16)]
    public void Log<T1>(string? format, T1 arg1) => WriteFormat(EngineLogType.Log, null, format, arg1);

    public void GLog(string? groupName, string? o) => WriteText(EngineLogType.Log, groupName, o);
    public void GLog<T>(string? groupName, T o) => WriteValue(EngineLogType.Log, groupName, o);
    public void GLog(string? groupName, string? format, params object?[]? args) => WriteList(EngineLogType.Log, groupName, format, args);
    [Overloads(16)]
    public void GLog<T1>(string? groupName, string? format, T1 arg1) => WriteFormat(EngineLogType.Log, groupName, format, arg1);

    public void LogWarning(string? o) => WriteText(EngineLogType.Warning, null, o);
    public void LogWarning<T>(T o) => WriteValue(EngineLogType.Warning, null, o);
    public void LogWarning(string? format, params object?[]? args) => WriteList(EngineLogType.Warning, null, format, args);
    [Overloads(16)]
    public void LogWarning<T1>(string? format, T1 arg1) => WriteFormat(EngineLogType.Warning, null, format, arg1);

    public void GLogWarning(string? groupName, string? o) => WriteText(EngineLogType.Warning, groupName, o);
    public void GLogWarning<T>(string? groupName, T o) => WriteValue(EngineLogType.Warning, groupName, o);
    public void GLogWarning(string? groupName, string? format, params object?[]? args) => WriteList(EngineLogType.Warning, groupName, format, args);
    [Overloads(16)]
    public void GLogWarning<T1>(string? groupName, string? format, T1 arg1) => WriteFormat(EngineLogType.Warning, groupName, format, arg1);

    public void LogError(string? o) => WriteText(EngineLogType.Error, null, o);
    public void LogError<T>(T o) => WriteValue(EngineLogType.Error, null, o);
    public void LogError(string? format, params object?[]? args) => WriteList(EngineLogType.Error, null, format, args);
    [Overloads(16)]
    public void LogError<T1>(string? format, T1 arg1) => WriteFormat(EngineLogType.Error, null, format, arg1);

    public void GLogError(string? groupName, string? o) => WriteText(EngineLogType.Error, groupName, o);
    public void GLogError<T>(string? groupName, T o) => WriteValue(EngineLogType.Error, groupName, o);
    public void GLogError(string? groupName, string? format, params object?[]? args) => WriteList(EngineLogType.Error, groupName, format, args);
    [Overloads(16)]
    public void GLogError<T1>(string? groupName, string? format, T1 arg1) => WriteFormat(EngineLogType.Error, groupName, format, arg1);

    public void LogException(Exception e) => WriteException(null, e);
    public void GLogException(string? groupName, Exception e) => WriteException(groupName, e);
}
