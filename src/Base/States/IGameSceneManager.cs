/*
 * Runs scenes through a small state machine: LaunchGameScene only stores the next scene, and later
 * Update calls swap it in, poll its transition and then tick it. Each stage takes at least one
 * Update, so a new scene first ticks in the third Update after the request at the earliest.
 */
using Morvek.Base;

namespace Morvek.GameManager;

/// <summary>Runs one scene at a time and changes to the next.</summary>
public abstract class IGameSceneManager
{
    IGameScene? _currentTickScene, _destScene;
    GameManagerStageItem _currentStage;
    bool _isTransaction;

    public enum GameManagerStageItem { None = 0, Idle = 1, LaunchState = 2, TransitionToNew = 3, RunningState = 4 }

    public virtual void Initialize() { }
    public virtual void Uninitialize() => _currentTickScene?._Exit_Internal();
    public virtual void Render() { }

    /// <summary>False while a scene is being launched.</summary>
    public virtual bool Update(float deltaTime)
    {
        switch (_currentStage)
        {
            case GameManagerStageItem.RunningState:
                // Cleared before the scene updates, so that the scene can ask for its successor
                // from inside its own update.
                _isTransaction = false;
                _currentTickScene!._Update_Internal(deltaTime);
                _currentTickScene._Update_Finished(deltaTime);
                return true;
            case GameManagerStageItem.LaunchState:
                Launch();
                return false;
            case GameManagerStageItem.TransitionToNew:
                if (Utils.PRCall(_currentTickScene!.OnProcessTransition, true)) _currentStage = GameManagerStageItem.RunningState;
                return false;
            default:
                return true;
        }
    }

    /// <summary>False while another launch is under way.</summary>
    public bool LaunchGameScene(IGameScene scene)
    {
        // From an accepted request until the new scene's first tick, further requests are dropped,
        // not queued.
        if (_isTransaction) return false;
        (_destScene, _currentStage, _isTransaction) = (scene, GameManagerStageItem.LaunchState, true);
        return true;
    }

    public IGameScene? GetCurrentTickScene() => _currentTickScene;

    void Launch()
    {
        // The old scene exits before the new one becomes current and enters; on the first launch
        // there is none to exit.
        _currentTickScene?._Exit_Internal();
        (_currentTickScene, _destScene) = (_destScene, null);
        _currentTickScene!._Enter_Internal();
        _currentStage = GameManagerStageItem.TransitionToNew;
    }
}
