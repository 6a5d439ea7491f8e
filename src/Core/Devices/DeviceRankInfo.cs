/*
 * Ranks a phone by joining what two tables say about it. GetDeviceRankWithMark cleans the names,
 * filling in the engine's for a missing model or graphics processor, and hands them to
 * _GetDeviceRank, which reads the processors first and the devices second. Levels are compared as
 * their index in s_levels, where a higher number means a slower device. An empty rank means that
 * neither table gave an answer.
 */
using System;
using Engine;

namespace Morvek.Base;

/// <summary>
/// Tells how fast a phone is, from "A+" to "D", by two tables that ship with the game: one of graphics processors, one of models.
/// Other devices are a "B".
/// </summary>
public static partial class DeviceRankInfo
{
    /// <summary>
    /// The default value 2 is the index of "B" in s_levels, so it must change together with
    /// Default_DeviceLevelName and the order of that list.
    /// </summary>
    public const int Default_DeviceRank = 60, Default_DeviceLevelValue = 2;
    public const int Default_DeviceLevelScoreAPlus = 150, Default_DeviceLevelScoreA = 140, Default_DeviceLevelScoreB = 130, Default_DeviceLevelScoreC = 110;
    public const string Default_DeviceLevelName = "B";
    public const string FileName_SoCRankList = "SoCRankList.csv";
    public const string FileName_DeviceRankList = "DeviceRankList.csv";

    /// <summary>Their names stand before that of the processor.</summary>
    public static readonly string[] CPUVenders = ["Huawei", "Hisilicon", "Qualcomm", "QCOM"];

    /// <summary>
    /// Fastest first. The order carries meaning: Math.Max of two indices picks the slower level,
    /// and the middle of several levels is worked out from them.
    /// </summary>
    static readonly string[] s_levels = ["A+", "A", "B", "C", "D"];

    public static int LevelNameToValue(string name, int defaultLevel)
    {
        // Exact comparison, so "a+" is not found and gives the default level.
        int value = Array.IndexOf(s_levels, name);
        return UDebug.Ensure(value >= 0, $"LevelNameToValue( '{name}' )") ? value : defaultLevel;
    }

    /// <summary>
    /// Values outside the list go to its nearest end: -1 gives "A+" and 9 gives "D".
    /// </summary>
    public static string LevelValueToName(int value, string defalueLevel = Default_DeviceLevelName) => s_levels[Math.Clamp(value, 0, s_levels.Length - 1)];

    /// <summary>"" when no table knows the device. Names that are left out are the engine's.</summary>
    public static string GetDeviceRank(string? deviceModelName = null, string? graphicsDeviceName = null, string? cpuName = null) =>
        GetDeviceRankWithMark(deviceModelName, graphicsDeviceName, cpuName).rank;

    public static (string rank, string mark) GetDeviceRankWithMark(string? deviceModelName = null, string? graphicsDeviceName = null, string? cpuName = null)
    {
        // No table is read on other devices, so names passed by the caller have no effect there.
        if (!Application.isMobilePlatform) return (Default_DeviceLevelName, "");
        string model = CleanModel(deviceModelName);
        string gpu = (string.IsNullOrEmpty(graphicsDeviceName) ? SystemInfo.graphicsDeviceName : graphicsDeviceName).ToLowerInvariant();
        string rank = "", mark = "";
        try
        {
            _GetDeviceRank(model, gpu, TrimVendor(cpuName), ref rank, ref mark);
        }
        catch (Exception e)
        {
            // What the first table said still counts.
            ULogFile.Shared.instance.LogException(e);
        }
        ULogFile.Shared.instance.Log("Eval device performance rank: model = '{0}', gpu = '{1}', result = '{2}', gpu_mark = '{3}'", model, gpu, rank.Length == 0 ? "?" : rank, mark);
        return (rank, mark);
    }

    /// <summary>
    /// The results are ref parameters so that they reach the caller even if the second table throws
    /// after the first was used. With "A" (1) from the processor and "C" (3) from the device,
    /// Math.Max gives 3 and the rank is "C". The mark comes from the first table alone.
    /// </summary>
    static void _GetDeviceRank(string model, string gpu, string cpu, ref string rank, ref string mark)
    {
        // Without the processor table the device table is not asked either, and the rank stays
        // empty.
        if (ReadTable(FileName_SoCRankList) is not { } processors) return;
        bool isApple = SystemInfo.graphicsDeviceVendor.Equals("Apple", StringComparison.OrdinalIgnoreCase);
        (rank, mark) = RankOfGraphics(processors, gpu, isApple);
        // On Apple devices the processor alone decides.
        if (isApple || ReadTable(FileName_DeviceRankList) is not { } devices || FindDevice(devices, model, cpu) is not { } device) return;
        // The weaker of the two counts.
        rank = rank.Length == 0 ? device.Level : LevelValueToName(Math.Max(LevelNameToValue(rank, Default_DeviceLevelValue), device.LevelValue));
    }

    static string CleanModel(string? model)
    {
        // On Android the engine's deviceName stands in for a missing model, elsewhere its
        // deviceModel.
        if (string.IsNullOrEmpty(model)) model = Application.platform == RuntimePlatform.Android ? SystemInfo.deviceName : SystemInfo.deviceModel;
        // "iPhone14,2" becomes "iphone14". A name that begins with one of these signs stays whole,
        // as cutting would leave nothing.
        if (model.AsSpan().IndexOfAny('(', ',') is > 0 and int end) model = model[..end].TrimEnd();
        return model.ToLowerInvariant();
    }

    static string TrimVendor(string? cpu)
    {
        // A missing CPU becomes "", which makes FindDevice search by model instead.
        cpu = (cpu ?? "").ToLowerInvariant();
        // One maker's name at most is taken off: "Qualcomm SM8550" becomes "sm8550".
        string? vendor = Array.Find(CPUVenders, name => cpu.StartsWith(name, StringComparison.OrdinalIgnoreCase));
        return vendor == null ? cpu : cpu[vendor.Length..].TrimStart();
    }
}
