using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace PlumeGame;

/// <summary>
/// Finds the game's windows by their type, or by its name where the type cannot be named. For one that is not known it looks again: the game may have
/// registered it since. Main thread.
/// </summary>
public static class WindowIDsStaticCache
{
    static readonly Dictionary<Type, UiWindowId> s_typeCache = [];
    static readonly Dictionary<string, UiWindowId> s_typeNameCache = [];

    public static UiWindowId? GetID(string typeName)
    {
        if (!s_typeNameCache.ContainsKey(typeName)) UpdateCache(null);
        return s_typeNameCache.GetValueOrDefault(typeName);
    }

    public static UiWindowId? GetID<T>() => s_typeCache.GetValueOrDefault(typeof(T)) ?? UpdateCache(typeof(T));

    public static T? GetWindow<T>(bool isReady) where T : class => Find<T>(GetID<T>(), isReady);
    public static T? GetWindow<T>(string typeName, bool isReady) where T : class => Find<T>(GetID(typeName), isReady);

    public static bool SetWindowProps<T>(HandleRef<Dataset> props) where T : class
    {
        if (GetWindow<T>(false) is not UiWindow window) return false;
        window.SetProperties(props);
        return true;
    }

    /// <summary>Null when the window has only just been asked for.</summary>
    public static T? TryGetOrOpenWindow<T>() where T : class => Open<T>(GetID<T>());
    public static T? TryGetOrOpenWindow<T>(string typeName) where T : class => Open<T>(GetID(typeName));

    public static T? TryGetOrOpenWindow<T>(HandleRef<Dataset> props) where T : class
    {
        UiWindowId? id = GetID<T>();
        TryGetOrOpenWindow(id, props);
        return id?.instance as T;
    }

    /// <summary>A window that is open gets the properties, if there still are any.</summary>
    public static void TryGetOrOpenWindow(UiWindowId? windowId, HandleRef<Dataset> props)
    {
        if (windowId is not { instance: { isOpen: true } window }) windowId?.manager.Open(windowId, props);
        else if (props) window.SetProperties(props);
    }

    public static void SafeCloseWindow(UiWindowId? windowId)
    {
        if (windowId is not { instance.isOpen: true }) return;
        try
        {
            windowId.manager.Close(windowId);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogError(e.Message);
        }
    }

    /// <summary>Reads the windows, unless some are known.</summary>
    public static void LazyInit()
    {
        if (s_typeCache.Count == 0) UpdateCache(null);
    }

    /// <summary>Reads all windows. Of two windows of one type the later one counts.</summary>
    /// <param name="targetType">Whose id the caller wants.</param>
    public static UiWindowId? UpdateCache(Type? targetType)
    {
        if (CommonUtilsAPI.GetAllWindowIDs() is not { } ids) return null;
        foreach (UiWindowId id in ids)
        {
            Type? type = id.hasInstance ? id.instance!.GetType() : id.declaredType;
            if (!UDebug.Ensure(typeof(UiWindow).IsAssignableFrom(type), id.name)) continue;
            s_typeCache[type] = s_typeNameCache[Utils.GetTypeName(type)!] = id;
        }
        return targetType == null ? null : s_typeCache.GetValueOrDefault(targetType);
    }

    static T? Find<T>(UiWindowId? id, bool isReady) where T : class =>
        id?.instance is { } window && window && (!isReady || window.isReady) ? window as T : null;

    static T? Open<T>(UiWindowId? id) where T : class
    {
        if (id == null) return null;
        UiWindow? window = id.hasInstance ? id.instance : null;
        if (window is not { isOpen: true }) id.Open();
        return window as T;
    }
}
