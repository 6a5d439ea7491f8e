/*
 * Passes on three device ids through delegate fields: the first touch of the class runs
 * ExportAPIs, which calls the launcher class's method of the same name by reflection, and the
 * members then read the fields at each call.
 */
using System;

namespace Morvek.Base;

public partial class EngineAPIWrapperBase
{
    /// <summary>The device's ids, from the launcher's platform layer; empty texts while it is not there.</summary>
    public static class SystemInfoAPI
    {
        public static Func<string?>? API_get_deviceUniqueIdentifier;
        public static Func<string?>? API_GetDeviceUniqueIdentifier;
        public static Func<string?>? API_GetRuntimeDeviceUniqueIdentifier;

        static SystemInfoAPI() => Utils.PCall(ExportAPIs);

        public static void ExportAPIs() =>
            Utils.ext.RflxStaticCall("Morvek.Base.EngineAPIWrapper+SystemInfo", nameof(ExportAPIs), AssemblyID.Assembly_Host_firstpass);

        /// <summary>
        /// The ?? covers both an unbound field and a function that returns null.
        /// </summary>
        public static string deviceUniqueIdentifier => API_get_deviceUniqueIdentifier?.Invoke() ?? "";
        public static string GetDeviceUniqueIdentifier() => API_GetDeviceUniqueIdentifier?.Invoke() ?? "";
        public static string GetRuntimeDeviceUniqueIdentifier() => API_GetRuntimeDeviceUniqueIdentifier?.Invoke() ?? "";
    }
}
