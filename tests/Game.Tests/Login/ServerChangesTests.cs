/*
 * Checks by random steps that a guest comes back to the right server, account and settings while
 * the server list changes. Play keeps a model of the servers beside the real ServerListDataHelper,
 * GuestAccounts and KnownServers. Each step changes the model, loads it as a new list, lets the
 * guest visit and compares what the game finds with what the model expects. The visit is then
 * saved, and the next step builds on it. Play returns null if all went well, else the steps so far
 * and what was wrong.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Assets.Plugins.Launcher;
using Engine;
using Launcher;
using Morvek.Base;
using PlumeGame;
using PlumeGame.Login;
using AssetLocation = Morvek.Base.StreamingAssetsLoader.AssetLocation;
using VersionStatus = Launcher.ServerListDataHelperAPI.VersionStatus;

namespace Game.Tests.Login;

/// <summary>Game servers come, go and change between the visits of a guest, who plays on several of them.</summary>
public sealed class ServerChangesTests : IDisposable
{
    /// <summary>
    /// The test draws 0 to 6 and casts the number to this type, so a further change needs the 7 in
    /// random.Next raised too.
    /// </summary>
    enum Change { Name, Number, Address, Switch, Opening, NoNewList, Choice }

    readonly LoginStage _stage = new();
    readonly Func<bool>? _isDevEnv = ApplicationWorkingEnvAPI.API_IsDevEnv;

    public ServerChangesTests() => ApplicationWorkingEnvAPI.API_IsDevEnv = static () => false;

    public void Dispose()
    {
        ApplicationWorkingEnvAPI.API_IsDevEnv = _isDevEnv;
        _stage.Dispose();
    }

    [Fact]
    public void Guests_find_their_server_their_game_and_their_settings_again() =>
        RandomSteps.Check(30, 25, static random => ((Change)random.Next(7), random.Next(100)), Play);

    static string? Play(IReadOnlyList<(Change, int)> steps)
    {
        // What an earlier run saved would otherwise be found by this one.
        LocalPrefs.DeleteAll();
        SecureStore.DeleteAll();
        ServerListDataHelper list = ServerListDataHelper.sharedInstance!;
        // Counts up and is not reused, so no new name, number or address equals one that another
        // server has or had.
        int fresh = 0;
        List<Server> servers = [new(++fresh), new(++fresh), new(++fresh)];
        // The server the guest belongs to, and the one that took him in while that was closed.
        Server? own = null, standIn = null;
        string told = "";
        foreach (var (change, number) in steps)
        {
            List<Server> open = servers.FindAll(static server => server.IsOpen);
            Server one = servers[number % servers.Count];
            told += $"{change} of {one.First}, ";
            // A step whose condition fails changes no server, but the visit below still takes
            // place.
            switch (change)
            {
                // Who changes name and number at once is another server.
                case Change.Name when one.Id == one.IdOfVisit: one.Name = $"name {++fresh}"; break;
                // Compared with the last visit, not the last step: server 2, renamed to "name 5",
                // keeps its number until a visit has seen the new name.
                case Change.Number when one.Name == one.NameOfVisit: one.Id = ++fresh; break;
                case Change.Address: one.Ip = $"host{++fresh}"; break;
                // A closed server opens. An open one closes, unless it is the last, so the guest
                // has somewhere to go.
                case Change.Switch: one.IsOpen = !one.IsOpen || open.Count == 1; break;
                // Goes in front, which moves the other servers to new places in the list.
                case Change.Opening: servers.Insert(0, new(++fresh)); break;
                case Change.Choice:
                    (own, standIn) = (open[number % open.Count], null);
                    list.SaveCurrentServerName(own.Name, own.Id);
                    break;
            }
            string text = $$"""{"appVersion":"1.0.0","status":"Published","serverList":[{{string.Join(',', servers)}}]}""";
            ServerListDataHelper.SetDataFromJSON(text, new AssetLocation(AssetLocation.Type.BuiltinResources, ""));
            list.data!.fallback = change == Change.NoNewList;

            list.TryGetCurrentServerName(out string name, VersionStatus.NotSet);
            Server here = servers.Find(server => server.Name == name)!;
            // Before any choice, the server the game picks on the first visit becomes the guest's
            // own.
            own ??= here;
            Server expected = own.IsOpen ? own : standIn is { IsOpen: true } ? standIn : here;
            if (here != expected) return $"{told}but the player comes to server {here.First}, not {expected.First}";
            if (!own.IsOpen) standIn = here;
            var place = new GuestServer(here.Id, here.Name, $"{here.Ip}:1");
            string account = GuestAccounts.Find(place), mark = KnownServers.MarkOf(here.Ip, 1);
            // The account is the empty string until the first visit has saved one. The mark is
            // unknown until then too, so any is accepted; from then on it must stay the same.
            if (account != here.Account || (here.Mark ?? mark) != mark) return $"{told}but server {here.First} hears of '{account}' with the settings of {mark}";
            if (servers.Exists(server => server != here && server.Mark == mark)) return $"{told}but server {here.First} has the settings of another, {mark}";
            // Named after First, which no change touches, so the account shows whose it is after a
            // new name, number and address.
            GuestAccounts.Save(place, here.Account = $"guest of {here.First}");
            list.Keep(list.GetServerInfo(name)!);
            (here.Mark, here.IdOfVisit, here.NameOfVisit) = (mark, here.Id, here.Name);
        }
        return null;
    }

    sealed class Server(int first)
    {
        internal readonly int First = first;
        internal int Id = first, IdOfVisit = first;
        internal string Name = $"name {first}", NameOfVisit = $"name {first}", Ip = $"host{first}", Account = "";
        internal string? Mark;
        internal bool IsOpen = true;

        public override string ToString() =>
            $$"""{"name":"{{Name}}","type":"Prod","status":"Normal","enable":{{(IsOpen ? "true" : "false")}},"ip":"{{Ip}}","port":1,"id":{{Id}}}""";
    }
}
