using System;
using Engine;
using HostSystemInfo = Engine.SystemInfo;

namespace Morvek.Base;

public partial class EngineAPIWrapper
{
    public static class SystemInfo
    {
        public const string LocalPrefsKey_DeviceID = "LOCALPREFS_KEY_DEVICE_ID";

        internal const string Unsupported = "n/a";

        /// <summary>Under which the run's store holds an id that takes the place of the device's.</summary>
        internal const string RuntimeIdKey = "SystemInfo.deviceUniqueIdentifier";

        static string _deviceUniqueIdentifier = "";

        public static string deviceUniqueIdentifier => GetDeviceUniqueIdentifier();

        /// <summary>The device's own id. A device without one gets an id that is made once and kept.</summary>
        public static string GetDeviceUniqueIdentifier()
        {
            if (_deviceUniqueIdentifier.Length > 0) return _deviceUniqueIdentifier;
            try
            {
                string id = HostSystemInfo.deviceUniqueIdentifier;
                _deviceUniqueIdentifier = id == Unsupported ? GetGeneratedId() : id;
            }
            catch (Exception e)
            {
                ULogFile.Shared.instance.LogException(e);
            }
            return _deviceUniqueIdentifier;
        }

        /// <summary>The id that somebody set for this run, else the device's.</summary>
        public static string GetRuntimeDeviceUniqueIdentifier() =>
            RuntimePrefsAPI.TryGetValue(RuntimeIdKey, out string? id) ? id ?? "" : GetDeviceUniqueIdentifier();

        public static void ExportAPIs()
        {
            SystemInfoAPI.API_get_deviceUniqueIdentifier = SystemInfoAPI.API_GetDeviceUniqueIdentifier = GetDeviceUniqueIdentifier;
            SystemInfoAPI.API_GetRuntimeDeviceUniqueIdentifier = GetRuntimeDeviceUniqueIdentifier;
        }

        static string GetGeneratedId()
        {
            if (UDebug.enabled) UDebug.LogWarning("This device has no identifier of its own.");
            string stored = LocalPrefs.GetString(LocalPrefsKey_DeviceID);
            if (stored.Length > 0)
            {
                ULogFile.Shared.instance.Log("The device goes by the identifier that was made for it.");
                return stored;
            }
            string id = EngineAPIWrapperInternal.SystemInfoInternal.GenerateDeviceUniqueIdentifier(false, true, false);
            LocalPrefs.SetString(LocalPrefsKey_DeviceID, id);
            LocalPrefs.Save();
            if (UDebug.Ensure(LocalPrefs.GetString(LocalPrefsKey_DeviceID) == id, memberName: nameof(GetDeviceUniqueIdentifier))) return id;
            PlayerPrefs.SetString(LocalPrefsKey_DeviceID, id);
            PlayerPrefs.Save();
            return id;
        }
    }
}
