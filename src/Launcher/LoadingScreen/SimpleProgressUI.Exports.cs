/*
 * Fills a Dataset with delegates to the progress screen's static operations, so that code knowing
 * just the base API can drive it. Each entry is keyed by the name of its API slot, taken with
 * nameof so that renaming a slot there carries over here. The type argument fixes the delegate's
 * signature, so a changed parameter list must be changed here and in the slot alike.
 */
using System;
using Engine;
using Morvek.Base;
using static Launcher.SimpleProgressUIBaseAPI;

namespace Launcher;

public sealed partial class SimpleProgressUI
{
    /// <summary>Hands the operations to <see cref="SimpleProgressUIBaseAPI"/>, which finds this method by name.</summary>
    public static void ExportAPIs(Dataset? exports)
    {
        if (exports == null) return;
        // A lambda reads the property at each call, so an instance made after the export is still
        // found.
        exports.Set<Func<SimpleProgressUIBase?>>(nameof(API_get_sharedInstance), static () => sharedInstance);
        exports.Set<Func<bool>>(nameof(API_get_isOpened), static () => isOpened);
        exports.Set<Action>(nameof(API_Close), Close);
        exports.Set<Action>(nameof(API_Reset), Reset);
        exports.Set<Action<string?, int, bool?>>(nameof(API_SetVersion), SetVersion);
        exports.Set<Action<string?>>(nameof(API_SetText), SetText);
        exports.Set<Action<string?>>(nameof(API_SetRawText), SetRawText);
        exports.Set<Func<string?>>(nameof(API_GetRawText), GetRawText);
        exports.Set<Func<string?, string?>>(nameof(API_AppendRawText), AppendRawText);
        exports.Set<Func<float>>(nameof(API_GetProgress), GetProgress);
        exports.Set<Action<float, bool>>(nameof(API_SetProgress), SetProgress);
        exports.Set<Func<string, bool>>(nameof(API_TryShowTipMessage), TryShowTipMessage);
        exports.Set<Action<ElementMask, float, string?, Color?>>(nameof(API_Open), Open);
        exports.Set<Func<float?, string?>>(nameof(API_GetDefaultInstallingText), GetDefaultInstallingText);
    }
}
