/*
 * Checks which server a player is given, which one is stored for the next start, and which ones he
 * may see. Each test starts with S1 stored, a server that the common list has switched off. A test
 * feeds a list through SetDataFromJSON and then compares the current server with Stored. The two
 * may differ: a server that merely stands in becomes current while the stored choice stays.
 */
using System.Linq;
using Morvek.Base;
using Morvek.Tests;
using static Launcher.ServerListDataHelperAPI;

namespace Launcher.Tests.Servers;

public class ServerChoiceTests : ServerListTest
{
    /// <summary>
    /// Each server but S5 has something against it: S1 is switched off, S2 is closed and S3 is for
    /// reviewers. S2 and S3 have the higher order, so a choice by order alone would go wrong.
    /// </summary>
    const string Servers = """
        "serverList":[
          {"name":"S1","type":"Prod","status":"Normal","enable":false,"ip":"h1","port":8001},
          {"name":"S2","type":"Prod","status":"Closed","enable":true,"ip":"h2","port":8002,"order":9},
          {"name":"S3","type":"Verify","status":"Normal","enable":true,"ip":"h3","port":8003,"order":99},
          {"name":"S5","type":"Prod","status":"Normal","enable":true,"ip":"h5","port":8005,"id":5,"order":1}]
        """;
    const string Published = $$"""{"appVersion":"1.2.0","status":"Published",{{Servers}}}""";

    /// <summary>
    /// Only the name is stored, so the id reads as 0 until a test or a choice sets one.
    /// </summary>
    public ServerChoiceTests() => LocalPrefs.SetString("SERVERLIST_CURRENT", "S1");

    /// <summary>
    /// Reads the preferences themselves, not the current server, so that a change of the stored
    /// choice shows up.
    /// </summary>
    static (string, int) Stored => (LocalPrefs.GetString("SERVERLIST_CURRENT"), LocalPrefs.GetInt("SERVERLIST_CURRENT_ID"));

    [Fact]
    public void Who_has_no_server_yet_gets_the_best_one()
    {
        // Without the stored S1 this is a new player, and the server chosen for him is stored at
        // once.
        LocalPrefs.DeleteAll();
        // Reads the languages, which are not all set here, and says so once.
        GetServerListURL();
        _log.Clear();
        SetDataFromJSON(Published);
        Assert.Equal(["S1", "S2", "S3", "S5"], Helper.data!.GetServerNameList());
        Assert.Equal(("S5", 5), (GetCurrentServerName(), GetCurrentServerId()));
        Assert.Equal(("S5", 5), Stored);
        Assert.Equal("[Prod] h5:8005 <S5>", Helper.GetServerInfo("S5")!.ToString());
        Assert.DoesNotContain(_log, line => line.Contains("Fallback") || line.Contains("Assertion"));
    }

    /// <summary>They have a game there, and another one on the server that stood in for it.</summary>
    [Fact]
    public void A_server_that_is_switched_off_for_a_while_keeps_its_players()
    {
        // S1 is the one server with "enable" false, so the first replacement switches it alone.
        // The second puts S6, open to players and with the given order, at the head of the list.
        static string List(bool isOn, int order) => Published.Replace("\"enable\":false", $"\"enable\":{(isOn ? "true" : "false")}")
            .Replace("\"serverList\":[", $$"""
                "serverList":[{"name":"S6","type":"Prod","status":"Normal","enable":true,"ip":"h6","port":8006,"id":6,"order":{{order}}},
                """);
        (bool IsOn, int Order, string Expected)[] times = [(false, 0, "S5"), (false, 50, "S5"), (true, 50, "S1"), (false, 50, "S5")];
        foreach ((bool isOn, int order, string expected) in times)
        {
            SetDataFromJSON(List(isOn, order));
            Assert.Equal(expected, GetCurrentServerName());
            Assert.Equal(("S1", 0), Stored);
        }
    }

    [Fact]
    public void A_server_keeps_its_players_when_it_gets_another_name_or_shares_it_with_one_for_reviewers()
    {
        // No server has the old name, so the id 5 finds S5, and the new name is stored with it.
        Helper.SaveCurrentServerName("Old name", 5);
        SetDataFromJSON(Published);
        Assert.Equal(("S5", 5), (GetCurrentServerName(), GetCurrentServerId()));
        Assert.Equal(("S5", 5), Stored);
        // Three servers are now called S5: the closed one at h2, the one for reviewers at h3 and
        // the open one at h5. Looking up the name has to give the last.
        SetDataFromJSON(Published.Replace("S3", "S5").Replace("\"S2\"", "\"S5\""));
        Assert.Equal("h5", Helper.GetServerInfo(GetCurrentServerName())!.ip);
    }

    [Theory]
    [InlineData("DEVICE-9")]
    [InlineData("WeChat: device-9")]
    public void A_listed_device_keeps_its_server(string entry)
    {
        SetDataFromJSON($$"""{"appVersion":"1.2.0","status":"Published","devIds":{"t":"{{entry}}"},{{Servers}}}""");
        Assert.Equal("S1", GetCurrentServerName());
        Assert.Equal(("S1", 0), Stored);
        Assert.DoesNotContain(_log, line => line.Contains("device-9", System.StringComparison.OrdinalIgnoreCase));
    }

    [Fact]
    public void A_player_signed_in_with_a_channel_is_listed_by_his_account_only()
    {
        // The stored account is abc with an unknown channel. The entry "ABC" fits it whatever the
        // case, "WeChat:abc" names another channel, and the device's own id no longer counts once
        // there is an account.
        LocalPrefs.SetString("_CHANNEL_SDK_OPENID", "Unknown:abc");
        const string Format = """{"appVersion":"1.2.0","status":"Published","devIds":{"t":"ENTRY"},""" + Servers + "}";
        (string, VersionStatus)[] cases =
            [("ABC", VersionStatus.Development), ("WeChat:abc", VersionStatus.Published), ("device-9", VersionStatus.Published)];
        foreach ((string entry, VersionStatus expected) in cases)
        {
            Assert.Equal(expected, ServerVisibility.FixVersionStatus(VersionStatus.NotSet, Read(Format.Replace("ENTRY", entry)).devIds));
        }
    }

    [Fact]
    public void A_list_that_stands_in_for_another_does_not_change_the_choice()
    {
        LocalPrefs.SetInt("SERVERLIST_CURRENT_ID", 1);
        // The text is no list, so the one from the data files is loaded and marked as a fallback.
        // S5 becomes current from it, but the stored pair stays.
        using (new DataCopy(("ServerList.json", Published))) SetDataFromJSON("<html>");
        Assert.True(Helper.data!.fallback);
        Assert.Equal("S5", GetCurrentServerName());
        Assert.Equal(("S1", 1), Stored);
    }

    [Fact]
    public void Without_a_usable_server_the_marked_one_is_taken_or_none()
    {
        // The text lacks its closing brace, so that each use can add the mark or leave it out. The
        // server is open and switched on; its type Dev is what keeps it from players of a
        // published build.
        const string Closed = """{"name":"S7","type":"Dev","status":"Normal","enable":true,"ip":"h","port":1,"id":7""";
        SetDataFromJSON($$"""{"appVersion":"1.2.0","status":"Published","serverList":[{{Closed}},"default":true}]}""");
        Assert.Equal("S7", GetCurrentServerName());
        Assert.Equal(("S1", 0), Stored);
        SetDataFromJSON($$"""{"appVersion":"1.2.0","status":"Published","serverList":[{{Closed}}}]}""");
        // An empty name and the id -1 stand for no server, and the stored choice outlasts that
        // too.
        Assert.Equal(("", -1), (GetCurrentServerName(), GetCurrentServerId()));
        Assert.Equal(("S1", 0), Stored);
    }

    [Theory]
    [InlineData(VersionStatus.Published, "P")]
    [InlineData(VersionStatus.NotSet, "P")]
    [InlineData(VersionStatus.Verifing, "V")]
    [InlineData(VersionStatus.Development, "P V D off")]
    public void The_state_of_the_build_decides_which_servers_are_offered(VersionStatus status, string expected)
    {
        // The file itself says Published, yet the given status decides: Verifing offers V and not
        // P, and Development offers all four, even the one switched off. NotSet gives the same as
        // Published.
        ServerListDataHelper.Data list = Read("""
            {"status":"Published","serverList":[
              {"name":"P","type":"Prod","status":"Normal","enable":true,"ip":"h","port":1},
              {"name":"V","type":"Verify","status":"Normal","enable":true,"ip":"h","port":1},
              {"name":"D","type":"Dev","status":"Normal","enable":true,"ip":"h","port":1},
              {"name":"off","type":"Prod","status":"Normal","enable":false,"ip":"h","port":1}]}
            """);
        Assert.Equal(expected, string.Join(' ', GetVisibleServers(list, status)!.Select(server => server.GetName())));
    }

    [Fact]
    public void Reviewers_see_what_the_login_server_lists_for_them()
    {
        SetDataFromJSON("""{"channel":1,"sdkType":2,"statue":2,"version":"1.2.0","list":[{"name":"S","address":"h","id":3,"port":1}]}""");
        Assert.Equal(3, GetCurrentServerId());
    }

    [Fact]
    public void The_players_choice_is_remembered_with_its_channel()
    {
        Helper.SaveCurrentServerName("S2", 2);
        LocalPrefs.SetInt("CUR_SELECT_SERVER_ID2", 77);
        Assert.True(TrgGetServerChannelIdFromLocalPrefs(out int channel));
        Assert.Equal((77, ("S2", 2)), (channel, Stored));
        // A name saved without an id resets the id to 0, so the 2 of the earlier choice does not
        // stick to S3. An empty name clears the choice.
        Helper.SaveCurrentServerName("S3");
        Assert.Equal(("S3", 0), Stored);
        Helper.SaveCurrentServerName("");
        Assert.False(HasSelectedServer());
    }

    [Fact]
    public void Players_read_names_and_notes_in_their_language()
    {
        // While debugging is enabled, names come back in a marked form, as the end of the test
        // shows, so it is off for the translations. The former setting is kept and put back.
        bool wasEnabled = UDebug.SetEnable(false, false);
        SetDataFromJSON($$"""
            {"appVersion":"1.2.0","status":"Published",{{Servers}},"serverDisplayNames":{"S2":{"en":"Two","zh":"二"} },
             "serverNotes":{"S2":{"zh":["闭"]},"S5":{"zh":"?"} } }
            """);
        // S2 has a Chinese name, S5 has none and shows its own, and an empty name gives question
        // marks.
        Assert.Equal(("二", "S5", "???"), (Helper.GetLocalizedServerName("S2"), Helper.GetLocalizedServerName("S5"), Helper.GetLocalizedServerName("")));
        // The tuple is evaluated from left to right, so the note is set by the call before it is
        // compared.
        Assert.Equal((true, "闭"), (Helper.TryGetCurrentServerNote(out string note, "S2"), note));
        Assert.False(Helper.TryGetCurrentServerNote(out _, "S5"));
        UDebug.SetEnable(true, false);
        Assert.Equal("<I>S2</I>", Helper.GetLocalizedServerName("S2"));
        UDebug.SetEnable(wasEnabled, false);
    }
}
