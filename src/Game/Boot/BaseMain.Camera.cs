/*
 * Makes the camera that outlives scene changes: PostEnter clones it from a template and keeps its
 * transform in m_mainCamera, and PostExit destroys that object and clears the field.
 */
using Engine;
using Morvek.Base;
using ZUVovadar;

namespace PlumeGame;

partial class BaseMain
{
    const string CameraTemplate = "Default/System/Main Camera", CameraName = "Main Camera", CameraTag = "MainCamera";

    /// <summary>It stays from place to place: places bring no camera.</summary>
    protected Transform? m_mainCamera;

    public override void PostEnter()
    {
        if (Resources.Load<GameObject>(CameraTemplate) is not { } template || template.GetComponent<Camera>() == null) return;
        GameObject made = EngineObject.Instantiate(template);
        EngineUtils.RequireComponent<GOU_CustomTag>(made)!.customTag = CameraTag;
        made.name = CameraName;
        EngineObject.DontDestroyOnLoad(made);
        m_mainCamera = made.transform;
        // Runs from the last child down, since each detach shortens the list. A freed child is a
        // root of its own and needs its own DontDestroyOnLoad.
        for (int i = m_mainCamera.childCount - 1; i >= 0; i--)
        {
            Transform child = m_mainCamera.GetChild(i);
            child.SetParentAndReset(null);
            EngineObject.DontDestroyOnLoad(child.gameObject);
        }
    }

    public override void PostExit()
    {
        if (m_mainCamera != null) EngineObject.Destroy(m_mainCamera.gameObject);
        m_mainCamera = null;
    }
}
