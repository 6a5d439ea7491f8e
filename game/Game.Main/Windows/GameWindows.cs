/*
 * Opens and closes windows by their type, through one manager that is built at first use. Build
 * registers a hidden template for each window, and Open looks up the type's ID and hands it to the
 * manager.
 */
using Engine;
using Morvek.Base;

namespace PlumeGame;

/// <summary>The windows of the game, made after the templates in the default bundles.</summary>
static class GameWindows
{
    static UiWindowManager? s_manager;

    internal static UiWindowManager Manager => s_manager != null ? s_manager : s_manager = Build();

    /// <summary>
    /// Null when the type has no ID or the manager gives back no window of that type, so callers
    /// must check.
    /// </summary>
    internal static T? Open<T>(object? properties = null) where T : UiWindow =>
        WindowIDsStaticCache.GetID<T>() is { } id ? Manager.Open(id, properties) as T : null;

    internal static void Close<T>() where T : UiWindow => WindowIDsStaticCache.SafeCloseWindow(WindowIDsStaticCache.GetID<T>());

    internal static bool IsOpen<T>() where T : UiWindow => WindowIDsStaticCache.GetID<T>() is { instance: { isOpen: true } };

    static UiWindowManager Build()
    {
        var manager = new GameObject("[Windows]").AddComponent<UiWindowManager>()!;
        manager.transform.SetParent(Root.root, false);
        // The manager is passed along because s_manager is not set until Build returns; using
        // Manager in here would start Build again.
        Register<RollUpTipsWindow>(manager, "Tips");
        Register<ConfirmWindow>(manager, "Confirm");
        Register<WaitingWindow>(manager, "Waiting");
        Register<LoginWindow>(manager, "Login");
        Register<SettingsWindow>(manager, "Settings");
        Register<WishWindow>(manager, "Wish");
        return manager;
    }

    static void Register<T>(UiWindowManager manager, string name) where T : UiWindow
    {
        if (Templates.Place($"UI/{name}.prefab", manager.transform) is not { } template) return;
        // Switched off before the component is added, so that the window's Awake doesn't run on
        // the template.
        template.SetActive(false);
        template.AddComponent<T>();
        manager.Register(name, template);
    }
}
