/*
 * Builds a readable account of memory as plain text. DescribeMemory writes sections for the
 * profiler, native blocks, render textures and charged assets, and serves the "memory" console
 * command; ReportMemoryStat sends the same text to the log. Both only read figures, and the asset
 * section is left out while there is no valid records manager.
 */
using System;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

// What takes the memory, for people.
partial class AssetMemoryProfilerMethods
{
    public static void ReportMemoryStat() => ULogFile.Shared.instance.Log("ReportMemoryStat:\n{0}", DescribeMemory());

    [ConsoleMethod("memory", "Tells what the program, its native blocks and the loaded assets take")]
    public static string DescribeMemory()
    {
        var text = new StringBuilder("[Profiler]\n");
        Add("usedHeapSize", Profiler.usedHeapSize);
        Add("maxUsedMemory", Profiler.maxUsedMemory);
        Add("HostHeapSize", Profiler.scriptHeapSize);
        Add("HostUsedSize", Profiler.scriptUsedSize);
        Add("TempAllocatorSize", Profiler.tempAllocatorSize);
        Add("TotalAllocatedMemory", Profiler.totalAllocatedMemory);
        Add("TotalReservedMemory", Profiler.totalReservedMemory);
        Add("TotalUnusedReservedMemory", Profiler.totalUnusedReservedMemory);
        text.Append("\n[Morvek.Framework]\n");
        Add("MarshalGlobalSize", MarshalMemoryStat.GetHGlobalSize());
        Add("UnsafeMemorySize", UnsafeMemoryStat.GetSize());
        text.Append("\n[Render textures]\n");
        foreach (string texture in TraceableRenderTexture.Describe()) text.Append(texture).Append('\n');
        // Inside this method the name AddAssets means the local function, which hides the class's
        // method that collects candidates.
        if (AssetMemoryRecordsManager.valid) AddAssets(AssetMemoryRecordsManager.sharedInstance!);
        return text.ToString();

        void AddAssets(AssetMemoryRecordsManager assets)
        {
            text.Append("\n[Assets]\n");
            Add("Total", assets.totalSize);
            foreach (AssetType type in Enum.GetValues<AssetType>())
            {
                // Types with nothing charged are left out. ProfileObject charges dependencies as
                // AssetType.Unknown, so that line can be large.
                if (assets.GetTotalSize(type) > 0) Add(type.ToString(), assets.GetTotalSize(type));
            }
        }

        void Add(string name, long size) => text.Append(name).Append(" = ").Append(StringUtils.FormatMemorySize(size)).Append('\n');
    }
}
