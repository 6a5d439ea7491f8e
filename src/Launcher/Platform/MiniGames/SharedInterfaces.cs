/*
 * Fills the static API_ slots through which callers reach text checks, clipboard and app services.
 * The outer ExportAPIs installs handlers that work on the device clipboard and post their
 * callbacks to the LateUpdate queue, instead of running them inside the call. The nested class has
 * an ExportAPIs of its own, whose handlers invoke callbacks directly and report no success. The
 * two are separate: running one does not fill the slots of the other.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.SDK;

/// <summary>This build runs in no other app: the device itself copies and pastes, and every text passes.</summary>
public partial class SharedInterfaces : SharedInterfacesAPI
{
    public static new void ExportAPIs()
    {
        API_CheckTextAsync = static (_, callback, _, _, _) =>
        {
            if (callback != null) DeferredActionQueue.PostAction(callback, true, 0, DeferredActionQueue.UpdateType.LateUpdate);
        };
        API_SetClipboardData = static (data, callback) =>
        {
            Clipboard.text = data ?? "";
            // The clipboard is read when the posted action runs, so the callback reports what it
            // holds by then, not necessarily the data passed in.
            if (callback != null)
                DeferredActionQueue.PostAction(static callback => callback(true, Clipboard.text), callback, 0, DeferredActionQueue.UpdateType.LateUpdate);
            return true;
        };
        API_GetClipboardData = static callback =>
        {
            if (callback != null)
                DeferredActionQueue.PostAction(static callback => callback(true, Clipboard.text), callback, 0, DeferredActionQueue.UpdateType.LateUpdate);
            return true;
        };
    }

    /// <summary>Without the app there are no services to offer, and who asks for one is told so.</summary>
    public class WeChat : WeChatAPI
    {
        const string Missing = ByteDance.ErrorMsg_NotImplemented;

        public static new void ExportAPIs()
        {
            API_SetClipboardData = static (_, callback) => Refuse(callback);
            API_GetClipboardData = Refuse;
            API_RequestSubscribeMessage = static (_, callback) => Utils.PCall(callback, []);
            API_GetGameClubData = static option =>
            {
                // One answer serves both callbacks: fail is called first, then complete.
                var answer = new GeneralCallbackResult { errMsg = Missing };
                Utils.PCall(option.fail, answer);
                Utils.PCall(option.complete, answer);
            };
        }

        static bool Refuse(Action<bool, string>? callback)
        {
            // The null test sits inside the lambda, so a missing callback is skipped and the
            // caller still gets false.
            Utils.PCall(() => callback?.Invoke(false, Missing));
            return false;
        }
    }
}
