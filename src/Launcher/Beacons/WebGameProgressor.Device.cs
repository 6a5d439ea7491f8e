/*
 * Gathers what beacons say about the device into static fields, which MakePost copies into each
 * beacon and GetTemplateJSON reads. Setup, run by the static constructor, fills them and has
 * Reload read the collectors; a later run overwrites them, an id from SetDeviceId included.
 * SetDeviceId replaces DeviceId and DeviceModelId together, so that the two agree.
 */
using System;
using System.Runtime.CompilerServices;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

public static partial class WebGameProgressor
{
    /// <summary>
    /// While DeviceId is empty, RPost skips every action but 0. A non-empty Platform tells Setup
    /// that it ran before.
    /// </summary>
    public static string DeviceId = "", Version = "", DeviceModel = "", Platform = "", DeviceModelId = "", DeviceFeatures = "";
    /// <summary>
    /// RAMSize is in whole gigabytes, rounded down: 7900 MB gives 7.
    /// </summary>
    public static int CPUCount = 1, RAMSize = -1, Rank;

    /// <summary>Describes the device anew, and reads the collectors.</summary>
    public static void Setup([CallerMemberName] string memberName = "", [CallerFilePath] string sourceFilePath = "", [CallerLineNumber] int sourceLineNumber = 0)
    {
        LogFile log = ULogFile.Shared.instance;
        log.Log("WebGameProgressor.Setup\n\tWebGameProgressor[{0}] : ({1})\n\t{2}\n", memberName, sourceLineNumber, sourceFilePath);
        if (Platform.Length > 0) log.Log("WebGameProgressor has been already initialized. Now reset the content.");
        try
        {
            // The order matters: DeviceModelId joins the model and id set before it, and
            // DescribeFeatures reads Platform.
            DeviceModel = GetDeviceModel();
            Platform = Application.platform.ToString();
            DeviceId = EngineAPIWrapper.SystemInfo.deviceUniqueIdentifier;
            DeviceModelId = DeviceId + DeviceModel;
            string rank = DeviceRankInfo.GetDeviceRank(SystemInfo.deviceModel, SystemInfo.graphicsDeviceName);
            Rank = rank.Length == 0 ? DeviceRankInfo.Default_DeviceLevelValue : DeviceRankInfo.LevelNameToValue(rank, DeviceRankInfo.Default_DeviceLevelValue);
            DeviceFeatures = DescribeFeatures(rank);
        }
        catch (Exception e)
        {
            log.LogException(e);
        }
        // Tried separately, so that the collectors are read even if describing the device failed.
        // An exception that left the static constructor would make the class unusable.
        try
        {
            Version = EngineAPIWrapper.Application.version;
            (CPUCount, RAMSize) = (SystemInfo.processorCount, SystemInfo.systemMemorySize / 1024);
            Reload();
            log.Log("WebGameProgressor URL list:\n{0}", string.Join('\n', _URLs));
        }
        catch (Exception e)
        {
            log.LogException(e);
        }
    }

    public static string GetDeviceUniqueIdentifier() => EngineAPIWrapper.SystemInfo.deviceUniqueIdentifier;

    /// <summary>An id that the login gave the device for this run.</summary>
    public static void SetDeviceId(string deviceId)
    {
        bool isGiven = UDebug.Ensure(!string.IsNullOrEmpty(deviceId), memberName: nameof(SetDeviceId));
        if (isGiven) EngineAPIWrapper.RuntimePrefs.Set(EngineAPIWrapper.SystemInfo.RuntimeIdKey, deviceId);
        else deviceId = GetDeviceUniqueIdentifier();
        // Still empty if Setup could not read the model; DeviceModelId needs it.
        if (DeviceModel.Length == 0) DeviceModel = GetDeviceModel();
        (DeviceId, DeviceModelId) = (deviceId, deviceId + DeviceModel);
        ULogFile.Shared.instance.Log("WebGameProgressor.SetDeviceId( '{0}' )", deviceId);
    }

    /// <summary>In the collector's own format "," and ";" separate fields.</summary>
    static string GetDeviceModel()
    {
        string? model = SystemInfo.deviceModel;
        StringUtils.ToLower(ref model);
        return StringUtils.Replace(ref model, ",;", ' ')!;
    }

    static string DescribeFeatures(string rank)
    {
        // Widened before multiplying: 4096 MB is 4294967296 bytes, too many for an int.
        string memory = StringUtils.FormatMemorySize((long)SystemInfo.systemMemorySize * 1024 * 1024);
        (TextureFormat Format, int Code)[] blocks =
        [
            (TextureFormat.ASTC_12x12, 16), (TextureFormat.ASTC_10x10, 8), (TextureFormat.ASTC_6x6, 4), (TextureFormat.ASTC_5x5, 2), (TextureFormat.ASTC_4x4, 1),
        ];
        (TextureFormat Format, int Code)[] crunched = [(TextureFormat.DXT5Crunched, 2), (TextureFormat.DXT1Crunched, 1)];
        return $"<model={SystemInfo.deviceModel},platform={Platform},cpu={SystemInfo.processorCount},gpu={SystemInfo.graphicsDeviceName},ram={memory},rank={rank}>" +
            $"<astc={FirstSupported(blocks):x},crunched={FirstSupported(crunched):x}>";
    }

    /// <summary>
    /// The first supported entry wins, so the order of a table is its preference. If none is
    /// supported, Find returns a default tuple and the code is 0. ASTC_12x12 gives 16, printed in
    /// hex as 10.
    /// </summary>
    static int FirstSupported((TextureFormat Format, int Code)[] formats) =>
        Array.Find(formats, format => SystemInfo.SupportsTextureFormat(format.Format)).Code;
}
