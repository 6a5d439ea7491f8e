using System.Linq;
using Morvek.Base;
using static Launcher.ServerListDataHelperAPI;
using ServerInfo = Launcher.ServerListDataHelper.Data.ServerInfo;

namespace Launcher.Tests.Servers;

public class ServerPingTests : ServerListTest
{
    int _finished;

    public ServerPingTests() => onPingFinished = _ => _finished++;

    public override void Dispose()
    {
        onPingFinished = null;
        base.Dispose();
        System.GC.SuppressFinalize(this);
    }

    [Fact]
    public void An_answer_is_measured_and_ends_the_ping()
    {
        var server = new ServerInfo { ip = "wss://127.0.0.1" };
        ID64 task = server.Ping();
        Assert.False(HasAnyPingFinished([task.Value]));
        StepUntil(() => _finished > 0);
        Assert.InRange(server.ping, 0, 4000);
        Assert.True(HasAnyPingFinished([task.Value]));
        for (int i = 0; i < 6; i++) _host.Step(1);
        Assert.Equal(1, _finished);
        Assert.DoesNotContain(_log, line => line.Contains("Ping timeout"));
    }

    [Fact]
    public void A_host_that_never_answers_is_given_up_after_five_seconds()
    {
        var server = new ServerInfo { ip = "nowhere.invalid", ping = 12 };
        var moved = new ServerInfo { ip = "nowhere.invalid", ping = 12 };
        server.Ping();
        moved.Ping();
        moved.ip = "other";
        for (int i = 0; i < 4; i++) _host.Step(1);
        Assert.Equal((0, 12), (_finished, server.ping));
        for (int i = 0; i < 4; i++) _host.Step(1);
        Assert.Equal((2, -1, 12), (_finished, server.ping, moved.ping));
        Assert.Equal(2, _log.Count(line => line.Contains("Ping timeout: 'nowhere.invalid'")));
    }
}
