using Engine;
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
        API_SetClipboardData = static (data, _) =>
        {
            Clipboard.text = data ?? "";
            return true;
        };
        API_GetClipboardData = static callback =>
        {
            if (callback != null)
                DeferredActionQueue.PostAction(static callback => callback(true, Clipboard.text), callback, 0, DeferredActionQueue.UpdateType.LateUpdate);
            return true;
        };
    }

    /// <summary>Without the app there are no services to offer.</summary>
    public class WeChat : WeChatAPI
    {
        public static new void ExportAPIs() { }
    }
}
