using System;
using System.IO;
using System.Runtime.Versioning;
using System.Threading.Tasks;

namespace Engine.Tests.Host;

[SupportedOSPlatform("linux")]
public sealed class PreferenceTests : IDisposable
{
    readonly string _folder = Directory.CreateTempSubdirectory("engine-prefs-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void Values_are_read_back_by_their_own_kind_only()
    {
        TestHost.Get();
        PlayerPrefs.SetInt("n", 5);
        PlayerPrefs.SetFloat("f", 1.5f);
        Assert.Equal((5, "d", 0f), (PlayerPrefs.GetInt("n"), PlayerPrefs.GetString("n", "d"), PlayerPrefs.GetFloat("n")));
        PlayerPrefs.DeleteKey("n");
        Assert.False(PlayerPrefs.HasKey("n"));
        Assert.Equal(1.5f, PlayerPrefs.GetFloat("f"));
        PlayerPrefs.DeleteAll();
    }

    [Fact]
    public void A_damaged_file_is_kept_aside_and_what_can_be_read_stays()
    {
        string path = _folder + "/values.json";
        File.WriteAllText(path, "{\"n\": {\"I\": 5}, \"tex");
        var store = new ValueStore(() => path);
        Assert.Equal((5, false), (store.Get("n").I, store.Has("tex")));
        store.Save();
        store = new ValueStore(() => path);
        Assert.Equal(5, store.Get("n").I);
        store.Set("m", new(S: "名"));
        store.Set("f", new(F: float.NaN));
        store.Set("i", new(I: -5));
        store.Save();
        var again = new ValueStore(() => path);
        Assert.Equal((new(S: "名"), new(F: float.NaN), new(I: -5)), (again.Get("m"), again.Get("f"), again.Get("i")));
        Assert.True(File.Exists(path + ".damaged"));
    }

    [Fact]
    public void Threads_may_write_and_save_at_once()
    {
        var store = new ValueStore(() => _folder + "/shared.json");
        Parallel.For(0, 2000, i =>
        {
            store.Set($"{i}", new(I: i));
            if (i % 100 == 0) store.Save();
        });
        store.Save();
        var again = new ValueStore(() => _folder + "/shared.json");
        for (int i = 0; i < 2000; i++) Assert.Equal(i, again.Get($"{i}").I);
    }

    [Fact]
    public void Two_games_may_save_to_the_same_file_at_once()
    {
        string path = _folder + "/values.json";
        Parallel.For(0, 100, i => AtomicFile.Write(path, new byte[1000 + i]));
        Assert.Equal([path], Directory.GetFiles(_folder));
    }

    [Fact]
    public void A_game_that_saves_keeps_what_another_one_has_changed_meanwhile()
    {
        ValueStore first = Open(), second = Open();
        first.Set("volume", new(I: 5));
        first.Set("token", new(S: "old"));
        first.Save();
        Assert.Equal(5, second.Get("volume").I);
        first.Set("volume", new(I: 0));
        first.Delete("token");
        first.Save();
        second.Set("volume", new(I: 5));   // as it was
        second.Set("language", new(S: "de"));
        second.Save();
        ValueStore next = Open();
        Assert.Equal((0, false, "de"), (next.Get("volume").I, next.Has("token"), next.Get("language").S));

        File.Delete(_folder + "/values.json");
        second.Set("language", new(S: "fr"));
        second.Save();
        Assert.Equal((5, "fr"), (Open().Get("volume").I, Open().Get("language").S));

        ValueStore Open() => new(() => _folder + "/values.json");
    }

    [Fact]
    public void Games_that_save_in_the_same_instant_lose_nothing_of_each_other()
    {
        Parallel.For(0, 4, game =>
        {
            ValueStore store = Open();
            for (int i = 0; i < 50; i++)
            {
                store.Set($"{game}/{i}", new(I: i));
                store.Save();
            }
        });
        ValueStore next = Open();
        for (int i = 0; i < 200; i++) Assert.Equal(i % 50, next.Get($"{i / 50}/{i % 50}").I);

        ValueStore Open() => new(() => _folder + "/instant.json");
    }

    [Fact]
    public void Credentials_lie_encrypted_in_a_file_of_their_owner()
    {
        string path = _folder + "/secure.bin";
        var store = Open();
        store.Set("token", new(S: "secret"));
        store.Save();
        Assert.Equal("secret", Open().Get("token").S);
        Assert.DoesNotContain("secret", File.ReadAllText(path));
        Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(path));

        byte[] content = File.ReadAllBytes(path);
        content[^1] ^= 1;
        File.WriteAllBytes(path, content);
        Assert.False(Open().Has("token"));

        File.WriteAllText(_folder + "/keys/key", "cut");
        store = Open();
        store.Set("token", new(S: "new"));
        store.Save();
        Assert.Equal("new", Open().Get("token").S);

        EncryptedStore Open() => new(() => path, () => _folder + "/keys/key");
    }
}
