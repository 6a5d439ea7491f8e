/*
 * Checks that a request asks for its message id again after a lookup that found none: it is
 * undefined at first and 7 once the bridge has a lookup function. That function is static, so it
 * is set back to null.
 */
using Network;
using Network.Messages.PlumeGame.Bridge;

namespace Morvek.Tests.Network;

public sealed class LoginRequestTests
{
    /// <summary>It used to be refused for the whole run.</summary>
    [Fact]
    public void A_request_that_was_there_before_the_games_code_can_be_sent()
    {
        TestHost.Get();
        U2G_AdStatue request = U2G_AdStatue.sharedInstance;
        Assert.Equal(MessageBaseType.MSG_Undefined, request.GetId());
        NetProtoBridge.API_GetTypeInfo_FromString = static name => new ExportType(name, (MessageBaseType)7, null!, null!);
        Assert.Equal((MessageBaseType)7, request.GetId());
        NetProtoBridge.API_GetTypeInfo_FromString = null;
    }
}
