using System;
using System.Text;
using Engine;

namespace Morvek.Base;

static class EngineAPIWrapperInternal
{
    internal static class SystemInfoInternal
    {
        /// <summary>Makes an id from what is known of the device. With the time in it, no two are alike.</summary>
        internal static string GenerateDeviceUniqueIdentifier(bool appendBuildGUID, bool appendTimestamp, bool appendVersions)
        {
            if (SystemInfo.deviceUniqueIdentifier != EngineAPIWrapper.SystemInfo.Unsupported) return SystemInfo.deviceUniqueIdentifier;
            StringBuilder? text = StringBuilderPool.Alloc(true);
            try
            {
                text.AppendLine("[FakeDeviceUniqueIdentifier]");
                Describe(text);
                if (appendBuildGUID) text.AppendLine(Application.buildGUID);
                if (appendTimestamp) text.Append(DateTimeOffset.UtcNow.ToUnixTimeMilliseconds()).AppendLine();
                if (appendVersions) text.AppendLine(SystemInfo.graphicsDeviceVersion);
                string source = text.ToString();
                if (UDebug.enabled) ULogFile.Shared.instance.Log("Fake DeviceUniqueIdentifier source: \n{0}", source);
                return StringUtils.HashString_MD5(source);
            }
            finally
            {
                StringBuilderPool.Free(ref text);
            }
        }

        static void Describe(StringBuilder text)
        {
            object[] facts =
            [
                Application.productName, Application.dataPath, Application.persistentDataPath, Application.platform,
                SystemInfo.operatingSystem, SystemInfo.operatingSystemFamily, SystemInfo.deviceType, SystemInfo.deviceModel,
                SystemInfo.processorType, SystemInfo.processorCount, SystemInfo.processorFrequency,
                SystemInfo.graphicsDeviceName, SystemInfo.graphicsDeviceVendor, SystemInfo.graphicsDeviceID, SystemInfo.graphicsDeviceVendorID,
                SystemInfo.graphicsDeviceType, SystemInfo.graphicsUVStartsAtTop, SystemInfo.graphicsShaderLevel,
                SystemInfo.systemMemorySize, SystemInfo.graphicsMemorySize,
            ];
            foreach (object fact in facts) text.Append(fact).AppendLine();
        }
    }
}
