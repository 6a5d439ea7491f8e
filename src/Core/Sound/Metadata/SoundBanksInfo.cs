/*
 * Keeps the records of the sound metadata and answers lookups by name, id or GUID. The first use
 * of sharedInstance calls Reload, which has SoundBanksReader build a new instance from the JSON
 * text and keeps the old one if that fails. Records that share a key, such as one event in several
 * languages, hang on a chain: the tables hold its first record, and FindVariant walks it by the
 * order of GetLanguageSearchOrderList. The lookups rely on the reader having run BuildLuts and
 * don't change the tables. GetDependencies leaves the walk to SoundDependencies and turns its
 * result into file paths.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Text.Json;
using Engine;
using Morvek.Base;

namespace Morvek.Modules.AudioSystem;

/// <summary>
/// Which files an event of the audio middleware needs, in which languages it exists, and how long it lasts: read from the metadata beside the
/// middleware's banks. Nothing here plays sound.
/// </summary>
public sealed class SoundBanksInfo
{
    public const uint AK_INVALID_UNIQUE_ID = 0;
    public const string DEFAULT_LANGUAGE = "Japanese(JPN)";
    public const Language DEFAULT_LANGUAGE_ID = Language.JPN;
    const string FileName = "SoundbanksInfo.json";

    /// <summary>
    /// Indexed by the value of Language, so the order must follow that enum: "English(US)" at index
    /// 3 is Language.US. FilePath uses the same texts as folder names.
    /// </summary>
    static readonly string[] s_languageNames = ["NotSet", "SFX", "Chinese(CHS)", "English(US)", "Japanese(JPN)"];

    /// <summary>
    /// Reload never leaves this null: a failed first read puts an empty instance here, whose
    /// lookups find nothing.
    /// </summary>
    static SoundBanksInfo? s_sharedInstance;

    /// <summary>Whether a reload reads the file again while there is an instance.</summary>
    public static bool ForceReloadForEditor = true;

    /// <summary>The player's language, from the game.</summary>
    public static readonly Func<(Language, string)>? GetCurrentLanguageAPI =
        EngineUtils.Assembly_Host?.GetType("Morvek.Modules.AudioSystem.AudioSystemAPI")
            ?.GetField(nameof(GetCurrentLanguageAPI))?.GetValue(null) as Func<(Language, string)>;

    /// <summary>
    /// BuildLuts fills these private tables after all banks are read.
    /// </summary>
    readonly Dictionary<string, Event> _eventNameLut = [], _eventGUIDLut = [];
    readonly Dictionary<uint, Event> _eventIdLut = [];
    readonly Dictionary<string, SoundBank> _bankNameLut = [];
    readonly Dictionary<uint, State> _stateIdLut = [];
    readonly Dictionary<string, State> _stateNameLut = [];

    public List<StreamedFile> StreamedFiles { get; } = [];
    public List<SoundBank> SoundBanks { get; } = [];

    /// <summary>
    /// The reader fills these tables while it parses, because events look up their streamed files
    /// before BuildLuts runs. SoundDependencies resolves ids and GUIDs through them.
    /// </summary>
    internal Dictionary<uint, StreamedFile> StreamedFileById { get; } = [];
    internal Dictionary<uint, MemoryFile> MemoryFileById { get; } = [];
    internal Dictionary<string, Switch> SwitchByGuid { get; } = [];
    internal Dictionary<string, StateGroup> StateGroupByGuid { get; } = [];
    internal Dictionary<string, State> StateByGuid { get; } = [];

    /// <summary>Read at the first use.</summary>
    public static SoundBanksInfo sharedInstance
    {
        get
        {
            if (s_sharedInstance == null) Reload("");
            return s_sharedInstance!;
        }
    }

    /// <summary>
    /// Tells that an instance exists, not that its file could be read: it is also true for the
    /// empty one.
    /// </summary>
    public static bool valid => s_sharedInstance != null;

    /// <summary>False, and the old data, when the file can't be read.</summary>
    /// <param name="path">A file of the device, or the game's own when empty.</param>
    public static bool Reload(string? path)
    {
        // With the flag off and an instance present, the path is ignored and the call counts as a
        // success.
        if (!ForceReloadForEditor && s_sharedInstance != null) return true;
        SoundBanksInfo? read = CreateFromFile(string.IsNullOrEmpty(path) ? GetRootFilePath() : path);
        // The new instance is complete before it is assigned, so users of sharedInstance don't
        // meet half-filled tables.
        s_sharedInstance = read ?? s_sharedInstance ?? new SoundBanksInfo();
        return read != null;
    }

    /// <summary>
    /// Null for a file that is missing, empty or unusable, with an error in the log. Load runs
    /// outside the try, so an IOException from reading reaches the caller.
    /// </summary>
    public static SoundBanksInfo? CreateFromFile(string? filePath)
    {
        string text = Load(filePath ?? "");
        if (text.Length == 0)
        {
            ULogFile.Shared.instance.LogError("Load SoundBanksInfo failed: '{0}', exists = {1}", filePath ?? "", false);
            return null;
        }
        ULogFile.Shared.instance.Log("Load SoundBanksInfo: '{0}'", filePath);
        try
        {
            return SoundBanksReader.Read(text);
        }
        catch (Exception failure) when (failure is JsonException or InvalidDataException)
        {
            ULogFile.Shared.instance.LogError("The sound banks in '{0}' can't be used: {1}", filePath, failure.Message);
            return null;
        }
    }

    /// <summary>Below the data folder; on Linux the game has the banks of Windows.</summary>
    public static string GetRootPath(RuntimePlatform platform, string? dataPath, string? devEnvPath)
    {
        string folder = platform switch
        {
            RuntimePlatform.OSXPlayer => "Mac",
            RuntimePlatform.WindowsPlayer or RuntimePlatform.LinuxPlayer => "Windows",
            RuntimePlatform.IPhonePlayer => "iOS",
            RuntimePlatform.Android => "Android",
            _ => "",
        };
        // A platform that isn't listed gives an empty path. For WindowsPlayer, "Data" gives
        // "Data/Audio/GeneratedSoundBanks/Windows"; an empty dataPath gives a relative path, which
        // Load passes to StreamingAssetsLoader.
        return folder.Length == 0 ? "" : $"{(string.IsNullOrEmpty(dataPath) ? "" : dataPath + "/")}Audio/GeneratedSoundBanks/{folder}";
    }

    public static string GetRootPath() => GetRootPath(Application.platform, "", "");
    public static string GetRootFilePath() => $"{GetRootPath()}/{FileName}";

    public static bool TryParse_Language(string? text, out Language language)
    {
        int found = Array.IndexOf(s_languageNames, text);
        // An unknown or null text is found at -1, which Max turns into NotSet, so the out value is
        // a defined language even when the result is false.
        language = (Language)Math.Max(0, found);
        return found >= 0;
    }

    /// <summary>
    /// The cast to uint makes a negative value huge, so one comparison guards both ends of the
    /// array.
    /// </summary>
    public static string ToLanguageFullName(Language language) => (uint)language < s_languageNames.Length ? s_languageNames[(int)language] : "";

    /// <summary>The languages in which to look for a sound, the best first.</summary>
    public static void GetLanguageSearchOrderList(Language language, List<Language> list)
    {
        // Appends without clearing the list. US gives US, JPN; JPN gives JPN alone; SFX or NotSet
        // gives SFX, CHS, JPN for a player who has chosen CHS.
        if (language is Language.NotSet or Language.SFX)
        {
            list.Add(Language.SFX);
            language = GetCurrentLanguageAPI?.Invoke().Item1 ?? DEFAULT_LANGUAGE_ID;
        }
        if (language != DEFAULT_LANGUAGE_ID) list.Add(language);
        list.Add(DEFAULT_LANGUAGE_ID);
    }

    /// <summary>
    /// Minus binds before the shift, and the shift before &amp;: US is 3, so 1 &lt;&lt; 1 = 2 is
    /// tested, which is LanguageMask.US. NotSet and SFX are taken out first because their shift
    /// count would be negative.
    /// </summary>
    public static bool CheckLanguageMask(Language language, LanguageMask mask, bool withSFX) =>
        language is Language.NotSet or Language.SFX ? withSFX : ((int)mask & 1 << (int)language - 2) != 0;

    public static string GetSoundBankFilePath(SoundBank bank) => FilePath(bank.Language, bank.ShortName, ".bnk");
    public static string GetStreamFilePath(StreamedFile file) => FilePath(file.LanguageId, $"{file.Id}", ".wem");

    public List<string> GetAllEventNames(List<string>? list) => Fill(list, _eventNameLut.Keys);
    public List<string> GetAllBankNames(List<string>? list) => Fill(list, _bankNameLut.Keys);

    public bool IsBankValid(string? bankName) => TryGetFirstBankByName(bankName, out _);
    /// <summary>
    /// The language must match exactly; no other is tried in its place.
    /// </summary>
    public bool IsBankValid(string? bankName, Language language) => Find(FirstBank(bankName), bank => bank.Language == language) != null;
    public bool TryGetFirstBankByName(string? bankName, out SoundBank? bank) => (bank = FirstBank(bankName)) != null;

    /// <summary>
    /// The search order serves as a set here: the first bank of the chain whose language is in it
    /// is taken, so the order of the file decides between two that fit.
    /// </summary>
    public bool TryGetBankByName(string? bankName, out SoundBank? bank, Language language)
    {
        using var order = GlobalBuffer<Language>.Get();
        GetLanguageSearchOrderList(language, order);
        bank = FirstBank(bankName);
        while (bank != null && !order.Contains(bank.Language)) bank = bank.next;
        return bank != null;
    }

    /// <summary>
    /// An event asked for in US that exists only in JPN is still found, with its JPN record.
    /// </summary>
    public bool TryGetEventByName(string? eventName, out Event? found, Language language) => (found = FindVariant(FirstEvent(eventName), language)) != null;

    /// <summary>
    /// The GUID leads to the first record of the event's name; the language is then chosen along
    /// that chain.
    /// </summary>
    public bool TryGetEventByGUID(string? guid, out Event? found, Language language) =>
        (found = FindVariant(guid == null ? null : _eventGUIDLut.GetValueOrDefault(guid), language)) != null;

    public bool TryGetEventLengthByNameAndLanguageName(string? eventName, out double length, Language language)
    {
        bool exists = TryGetEventByName(eventName, out Event? found, language);
        // -1 tells a missing event from one of length 0.
        length = found?.DurationMax ?? -1;
        return exists;
    }

    public bool GetEventDurationRange(string? eventName, out Vector2 range, Language language)
    {
        // Variants that aren't OneShot are passed over, so the range may come from a less
        // preferred language. Without a match the range is zero.
        Event? found = FindVariant(FirstEvent(eventName), language, static one => one.DurationType == DurationType.OneShot);
        range = found == null ? default : new Vector2((float)found.DurationMin, (float)found.DurationMax);
        return found != null;
    }

    /// <summary>
    /// Looks at the first record of the name alone, whatever its language, as do the three lookups
    /// below.
    /// </summary>
    public bool IsInfiniteEvent(string? eventName) => FirstEvent(eventName) is { DurationType: DurationType.Infinite };
    public bool HasEvent(string? eventName) => FirstEvent(eventName) != null;
    public string GetBankNameFromEvent(string? eventName) => FirstEvent(eventName)?.bank?.ShortName ?? "";
    public string GetGuidFromEvent(string? eventName) => FirstEvent(eventName)?.GUID ?? "";
    public string GetBankNameFromState(string? stateName) =>
        stateName != null && _stateNameLut.TryGetValue(stateName, out State? state) ? state.bank?.ShortName ?? "" : "";

    public bool TryGetEventNameByGUID(string? guid, out string eventName)
    {
        Event? found = guid == null ? null : _eventGUIDLut.GetValueOrDefault(guid);
        eventName = found?.Name ?? "";
        return found != null;
    }

    /// <summary>Paths of all files that an event needs, also through the events that it posts, below <see cref="GetRootPath()"/>.</summary>
    public void GetDependencies(string? eventName, List<string>? outPathList, LanguageMask mask, bool withSFX, List<Language>? outPathLanguageList)
    {
        // Without a list for the paths nothing happens, and the list of languages isn't cleared
        // either.
        if (outPathList == null) return;
        outPathList.Clear();
        outPathLanguageList?.Clear();
        // The walk holds buffers until it is disposed, so Banks and Files must be used up within
        // this method.
        using var walk = new SoundDependencies(this, mask);
        walk.Collect(eventName ?? "");
        // A name stands for the banks of all languages, so the whole chain is followed and Add
        // picks what the mask allows.
        foreach (string name in walk.Banks)
        {
            SoundBank? bank = FirstBank(name);
            SoundDependencies.Ensure(bank != null, "SoundBank '{0}' not found.", name);
            for (; bank != null; bank = bank.next) Add(bank.Language, GetSoundBankFilePath(bank));
        }
        // The walk stores the first file of each chain, so following next reaches the file in its
        // other languages.
        foreach (StreamedFile first in walk.Files)
        {
            for (StreamedFile? file = first; file != null; file = file.next) Add(file.LanguageId, GetStreamFilePath(file));
        }

        // A path and its language are added together or not at all, which keeps the two lists
        // parallel. With the mask US and withSFX false, files of CHS, JPN and SFX are dropped.
        void Add(Language language, string path)
        {
            if (path.Length == 0 || !CheckLanguageMask(language, mask, withSFX)) return;
            outPathList.Add(path);
            outPathLanguageList?.Add(language);
        }
    }

    internal Event? FirstEvent(string? name) => name == null ? null : _eventNameLut.GetValueOrDefault(name);
    /// <summary>
    /// Gives the first record of the event's name, because BuildLuts enters ids for first records
    /// alone.
    /// </summary>
    internal Event? FindEvent(uint id) => _eventIdLut.GetValueOrDefault(id);
    internal State? FindState(uint id) => _stateIdLut.GetValueOrDefault(id);

    /// <summary>
    /// Must run once, after all records are read: linking a record a second time would close its
    /// chain into a ring, and walks along next would not end.
    /// </summary>
    internal void BuildLuts()
    {
        // Of states with the same name or id the last one stays in the table, unlike banks, where
        // the first one does.
        foreach (State state in StateByGuid.Values) _stateNameLut[state.Name] = _stateIdLut[state.Id] = state;
        foreach (SoundBank bank in SoundBanks)
        {
            SoundBanksReader.Link(_bankNameLut, bank.ShortName, bank);
            foreach (Event one in bank.IncludedEvents ?? [])
            {
                // Has to be asked before Link, which adds the name. Later variants of the name get
                // no GUID or id entry and are reached through next.
                bool isFirst = !_eventNameLut.ContainsKey(one.Name);
                SoundBanksReader.Link(_eventNameLut, one.Name, one);
                if (isFirst) _eventGUIDLut[one.GUID] = _eventIdLut[one.Id] = one;
            }
        }
    }

    SoundBank? FirstBank(string? name) => name == null ? null : _bankNameLut.GetValueOrDefault(name);

    /// <summary>
    /// Language goes before the order of the file: for a chain of JPN, US and the wish US, the
    /// outer loop tries US first and returns the second record.
    /// </summary>
    static Event? FindVariant(Event? first, Language language, Predicate<Event>? match = null)
    {
        if (first == null) return null;
        using var order = GlobalBuffer<Language>.Get();
        GetLanguageSearchOrderList(language, order);
        foreach (Language wanted in order)
        {
            for (Event? one = first; one != null; one = one.next)
            {
                // Without a match function the call gives null, and null != false is true, so the
                // language alone decides.
                if (one.language == wanted && match?.Invoke(one) != false) return one;
            }
        }
        return null;
    }

    static T? Find<T>(T? first, Predicate<T> match) where T : Chained<T>
    {
        while (first != null && !match(first)) first = first.next;
        return first;
    }

    /// <summary>
    /// Clears and returns the caller's own list; a new one is made only for null.
    /// </summary>
    static List<string> Fill(List<string>? list, IEnumerable<string> names)
    {
        list ??= [];
        list.Clear();
        list.AddRange(names);
        return list;
    }

    /// <summary>
    /// Files without a language lie directly in the root folder, others in a folder such as
    /// "English(US)/". NotSet gives an empty path, which GetDependencies leaves out.
    /// </summary>
    static string FilePath(Language language, string name, string extension) => language switch
    {
        Language.SFX => name + extension,
        Language.CHS or Language.US or Language.JPN => $"{ToLanguageFullName(language)}/{name}{extension}",
        _ => "",
    };

    /// <summary>The game's own files may lie in the copy on the device or in the installed package.</summary>
    static string Load(string path) => Path.IsPathRooted(path) ? File.Exists(path) ? File.ReadAllText(path) : "" : StreamingAssetsLoader.LoadText(path);

    // What the metadata lists. Records that share a key form a chain, in the order of the file.

    /// <summary>SFX stands for sounds without a language.</summary>
    public enum Language { NotSet = 0, SFX = 1, CHS = 2, US = 3, JPN = 4 }

    /// <summary>
    /// Each flag is 1 &lt;&lt; (Language - 2), as CheckLanguageMask computes it. A new language
    /// also needs its name in s_languageNames and its case in FilePath.
    /// </summary>
    [Flags]
    public enum LanguageMask { CHS = 1, US = 2, JPN = 4 }

    public enum DurationType { OneShot = 0, Infinite = 1 }

    public enum ObjectType
    {
        Unknown = 0, StreamedFile = 1, Event = 2, SoundBank = 3, GameParameter = 4, Switch = 5, SwitchGroup = 6, MemoryFile = 7, StateGroup = 8, State = 9,
        _Count = 10,
    }

    public abstract class Chained<T> where T : Chained<T>
    {
        /// <summary>
        /// Set by SoundBanksReader.Link. A record has one link, so it can stand in one chain only.
        /// </summary>
        internal T? __next;

        public T? next => __next;
    }

    public sealed class StreamedFile : Chained<StreamedFile>
    {
        public uint Id;
        public string Language = "";
        public Language LanguageId;
    }

    public sealed class SoundBank : Chained<SoundBank>
    {
        public Language Language;
        public string ShortName = "";
        /// <summary>
        /// Lacks the events that an earlier bank of the same language has listed; null when the
        /// metadata gives no list.
        /// </summary>
        public List<Event>? IncludedEvents;
        public List<StateGroup>? StateGroups;
        public List<string>? States;
    }

    public sealed class Event : Chained<Event>
    {
        /// <summary>
        /// The reader sets this when it creates the record; language throws without it.
        /// </summary>
        internal SoundBank? __bank;
        public uint Id;
        public string Name = "", GUID = "";
        public DurationType DurationType;
        public double MaxAttenuation, DurationMin, DurationMax;
        public List<MemoryFile>? IncludedMemoryFiles;
        /// <summary>The GUID of a switch or a state.</summary>
        public string DefaultSwitchValue = "";
        public List<SwitchContainer>? SwitchContainers;
        public List<StreamedFile>? ReferencedStreamedFiles;
        /// <summary>
        /// Kept as ids until SoundDependencies resolves them, so they may refer to banks that are
        /// read later.
        /// </summary>
        public List<uint>? ActionPostEvent, ActionSetState;

        public SoundBank? bank => __bank;
        public Language language => __bank!.Language;
    }

    public sealed class MemoryFile : Chained<MemoryFile>
    {
        internal SoundBank? __bank;
        public uint Id;
        public Language Language;

        public SoundBank? bank => __bank;
        public Language language => __bank!.Language;
    }

    public sealed class SwitchContainer
    {
        internal SoundBank? __bank;
        public string SwitchValue = "";
        /// <summary>
        /// Ids of streamed or of memory files; SoundDependencies.AddMedia tries both tables.
        /// </summary>
        public List<uint>? Medias;

        public SoundBank? bank => __bank;
        public Language language => __bank!.Language;
    }

    public sealed class StateGroup : Chained<StateGroup>
    {
        internal SoundBank? __bank;
        public uint Id;
        public string Name = "", GUID = "";
        public List<State>? States;

        public SoundBank? bank => __bank;
        public Language language => __bank!.Language;
    }

    public sealed class State : Chained<State>
    {
        /// <summary>
        /// A state has its bank and language only through its group.
        /// </summary>
        internal StateGroup? __group;
        public uint Id;
        public string Name = "", GUID = "";

        public StateGroup? group => __group;
        public SoundBank? bank => __group!.bank;
        public Language language => __group!.language;
    }

    public sealed class SwitchGroup
    {
        internal SoundBank? __bank;
        public uint Id;
        public string Name = "", GUID = "";
        public List<Switch>? Switches;

        public SoundBank? bank => __bank;
        public Language language => __bank!.Language;
    }

    public sealed class Switch : Chained<Switch>
    {
        /// <summary>
        /// Switch groups stand in no table, so this is the way from a switch to its bank.
        /// </summary>
        internal SwitchGroup? __group;
        public uint Id;
        public string Name = "", GUID = "", ObjectPath = "";

        public SwitchGroup? group => __group;
    }
}
