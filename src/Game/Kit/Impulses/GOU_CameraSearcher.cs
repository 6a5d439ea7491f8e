/*
 * Keeps a list of the cameras that match a tag and refreshes it when it is read. A read goes
 * through UpdateTargetCameras, which searches again if the list is empty, a setting or the camera
 * count differs from the last search, or a listed camera is stale. A search collects matches in a
 * temporary list, and ChangeCamera copies them into the kept one and calls the change hook only if
 * they differ. The tag and inactive setters and scene loads start a search without waiting for a
 * read.
 */
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>Knows the cameras with a custom tag, or with the engine tag of its own object; looks again when they may have changed.</summary>
public abstract class GOU_CameraSearcher : Behaviour
{
    [Stored] string m_customTag = "";
    /// <summary>Whether cameras that are switched off count too.</summary>
    [Stored] bool m_includeInactive;
    [Stored] bool m_useCustomTag;
    /// <summary>The settings and the number of cameras at the last search.</summary>
    (string Tag, bool IsCustom, bool IncludesInactive, int Cameras) _last = ("", false, false, -1);
    readonly List<Camera> _cameras = [];

    public List<Camera> cameraTargets
    {
        get
        {
            // The list handed out is the kept one itself, so a later search changes it in the
            // caller's hands.
            UpdateTargetCameras(false);
            return _cameras;
        }
    }

    public Camera? cameraTarget => cameraTargets is [var first, ..] ? first : null;

    public string customTag
    {
        get => m_customTag;
        set
        {
            // Null becomes empty, and an empty tag also turns custom tags off, so the search goes
            // back to OwnTag.
            m_customTag = value ?? "";
            m_useCustomTag = m_customTag.Length > 0;
            InternalUpdateCameras();
        }
    }

    public bool includeInactive
    {
        get => m_includeInactive;
        set
        {
            if (m_includeInactive == value) return;
            m_includeInactive = value;
            InternalUpdateCameras();
        }
    }

    /// <summary>The engine tag that is used without a custom tag.</summary>
    protected virtual string OwnTag => tag;

    (string, bool, bool, int) Now => (m_customTag, m_useCustomTag, m_includeInactive, Camera.allCamerasCount);

    public void UpdateTargetCameras(bool force)
    {
        // An empty list counts as stale, so while nothing matches, each read searches again.
        bool isStale = force || _cameras.Count == 0 || Now != _last;
        for (int i = 0; !isStale && i < _cameras.Count; i++) isStale = IsStale(_cameras[i]);
        if (isStale) InternalUpdateCameras();
    }

    public void InternalUpdateCameras()
    {
        using var found = GlobalBuffer<Camera>.Get();
        _FindCamera(found, m_useCustomTag ? m_customTag : OwnTag, m_useCustomTag, m_includeInactive);
        ChangeCamera(found);
        // Stored only after the change hook has run. A hook that reads cameraTargets therefore
        // causes a second search, which ends without another call of the hook if it finds the same
        // cameras.
        _last = Now;
    }

    public List<Camera> ChangeCamera(List<Camera> found)
    {
        // Order counts too: the same cameras in another order are a change, because cameraTarget
        // is the first of them.
        bool isSame = found.Count == _cameras.Count;
        for (int i = 0; isSame && i < found.Count; i++) isSame = ReferenceEquals(found[i], _cameras[i]);
        if (isSame) return _cameras;
        _cameras.Clear();
        _cameras.AddRange(found);
        OnTargetCameraChanged(_cameras);
        return _cameras;
    }

    /// <summary>Without a tag it finds the main cameras.</summary>
    public static void _FindCamera(List<Camera> output, string? tag, bool useCustomTag, bool includeInactive)
    {
        output.Clear();
        // An empty tag falls back to the main cameras by engine tag, even if a custom tag was
        // asked for. The engine's "Untagged" finds nothing, or else every camera without a tag
        // would match; a custom tag of that name is still searched.
        if (string.IsNullOrEmpty(tag)) (tag, useCustomTag) = ("MainCamera", false);
        else if (!useCustomTag && tag == "Untagged") return;
        using var candidates = GlobalBuffer<Camera>.Get();
        if (useCustomTag) AddTagged(candidates, tag, includeInactive);
        else CameraTracker.GetAllCameras(candidates);
        foreach (Camera camera in candidates)
        {
            // Candidates from a custom tag have matched already, so only the others are compared
            // by engine tag.
            if ((useCustomTag || camera.CompareTag(tag)) && (includeInactive || camera.isActiveAndEnabled) && !output.Contains(camera)) output.Add(camera);
        }
    }

    protected virtual void OnAwake() { }
    protected virtual void OnFinish() { }
    protected virtual void OnTargetCameraChanged(List<Camera> cameras) { }

    void Awake()
    {
        // A stored flag without a tag would pass the empty tag on, and the search would take the
        // main cameras instead of OwnTag.
        if (string.IsNullOrEmpty(m_customTag)) m_useCustomTag = false;
        OnAwake();
    }

    void OnEnable() => SceneManager.sceneLoaded += OnSceneLoaded;
    void OnDisable() => SceneManager.sceneLoaded -= OnSceneLoaded;
    void OnDestroy() => OnFinish();
    void OnSceneLoaded(Scene scene, LoadSceneMode mode) => UpdateTargetCameras(true);

    /// <summary>Whether a camera has to be looked for again. One that was switched off in this frame may come back in the next.</summary>
    bool IsStale(Camera camera)
    {
        if (camera == null) return true;
        // Without a valid tracker there is no last active frame to compare, so a camera that is
        // switched off stays listed.
        if (m_includeInactive || camera.isActiveAndEnabled || !CameraTracker.valid) return false;
        // For a camera last active in frame 100 the difference is 1 in frame 101, so it is kept;
        // in frame 102 it is 2, and the camera is stale.
        return Time.frameCount - CameraTracker.sharedInstance!.GetLastActiveFrame(camera) > 1;
    }

    static void AddTagged(List<Camera> cameras, string tag, bool includeInactive)
    {
        using var found = GlobalBuffer<GameObject>.Get();
        GOU_CustomTag.FindGameObjectsWithCustomTag(tag, found, includeInactive, false);
        foreach (GameObject item in found)
        {
            if (item.TryGetComponent(out Camera? camera)) cameras.Add(camera);
        }
    }
}
