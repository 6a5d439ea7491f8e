using Morvek.Base;

namespace Morvek.GameManager;

/// <summary>Runs one scene at a time and changes to the next.</summary>
public abstract class IGameSceneManager
{
    IGameScene? m_currentTickScene, m_destScene;
    GameManagerStageItem m_currentStage;
    bool m_isTransaction;

    public enum GameManagerStageItem { None = 0, Idle = 1, LaunchState = 2, TransitionToNew = 3, RunningState = 4 }

    public virtual void Initialize() { }
    public virtual void Uninitialize() => m_currentTickScene?._Exit_Internal();
    public virtual void Render() { }

    /// <summary>False while a scene is being launched.</summary>
    public virtual bool Update(float deltaTime)
    {
        switch (m_currentStage)
        {
            case GameManagerStageItem.RunningState:
                m_isTransaction = false;
                m_currentTickScene!._Update_Internal(deltaTime);
                m_currentTickScene._Update_Finished(deltaTime);
                return true;
            case GameManagerStageItem.LaunchState:
                Launch();
                return false;
            case GameManagerStageItem.TransitionToNew:
                if (m_currentTickScene!.OnProcessTransition()) m_currentStage = GameManagerStageItem.RunningState;
                return false;
            default:
                return true;
        }
    }

    /// <summary>False while another launch is under way.</summary>
    public bool LaunchGameScene(IGameScene scene)
    {
        if (m_isTransaction) return false;
        (m_destScene, m_currentStage, m_isTransaction) = (scene, GameManagerStageItem.LaunchState, true);
        return true;
    }

    public IGameScene? GetCurrentTickScene() => m_currentTickScene;

    void Launch()
    {
        m_currentTickScene?._Exit_Internal();
        (m_currentTickScene, m_destScene) = (m_destScene, null);
        m_currentTickScene!._Enter_Internal();
        m_currentStage = GameManagerStageItem.TransitionToNew;
    }
}
