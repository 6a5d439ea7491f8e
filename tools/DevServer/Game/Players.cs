using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text.Json;
using System.Threading;

namespace DevServer;

sealed class Player
{
    public long Id { get; init; }

    /// <summary>Kind and name of the account, "14:u-3f2a".</summary>
    public required string Account { get; set; }

    /// <summary>A secret with which the game reconnects without a new login. Each login makes another one.</summary>
    public string Sign { get; set; } = "";

    public Dictionary<sbyte, sbyte> Guide { get; init; } = [];
    public int Acorns { get; set; }
}

sealed record Wish(byte Lantern, string Text, string From, int Time);

/// <summary>What the server remembers. It lies in one file, which is replaced whole.</summary>
sealed class Players
{
    static readonly JsonSerializerOptions s_format = new() { RespectNullableAnnotations = true };

    readonly Lock _lock = new();
    readonly string _file;
    readonly Content _content;
    bool _isFailureTold;

    internal Players(string folder)
    {
        _file = Path.Combine(folder, "players.json");
        _content = (File.Exists(_file) ? Read() : null) ?? new Content { Players = [] };
    }

    internal IReadOnlyList<Wish> Wishes
    {
        get
        {
            lock (_lock) return [.. _content.Wishes];
        }
    }

    internal Player? Find(Predicate<Player> match)
    {
        lock (_lock) return _content.Players.Find(match);
    }

    internal (Player Player, bool IsNew) FindOrAdd(string account)
    {
        lock (_lock)
        {
            if (_content.Players.Find(player => player.Account == account) is { } known) return (known, false);
            var added = new Player { Id = _content.Players.Select(player => player.Id).DefaultIfEmpty(10000).Max() + 1, Account = account };
            _content.Players.Add(added);
            return (added, true);
        }
    }

    /// <summary>
    /// Hangs a wish on its lantern, in place of the one that hung there. Only the game knows which lanterns there are: one that does not exist takes no
    /// room from the others, and there are no more numbers than a byte has.
    /// </summary>
    internal void Add(Wish wish) => Change(() =>
    {
        _content.Wishes.RemoveAll(other => other.Lantern == wish.Lantern);
        _content.Wishes.Add(wish);
    });

    /// <summary>Players go on also while the disk is full: the next change that finds room writes all of them.</summary>
    internal void Change(Action change)
    {
        lock (_lock)
        {
            change();
            try
            {
                PrivateFile.Write(_file, JsonSerializer.SerializeToUtf8Bytes(_content));
                _isFailureTold = false;
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
            {
                if (!_isFailureTold) Console.Error.WriteLine($"The development server cannot save what players do: {failure.Message}");
                _isFailureTold = true;
            }
        }
    }

    /// <summary>Reads the file. A damaged one is renamed, and the server begins without players.</summary>
    Content? Read()
    {
        string fault = "it is empty";
        try
        {
            if (JsonSerializer.Deserialize<Content>(PrivateFile.Read(_file), s_format) is { } content) return content;
        }
        catch (JsonException failure)
        {
            fault = failure.Message;
        }
        string aside = $"{_file}.damaged-{DateTime.Now:yyyyMMdd-HHmmss}";
        File.Move(_file, aside, true);
        Console.Error.WriteLine($"The file of the players is damaged and begins anew. The old one is now '{aside}': {fault}");
        return null;
    }

    sealed class Content
    {
        public required List<Player> Players { get; init; }
        public List<Wish> Wishes { get; init; } = [];
    }
}
