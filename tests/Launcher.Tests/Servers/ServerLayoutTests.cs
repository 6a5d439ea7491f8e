/*
 * Checks how the two layouts of a server list are read into the same data. One is the list file
 * with "serverList", the other is the login server's answer with "list" and its own names for the
 * fields. Most tests pass a text to Read and compare the servers, names, notes and device ids that
 * come out; the last asks the reader directly whether it accepts a text. What counts is which
 * entries are dropped, which are mended and what the log says of them.
 */
using System.Linq;
using Morvek.Localization;
using static Launcher.ServerListDataHelperAPI;

namespace Launcher.Tests.Servers;

public class ServerLayoutTests : ServerListTest
{
    [Fact]
    public void A_file_keeps_its_whole_servers_and_skips_the_others()
    {
        // S1 to S3 are complete but odd: one is switched off, one has other case and a port in
        // quotes, and one has unknown words for type and status. S4 lacks "enable" and "S5" is a
        // bare string, so both are left out.
        ServerListDataHelper.Data list = Read("""
            {"appVersion":"1.2.0","status":"published","serverList":[
              {"name":"S1","type":"Prod","status":"Normal","enable":false,"ip":"h1","port":8000},
              {"name":"S2","type":"prod","status":"closed","enable":true,"ip":"h2","port":"8000","id":7,"order":3,"default":true},
              {"name":"S3","type":"Public","status":"Shut","enable":true,"ip":"h3","port":8000},
              {"name":"S4","type":"Prod","status":"Normal","ip":"h4","port":8000},
              "S5",
              {"name":"S6","type":"Prod","status":"Closed","enable":true,"ip":"h6","port":8006},
              {"name":"S7","type":"Prod","status":"Normal","enable":true,"ip":"h7","port":8007}],
             "serverDisplayNames":{"S7":{"EN":"Seven","xx":"?","zh":"七"}},
             "serverNotes":{"S6":{"en":["a","b\\nc",5]},"S7":"none"},
             "devIds":{"t":"WeChat:abc"}}
            """);
        // The minus marks a server that is switched off. S3 shows what unknown words turn into:
        // "Public" makes it one for reviewers, and "Shut" does not close it.
        Assert.Equal(
            ["[-Prod] h1:8000 <S1>", "[Prod] h2:8000 <Closed> <S2>", "[Verify] h3:8000 <S3>", "[Prod] h6:8006 <Closed> <S6>", "[Prod] h7:8007 <S7>"],
            list.serverList!.Select(server => server.ToString()));
        Assert.Equal((VersionStatus.Published, "1.2.0"), (list.status, list.appVersion));
        Assert.Equal((7, 3, true), (list.serverList![1].id, list.serverList[1].order, list.serverList[1].@default));
        // "EN" is taken as English whatever its case, and the unknown "xx" is dropped.
        Assert.Equal([(Language.en, "Seven"), (Language.zh, "七")],
            list.serverDisplayNames!.Single().localizedNames!.Select(text => (text.language, text.text)));
        // The parts of the array are joined by line breaks, a written backslash and n becomes a
        // break too, and the number is taken as text. The note "none" of S7 is no array and gives
        // no entry.
        Assert.Equal("a\nb\nc\n5", list.serverNotes!.Single().localizedTexts!.Single().text);
        Assert.Equal("WeChat:abc", list.devIds!.Single().Value);
        Assert.DoesNotContain(_log, line => line.Contains("Assertion"));
        // Who keeps the list hears of each slip: two unknown words, and two entries that are left out.
        string[] slips = ["'Public', so server 'S3'", "'Shut', so server 'S3'", "left out, as it needs"];
        Assert.Equal([1, 1, 2], slips.Select(slip => _log.Count(line => line.Contains(slip))));
    }

    /// <summary>
    /// In these rows the port comes from the first entry that has "ssEncrypt", or from the first of
    /// all where none has it. That field also gives the scheme: 0 with gate_ws makes ws, 1 makes
    /// wss, and 1 with gate_http makes https. Without it the address stays as it was, as "host:7"
    /// does in the seventh row, whose port is still 1.
    /// </summary>
    [Theory]
    [InlineData("""[{"type":"gate_tcp","port":"8000"},{"type":"gate_ws","port":"8001","ssEncrypt":"0"}]""", "host", "ws://host", 8001)]
    [InlineData("""[{"type":"gate_ws","port":"8001","ssEncrypt":"0"},{"type":"gate_tcp","port":"8000"}]""", "host", "ws://host", 8001)]
    [InlineData("""[{"type":"gate_ws","port":"1","ssEncrypt":"1"},{"type":"gate_http","port":"2","ssEncrypt":"0"}]""", "host", "wss://host", 1)]
    [InlineData("""[{"type":"gate_http","port":"443","ssEncrypt":"1"},{"type":"gate_ws","port":3}]""", "host", "https://host", 443)]
    [InlineData("""[{"type":"gate_tcp","port":"8000"},{"type":"gate_http","port":"443"}]""", "host", "host", 8000)]
    [InlineData("""[{"type":"gate_ws","port":"1"},{"type":"gate_tcp","port":"2"}]""", "wss://host", "wss://host", 1)]
    [InlineData("""[{"type":"gate_ws","port":"1"}]""", "host:7", "host:7", 1)]
    [InlineData("9000", "host", "host", 9000)]
    public void The_login_servers_ports_give_port_and_scheme(string ports, string address, string expectedAddress, int expectedPort)
    {
        // The ports go in without quotes, so that a row can give an array or a plain number.
        ServerListDataHelper.Data list = Read(
            $$"""{"channel":1,"sdkType":2,"statue":3,"version":"1.2.0","list":[{"name":"S","address":"{{address}}","id":1,"port":{{ports}}}]}""");
        Assert.Equal((expectedAddress, expectedPort), (list.serverList![0].ip, list.serverList[0].port));
    }

    [Fact]
    public void The_login_servers_envelope_tells_of_the_user()
    {
        // T has no address and is dropped. English is given twice and the first text counts. In
        // this layout "EN" in capitals is not English: its text ends up as the Chinese one.
        const string Servers = """
            "list":[{"name":"S","address":"h","id":1,"statue":1,"showName":[
              {"type":"en","value":"First"},{"type":"en","value":"Second"},{"type":"EN","value":"Other"}]},{"name":"T","id":2}],"white":["","d"]
            """;
        ServerListDataHelper.Data list =
            Read($$"""{"server":{"channel":5,"sdkType":6,"statue":1,"version":"1.2.0",{{Servers}}},"sign":"s","uid":"u","code":200,"channel":9}""");
        // The same "statue" of 1 means Development on the envelope and Closed on a server.
        Assert.Equal((VersionStatus.Development, 1, ServerStatus.Closed), (list.status, list.Count, list.serverList![0].status));
        // The channel 5 beside the list goes before the 9 outside it. Properties of the envelope
        // are found whatever the case of their name.
        Assert.Equal(("u", "s", 200, 5, 6),
            (list.GetProperty("UID").Get<string>(), list.GetProperty("sign").Get<string>(), list.GetProperty("Code").Get<int>(), list.channel, list.sdkType));
        Assert.False(list.GetProperty("password").HasValue);
        Assert.Equal([(Language.en, "First"), (Language.zh, "Other")],
            list.serverDisplayNames!.Single().localizedNames!.Select(text => (text.language, text.text)));
        // The key is the place in the "white" array. The empty entry at 0 is left out, as it names
        // no device, and "d" keeps its 1.
        Assert.Equal(("1", "d"), (list.devIds!.Single().Key, list.devIds!.Single().Value));
        // Without the user's part the list is not taken.
        Assert.Equal(0, Read($$"""{"server":{"channel":5,{{Servers}}},"sign":"s"}""").Count);
    }

    /// <summary>
    /// The texts fail at different points: nothing at all, no JSON, JSON that is no object, a login
    /// list without its envelope, and a file whose server array is empty although it lists a
    /// device.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("<html>")]
    [InlineData("[1]")]
    [InlineData("""{"list":[{"name":"S","address":"h","id":1}]}""")]
    [InlineData("""{"serverList":[],"devIds":{"a":"b"}}""")]
    public void A_text_without_servers_is_refused(string text) => Assert.False(ServerListReader.LoadFromText(new ServerListDataHelper.Data(), text));
}
