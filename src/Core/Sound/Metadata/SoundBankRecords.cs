/*
 * Holds plain records of sound banks and their contents, linked in two directions. Lists lead
 * down, as from a bank to its events or from a group to its states; the internal __bank and
 * __group fields lead back up, and the language properties follow them to the bank. Whoever fills
 * the records has to set these links before a language is read. Lists are null until they are
 * assigned.
 */
using System;
using System.Collections.Generic;

namespace Morvek.Modules.AudioSystem;

// What the metadata of the audio middleware lists. Records that share a key form a chain, in the order of the file.
partial class SoundBanksInfo
{
    /// <summary>SFX marks what has no language.</summary>
    public enum Language { NotSet = 0, SFX = 1, CHS = 2, US = 3, JPN = 4 }

    /// <summary>
    /// The bits are not the numbers of Language, so a cast between the two goes wrong: US is 3
    /// there and 2 here. For CHS, US and JPN the bit is 1 &lt;&lt; (language - 2); NotSet and SFX
    /// have none.
    /// </summary>
    [Flags]
    public enum LanguageMask { CHS = 1, US = 2, JPN = 4 }

    public enum DurationType { OneShot = 0, Infinite = 1 }

    public enum ObjectType
    {
        /// <summary>
        /// _Count equals the number of values before it, as they run from 0 to 9 without a gap; a
        /// new one has to take 10 and move it up.
        /// </summary>
        Unknown = 0, StreamedFile = 1, Event = 2, SoundBank = 3, GameParameter = 4, Switch = 5, SwitchGroup = 6, MemoryFile = 7, StateGroup = 8, State = 9, _Count = 10,
    }

    public abstract class Chained<T> where T : Chained<T>
    {
        /// <summary>
        /// Null ends the chain. There is one link, so a record can be in only one chain at a time.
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
        public List<Event>? IncludedEvents;
        public List<StateGroup>? StateGroups;
        public List<string>? States;
    }

    public sealed class Event : Chained<Event>
    {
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
        public List<uint>? ActionPostEvent, ActionSetState;

        public SoundBank? bank => __bank;
        /// <summary>
        /// Throws without a bank, where the property bank gives null: the ! checks nothing at run
        /// time.
        /// </summary>
        public Language language => __bank!.Language;
    }

    public sealed class MemoryFile : Chained<MemoryFile>
    {
        internal SoundBank? __bank;
        public uint Id;
        /// <summary>
        /// Stored apart from the property language, which reads the bank's value; the two can
        /// differ.
        /// </summary>
        public Language Language;

        public SoundBank? bank => __bank;
        public Language language => __bank!.Language;
    }

    public sealed class SwitchContainer
    {
        internal SoundBank? __bank;
        public string SwitchValue = "";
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
        internal StateGroup? __group;
        public uint Id;
        public string Name = "", GUID = "";

        public StateGroup? group => __group;
        /// <summary>
        /// Throws without a group; with a group that has no bank this gives null, while language
        /// throws.
        /// </summary>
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
        internal SwitchGroup? __group;
        public uint Id;
        public string Name = "", GUID = "", ObjectPath = "";

        public SwitchGroup? group => __group;
    }
}
