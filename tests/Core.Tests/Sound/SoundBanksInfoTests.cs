/*
 * Checks the lookups, dependency lists and reloading of sound bank metadata in JSON, together with
 * the number and waveform readers beside it. Most of it goes through Read, which writes a text to
 * the temporary file and parses it into an object of its own. Reload works on the static
 * sharedInstance instead, so what it takes over outlives the test object.
 */
using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Modules.AudioSystem;
using static Morvek.Modules.AudioSystem.SoundBanksInfo;

namespace Morvek.Tests.Sound;

public sealed class SoundBanksInfoTests : IDisposable
{
    readonly string _file = Path.GetTempFileName();

    public void Dispose() => File.Delete(_file);

    SoundBanksInfo Read(string text)
    {
        TestHost.Get();
        File.WriteAllText(_file, text);
        return CreateFromFile(_file)!;
    }

    /// <summary>
    /// Play_Hit posts event 2 and Play_Loop posts event 1, so the two form a ring. Play_Hit also
    /// sets state 90, which belongs to the Voice bank. Play_Line stands in two languages with the
    /// lengths 2 and 3, so its length tells which one was found.
    /// </summary>
    const string Sample = """
        {"SoundBanksInfo": {
          "StreamedFiles": [{"Id": "7", "Language": "Chinese(CHS)"}, {"Id": "7", "Language": "Japanese(JPN)"}],
          "SoundBanks": [
            {"Language": "SFX", "ShortName": "Combat", "IncludedEvents": [
              {"Id": "1", "GUID": "g1", "Name": "Play_Hit", "DurationType": "oneshot", "DurationMin": "0.5", "DurationMax": "1.25",
               "ActionSetState": [{"Id": "90"}], "ActionPostEvent": [{"Id": "2"}]},
              {"Id": "2", "GUID": "g2", "Name": "Play_Loop", "DurationType": "Infinite", "ActionPostEvent": [{"Id": "1"}]}]},
            {"Language": "Chinese(CHS)", "ShortName": "Voice",
              "StateGroups": [{"Id": "80", "GUID": "sg", "Name": "Mood", "States": [{"Id": "90", "Name": "Calm", "GUID": "s"}]}],
              "IncludedEvents": [{"Id": "3", "GUID": "g3", "Name": "Play_Line", "DurationMax": "2",
                "ReferencedStreamedFiles": [{"Id": "7", "Language": "Chinese(CHS)"}]}]},
            {"Language": "Japanese(JPN)", "ShortName": "Voice", "IncludedEvents": [{"Id": "3", "GUID": "g4", "Name": "Play_Line", "DurationMax": "3"}]}]}}
        """;

    [Fact]
    public void An_event_is_found_in_the_language_that_comes_first()
    {
        SoundBanksInfo info = Read(Sample);
        Assert.False(info.TryGetEventByName("Play_Hit", out _, Language.US));
        Assert.True(info.TryGetEventByName("Play_Hit", out _, Language.NotSet));
        // Nothing is in US here, and Japanese is taken before Chinese although it stands later in
        // the text. This falling back does not reach SFX, hence the miss for Play_Hit above.
        Assert.True(info.TryGetEventLengthByNameAndLanguageName("Play_Line", out double length, Language.US) && length == 3);
        Assert.True(info.TryGetEventLengthByNameAndLanguageName("Play_Line", out length, Language.CHS) && length == 2);
        // IsBankValid wants the very language that is asked for, while TryGetBankByName falls back
        // to another.
        Assert.False(info.IsBankValid("Voice", Language.US));
        Assert.True(info.TryGetBankByName("Voice", out SoundBank? bank, Language.US) && bank!.Language == Language.JPN);
        Assert.True(info.GetEventDurationRange("Play_Hit", out Vector2 range, Language.NotSet) && range == new Vector2(0.5f, 1.25f));
        Assert.True(info.IsInfiniteEvent("Play_Loop") && !info.GetEventDurationRange("Play_Loop", out _, Language.NotSet));
        Assert.Equal(("Voice", "Combat", "g1"), (info.GetBankNameFromState("Calm"), info.GetBankNameFromEvent("Play_Hit"), info.GetGuidFromEvent("Play_Hit")));
    }

    [Theory]
    [InlineData("Play_Hit", LanguageMask.CHS, false, "Chinese(CHS)/Voice.bnk")]
    [InlineData("Play_Hit", LanguageMask.CHS, true, "Chinese(CHS)/Voice.bnk Combat.bnk")]
    [InlineData("Play_Line", LanguageMask.CHS | LanguageMask.JPN, false,
        "Chinese(CHS)/Voice.bnk Japanese(JPN)/Voice.bnk Chinese(CHS)/7.wem Japanese(JPN)/7.wem")]
    public void Files_are_found_through_all_that_an_event_uses_also_when_events_post_each_other(string name, LanguageMask mask, bool withSfx, string expected)
    {
        var paths = new List<string>();
        // Combat.bnk is listed only with SFX, but the way leads through its events either way:
        // Play_Hit sets state 90, which brings in Voice.bnk. File 7 is named by the Chinese
        // Play_Line alone, yet each language in the mask gets its 7.wem. The joined text makes the
        // order count too.
        Read(Sample).GetDependencies(name, paths, mask, withSfx, null);
        Assert.Equal(expected, string.Join(' ', paths));
    }

    [Fact]
    public void A_file_that_cannot_be_used_is_told_and_the_old_data_stay()
    {
        // The result is not used; the call leaves the sample in the file for Reload.
        Read(Sample);
        Assert.True(Reload(_file));
        using var log = new LogNotes();
        // In turn: no banks, an event with nothing but a name, and JSON that breaks off. Each is
        // refused with one note.
        foreach (string text in (string[])["""{"SoundBanksInfo": {"SoundBanks": []}}""",
            """{"SoundBanksInfo": {"SoundBanks": [{"IncludedEvents": [{"Name": "x"}]}]}}""", "{"])
        {
            File.WriteAllText(_file, text);
            Assert.False(Reload(_file));
        }
        Assert.Equal(3, log.Count("can't be used"));
        Assert.True(sharedInstance.HasEvent("Play_Hit"));
    }

    [Theory]
    [InlineData("12a3", 123, 123)]
    [InlineData("-1.5", 15, -1.5)]
    [InlineData("1e3", 13, 13)]
    public void Numbers_are_read_by_their_digits(string text, uint id, double number)
    {
        // Other characters are skipped, not taken as an end: '12a3' gives 123, and '1e3' gives 13,
        // not 1000. An id drops the sign and the point too, so '-1.5' is 15 as an id and -1.5 as a
        // number.
        Assert.True(SoundBanksReader.TryParseId(text, out uint read));
        Assert.Equal((id, number), (read, SoundBanksReader.Number(text)));
    }

    [Theory]
    [InlineData("[0.5,100,200,-1,10,300]", "0.5: 100 200 | 10 44")]
    [InlineData("[0,100,200]", "0: 100 200 | ")]
    [InlineData("[1,-1,7]", "1:  | 7")]
    [InlineData("[1,5]", null)]
    public void A_waveform_is_its_times_a_mark_and_its_amplitudes(string text, string? expected)
    {
        // The first number is the scale, then come times up to -1, then amplitudes. These are cut
        // to a byte: 300 - 256 = 44. The mark may be missing, and the times before it too, but a
        // scale with a single number gives null.
        SoundWaveformBank.Waveform? read = SoundWaveformBank.ReadWaveform("x", JsonNode.Parse(text)!);
        Assert.Equal(expected, read == null ? null : $"{read.scale}: {string.Join(' ', read.timings!)} | {string.Join(' ', read.amplitudes ?? [])}");
    }
}
