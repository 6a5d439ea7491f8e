/*
 * Checks that a form message reports values that would not survive the way over the line. Send
 * fills a message, writes it to bytes and reads these into a second message of the same name,
 * which the tests then look at. Mistakes do not throw but land in the log, where LogNotes collects
 * them. One test covers wrong values on sending, one the conversions that lose nothing, and one
 * wrong types on reading.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;
using NetProto;

namespace Game.Tests.Network;

public sealed class FormMessageTests : IDisposable
{
    readonly LogNotes _log = new();

    public void Dispose() => _log.Dispose();

    /// <summary>
    /// Each row has a message name, one bad field and a part of the expected error. 99999999999 is
    /// above the largest Int32, 2147483647; 7.6 would lose its fraction; -1 is below the range of a
    /// Byte. A list is judged by its element type, so a List&lt;int&gt; is refused although its 1
    /// would fit an SByte. For a nested value the error names the inner type, LoginBaseInfo, and
    /// not the message around it.
    /// </summary>
    public static TheoryData<string, Action<Dataset>, string> WrongFields => new()
    {
        { "U2G_Acorns", static fields => fields.Set("m_count", "seven"), "'U2G_Acorns' holds String in its field 'm_count', which is no Int32" },
        { "U2G_Acorns", static fields => fields.Set("m_count", 99999999999L), "holds Int64 99999999999 in" },
        { "U2G_Acorns", static fields => fields.Set("m_count", 7.6f), "holds Single 7.6 in" },
        { "U2G_Acorns", static fields => fields.Set("m_count", true), "holds Boolean in" },
        { "U2G_Wish", static fields => fields.Set("m_lantern", -1), "holds Int32 -1 in its field 'm_lantern', which is no Byte" },
        { "U2G_Wish", static fields => fields.Set("m_text", 5), "holds Int32 5 in its field 'm_text', which is no String" },
        { "G2U_LoginSuccess", static fields => fields.Set("m_newAccount", 1), "which is no Boolean" },
        { "G2U_ClientMsgKey", static fields => fields.Set("m_key", new List<int> { 1 }), "which is no List<SByte>" },
        { "U2G_LoginFast", static fields => fields.Set("m_info", "me"), "which is no Dataset" },
        { "U2G_LoginFast", static fields => fields.Set("m_info", new Dataset().Add("m_uid", 5)), "'LoginBaseInfo' holds Int32 5 in its field 'm_uid'" },
        { "U2G_LoginFast", static fields => fields.Set("m_info", new Dataset().Add("m_uis", "5")), "'LoginBaseInfo' has no field 'm_uis'" },
        { "G2U_GuideInfoList", static fields => fields.Set("m_list", new Dataset().Add(5)), "holds Int32 5 in its field 'm_list', which is no Dataset" },
    };

    [Theory]
    [MemberData(nameof(WrongFields))]
    public void A_value_that_would_arrive_as_something_else_is_told(string message, Action<Dataset> fill, string expected)
    {
        Send(message, fill);
        // Just one error may come from a bad field, so a value reported twice fails here as well.
        Assert.Contains(expected, Assert.Single(_log.TakeErrors()));
    }

    [Fact]
    public void Values_that_arrive_as_they_are_may_have_other_types()
    {
        Send("U2G_Acorns", static fields => fields.Set("m_count", (byte)7));
        // A Double without a fraction passes as Int32, unlike the 7.6 above.
        Send("U2G_Acorns", static fields => fields.Set("m_count", 7.0));
        // An enum goes out as its number, here 5.
        Send("U2G_Acorns", static fields => fields.Set("m_count", DayOfWeek.Friday));
        // 255 is the largest Byte, and a text may be null.
        Send("U2G_Wish", static fields => fields.Add("m_lantern", 255).Add<string>("m_text", null));
        Send("U2G_Reconect", static fields => fields.Set("m_userId", 7));
        Send("G2U_ClientMsgKey", static fields => fields.Set("m_key", new List<sbyte> { 1 }));
        Assert.Empty(_log.TakeErrors());
    }

    [Fact]
    public void A_received_field_that_is_read_as_something_else_is_told()
    {
        FormMessage message = Send("U2G_Acorns", static fields => fields.Set("m_count", 300));
        // 300 fits all three types, so these reads have to leave the log empty before the bad ones
        // begin.
        Assert.Equal((300, 300L, 300f), (message.Get<int>("m_count"), message.Get<long>("m_count"), message.Get<float>("m_count")));
        Assert.Empty(_log.TakeErrors());
        message.Get<string>("m_count");
        // 300 is above 255. The read returns and reports, so the ones after it still run.
        message.Get<byte>("m_count");
        // Sending an enum as Int32 is accepted, but reading an Int32 as an enum is not.
        message.Get<DayOfWeek>("m_count");
        message.Get<int>("m_cuont");
        // The errors are expected in the order of the reads, one for each.
        Assert.Equal(
            [
                .. Array.ConvertAll((string[])["String", "Byte", "DayOfWeek"], static type => $"The message 'U2G_Acorns' holds Int32 300 in its field 'm_count', which is no {type}."),
                "The message 'U2G_Acorns' has no field 'm_cuont'.",
            ],
            _log.TakeErrors());
    }

    /// <summary>As it arrives.</summary>
    static FormMessage Send(string name, Action<Dataset> fill)
    {
        FormMessage sent = FormMessage.Create(name), received = FormMessage.Create(name);
        fill(sent.Fields);
        byte[] body = new byte[200];
        sent.Serialize(new FastestBinaryWriter(body));
        // The reader gets all 200 bytes, zeros at the end included; the message's own fields
        // decide how far it reads.
        received.Deserialize(new FastestBinaryReader(body));
        return received;
    }
}
