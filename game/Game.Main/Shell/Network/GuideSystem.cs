using Network;
using Network.Messages.PlumeGame.Bridge;
using NetProto;

namespace PlumeGame;

/// <summary>Leads new players into the game. The game server remembers who has begun.</summary>
public sealed class GuideSystem : IGuideSystem
{
    const sbyte FirstSteps = 1, Begun = 1;

    static readonly GuideSystem s_instance = new();
    static NetMessageReg? s_handlers;

    bool _isNewPlayer;

    public bool IsOn { get; set; }

    public static void ExportAPIs()
    {
        IGuideSystem.Static.API_get_valid = static () => true;
        IGuideSystem.Static.API_get_sharedInstance = static () => s_instance;
        s_instance.GuideInit();
    }

    public void GuideInit() => s_handlers ??= new NetMessageReg(
        NetMessageReg.BindProxy<G2U_GuideInfoList>(message => _isNewPlayer = message.m_list is not { Count: > 0 }));

    public void EditorExcuteGuide(int id) { }

    public bool IsNewPlayer() => _isNewPlayer;

    /// <summary>Tells the server that the player has begun, and goes to the first place: there are no lessons before it.</summary>
    public void TriggerNewPlayerGuide()
    {
        (_isNewPlayer, IsOn) = (false, true);
        FormMessage step = FormMessage.Create("U2G_GuideStep");
        step.Fields.Set("m_group", FirstSteps);
        step.Fields.Set("m_process", Begun);
        Networker.sharedInstance!.SendMessage(step);
        LevelLoadingStateBase.ChangeState(GameStateId.Lobby, null);
    }
}
