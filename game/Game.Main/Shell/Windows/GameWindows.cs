using Engine;
using Morvek.Base;

namespace PlumeGame;

/// <summary>
/// What lies over what; the veil between two places has 50, the loading screen 100, the sheet of the channel as much as a question. Of two in the same
/// layer, the one that was opened last lies above the other.
/// </summary>
enum WindowLayer { Screen = 20, Window = 30, Waiting = 65, Question = 120, Tip = 130 }

/// <summary>The windows of the game, made after the templates in the default bundles.</summary>
static class GameWindows
{
    static UiWindowManager? s_manager;

    internal static UiWindowManager Manager => s_manager != null ? s_manager : s_manager = Build();

    internal static T? Open<T>(object? properties = null) where T : UiWindow
    {
        if (WindowIDsStaticCache.GetID<T>() is { } id) return Manager.Open(id, properties) as T;
        ULogFile.Shared.instance.LogError("The window '{0}' does not open: it is not registered, or its template is missing.", typeof(T).Name);
        return null;
    }

    internal static void Close<T>() where T : UiWindow => WindowIDsStaticCache.SafeCloseWindow(WindowIDsStaticCache.GetID<T>());

    internal static bool IsOpen<T>() where T : UiWindow => Find<T>() != null;

    /// <summary>Null while it is closed.</summary>
    internal static T? Find<T>() where T : UiWindow => WindowIDsStaticCache.GetID<T>() is { instance: T { isOpen: true } window } ? window : null;

    /// <summary>Without their answers, when the player has to go elsewhere.</summary>
    internal static void CloseAll(WindowLayer layer)
    {
        foreach (UiWindowId id in Manager.ids)
        {
            if (id.instance is { isOpen: true } window && window.GetComponent<Canvas>()!.sortingOrder == (int)layer) Manager.Close(id);
        }
    }

    /// <param name="name">The template is the file of this name in the folder UI of the default bundles; its outermost object has a canvas.</param>
    internal static void Register<T>(string name, WindowLayer layer = WindowLayer.Window) where T : UiWindow
    {
        if (Templates.Place($"UI/{name}.prefab", Manager.transform) is not { } template) return;
        template.SetActive(false);
        template.AddComponent<T>();
        template.GetComponent<Canvas>()!.sortingOrder = (int)layer;
        Manager.Register(name, template);
    }

    static UiWindowManager Build()
    {
        s_manager = new GameObject("[Windows]").AddComponent<UiWindowManager>();
        s_manager.transform.SetParent(Root.root, false);
        Register<RollUpTipsWindow>("Tips", WindowLayer.Tip);
        Register<ConfirmWindow>("Confirm", WindowLayer.Question);
        Register<WaitingWindow>("Waiting", WindowLayer.Waiting);
        Register<LoginWindow>("Login", WindowLayer.Screen);
        Register<SettingsWindow>("Settings");
        GameRules.Own.AddWindows();
        return s_manager;
    }
}
