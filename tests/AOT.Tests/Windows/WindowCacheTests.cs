/*
 * Follows one window through WindowIDsStaticCache: unknown, registered, opened, closed and opened
 * again, then used to show tips. The cache learns of windows through the delegate in
 * CommonUtilsAPI, which the test points at a UiWindowManager it fills itself. The steps build on
 * each other, so their order matters.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using PlumeGame;

namespace Morvek.Tests.Windows;

public sealed class WindowCacheTests : IDisposable
{
    public WindowCacheTests() => TestHost.Get();

    /// <summary>
    /// The delegate is static and would otherwise hand this test's manager to later tests, even
    /// after a failed assertion.
    /// </summary>
    public void Dispose() => CommonUtilsAPI.API_GetAllWindowIDs = null;

    [Fact]
    public void Windows_are_found_by_type_or_name_once_the_game_has_told_them()
    {
        Assert.Null(WindowIDsStaticCache.TryGetOrOpenWindow<RollUpTipsWindow>());
        UiWindowManager manager = new GameObject("windows").AddComponent<UiWindowManager>()!;
        GameObject template = new("template");
        template.AddComponent<RollUpTipsWindow>();
        manager.Register("tips", template);
        // The ids are read anew at each call, which is how the window registered further down
        // comes to be known.
        CommonUtilsAPI.API_GetAllWindowIDs = () => [.. manager.ids];

        // The first call answers null although GetWindow finds the window right after it; once the
        // instance exists, the same call returns it, as seen after the close.
        Assert.Null(WindowIDsStaticCache.TryGetOrOpenWindow<RollUpTipsWindow>());
        RollUpTipsWindow window = WindowIDsStaticCache.GetWindow<RollUpTipsWindow>(true)!;
        Assert.Same(window, WindowIDsStaticCache.GetWindow<RollUpTipsWindow>(nameof(RollUpTipsWindow), false));
        UiWindowId id = WindowIDsStaticCache.GetID<RollUpTipsWindow>()!;
        WindowIDsStaticCache.SafeCloseWindow(id);
        Assert.Null(WindowIDsStaticCache.GetWindow<RollUpTipsWindow>(true));
        Assert.Same(window, WindowIDsStaticCache.TryGetOrOpenWindow<RollUpTipsWindow>());
        Assert.True(window.isOpen);

        Assert.Null(WindowIDsStaticCache.GetID<LateWindow>());
        Assert.Null(WindowIDsStaticCache.GetID(nameof(LateWindow)));
        GameObject late = new("late");
        late.AddComponent<LateWindow>();
        manager.Register("late", late);
        Assert.Same(WindowIDsStaticCache.GetID(nameof(LateWindow)), WindowIDsStaticCache.GetID<LateWindow>()!);
        EngineObject.DestroyImmediate(late);

        CommonUtilsAPI.API_GetLocalizedText = static number => number == 3 ? "You have {0} acorns" : null;
        CommonUtilsAPI.ShowTips(3, 5, false);
        CommonUtilsAPI.ShowTips(4, 5, false);
        // Number 4 has no text, so its call must leave no entry here, not even a null one.
        Assert.Equal(["You have 5 acorns"], window.Shown);
        CommonUtilsAPI.API_GetLocalizedText = null;
        EngineObject.DestroyImmediate(manager.gameObject);
        EngineObject.DestroyImmediate(template);
    }

    sealed class LateWindow : UiWindow;

    sealed class RollUpTipsWindow : UiWindow
    {
        internal readonly List<string?> Shown = [];

        public override void SetProperties(object? properties)
        {
            if (properties is HandleRef<Dataset> handle) Shown.Add(handle.refvalue?.Get<string>(0));
        }
    }
}
