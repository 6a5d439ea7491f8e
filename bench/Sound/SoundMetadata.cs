/*
 * Compares a reader built on JsonDocument with SoundBanksInfo, both starting from the same file on
 * disk. Setup writes that file once, with made-up banks, events and streamed files, and CleanUp
 * deletes it. Each call reads and parses it anew and returns what it built, so the work cannot be
 * optimised away.
 */
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text.Json;
using BenchmarkDotNet.Attributes;
using Morvek.Modules.AudioSystem;

namespace Bench;

/// <summary>The metadata of 5,000 events, from the file to tables by name, id and GUID.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class SoundMetadata
{
    const int Banks = 50, EventsPerBank = 100;

    /// <summary>
    /// GetTempFileName already creates the file, empty; Setup fills it.
    /// </summary>
    readonly string _file = Path.GetTempFileName();

    sealed record Event(string Bank, string Name, string Guid, uint Id, double DurationMin, double DurationMax, List<uint> Files);

    [GlobalSetup]
    public void Setup()
    {
        TestHost.Get();
        // These queries are lazy and run only while Serialize walks through them. Bank 2, for
        // example, holds events 200 to 299, whose ids are 201 to 300.
        var banks = Enumerable.Range(0, Banks).Select(static bank => new
        {
            Language = "SFX", ShortName = $"Bank{bank}",
            IncludedEvents = Enumerable.Range(bank * EventsPerBank, EventsPerBank).Select(static i => new
            {
                Id = $"{i + 1}", Name = $"Play_Event_{i}", GUID = $"{{{i:X32}}}",
                DurationType = "OneShot", DurationMin = "0.5", DurationMax = "1.25", MaxAttenuation = "100",
                ReferencedStreamedFiles = new[] { new { Id = $"{i + 1}", Language = "SFX" } },
            }),
        });
        // Ids run from 1 to 5,000, so the one file that each event refers to is in this list.
        var files = Enumerable.Range(1, Banks * EventsPerBank).Select(static i => new { Id = $"{i}", Language = "SFX" });
        File.WriteAllText(_file, JsonSerializer.Serialize(new { SoundBanksInfo = new { StreamedFiles = files, SoundBanks = banks } }));
    }

    [GlobalCleanup]
    public void CleanUp() => File.Delete(_file);

    [Benchmark(Baseline = true, Description = "JsonDocument and tables")]
    public object Platform()
    {
        using JsonDocument document = JsonDocument.Parse(File.ReadAllText(_file));
        JsonElement root = document.RootElement.GetProperty("SoundBanksInfo");
        // Has to be filled before the banks are read, since the events look up their files in it.
        var files = new Dictionary<uint, string>();
        foreach (JsonElement file in root.GetProperty("StreamedFiles").EnumerateArray()) files[IdOf(file)] = file.GetProperty("Language").GetString()!;
        Dictionary<string, Event> byName = [], byGuid = [];
        var byId = new Dictionary<uint, Event>();
        foreach (JsonElement bank in root.GetProperty("SoundBanks").EnumerateArray())
        {
            string name = bank.GetProperty("ShortName").GetString()!;
            foreach (JsonElement entry in bank.GetProperty("IncludedEvents").EnumerateArray())
            {
                // Ids without a streamed file are left out. The list is filled at once, so it does
                // not depend on the document, which is disposed on return.
                List<uint> needed = [.. entry.GetProperty("ReferencedStreamedFiles").EnumerateArray().Select(IdOf).Where(files.ContainsKey)];
                var read = new Event(name, entry.GetProperty("Name").GetString()!, entry.GetProperty("GUID").GetString()!, IdOf(entry),
                    double.Parse(entry.GetProperty("DurationMin").GetString()!), double.Parse(entry.GetProperty("DurationMax").GetString()!), needed);
                // All three tables share one record; with a repeated key the later event wins.
                byName[read.Name] = byGuid[read.Guid] = byId[read.Id] = read;
            }
        }
        return (byName, byGuid, byId, files);
    }

    [Benchmark(Description = "SoundBanksInfo")]
    public object? Ours() => SoundBanksInfo.CreateFromFile(_file);

    static uint IdOf(JsonElement entry) => uint.Parse(entry.GetProperty("Id").GetString()!);
}
