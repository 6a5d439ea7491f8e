using System;
using System.Collections;
using Engine;
using Morvek.Base;

/// <summary>
/// Particle systems that no effect uses at the moment, switched off, below this object. It keeps as many as were needed lately: new ones are made, and
/// old ones destroyed, one at a time and outside of the moments in which effects begin.
/// </summary>
public sealed class VFXParticleSystemPool : BehaviourSingleton<VFXParticleSystemPool>, VFXParticleSystemPoolAPI
{
    const string DefaultPSName = "[Pooled-PS]";
    const int MaxRecord = 8;

    static readonly WaitForSeconds s_long = new(2), s_short = new(0.2f);

    /// <summary>How many were free, every two seconds.</summary>
    readonly int[] _avgFreeRecords = new int[MaxRecord];
    int _recordPos, _freeRecordSum;
    /// <summary>How many the pool wants to have.</summary>
    int _waterLevelFreeCount = VFXParticleSystemPoolAPI.InitCapacity;
    float _recycleProbability, _avgFreeRatio;
    bool _tickForRecycle, _tickForSupply;

    /// <summary>What becomes of a system that is taken out of an effect.</summary>
    public enum PoolingType
    {
        /// <summary>The system is destroyed.</summary>
        No = 0,
        /// <summary>A template gives the system to the pool for good.</summary>
        New = 1,
        /// <summary>An effect has ended and gives the system back.</summary>
        Recycled = 2,
    }

    /// <summary>Systems of one material are drawn together.</summary>
    public bool dynamicSortingOrder { get; set; } = true;

    public int freeCount => transform.childCount;

    public static void ExportAPIs()
    {
        VFXParticleSystemPoolAPI.API_get_valid = static () => valid;
        VFXParticleSystemPoolAPI.API_get_sharedInstance = static () => sharedInstance;
        VFXParticleSystemPoolAPI.API_Create = static () => Create();
        VFXParticleSystemPoolAPI.API_Destroy = Destroy;
    }

    /// <summary>An inactive system without a parent.</summary>
    public static ParticleSystem CreateTemplate()
    {
        var made = new GameObject(DefaultPSName);
        made.SetActive(false);
        return made.AddComponent<ParticleSystem>()!;
    }

    public void ClearPool() => ResizePool(0);

    /// <param name="capacity">Below 1 for the usual one.</param>
    public void ResizePool(int capacity)
    {
        if (capacity < 1) capacity = VFXParticleSystemPoolAPI.InitCapacity;
        while (freeCount < capacity) Store(CreateTemplate());
        while (freeCount > capacity) DestroyImmediate(transform.GetChild(freeCount - 1).gameObject);
        ResetStatus(capacity);
        UpdateRatio();
    }

    /// <summary>In a new place other effects are played: what was needed so far tells nothing.</summary>
    public void ResetStatus(int waterLevelFreeCount)
    {
        _waterLevelFreeCount = Math.Max(1, waterLevelFreeCount);
        Array.Fill(_avgFreeRecords, freeCount);
        (_freeRecordSum, _recordPos, _tickForRecycle, _tickForSupply, _recycleProbability) = (freeCount * MaxRecord, 0, false, false, 0);
    }

    /// <summary>Whether an effect that has ended shall give its systems back, or keep them for its next play.</summary>
    public bool IsRecycleAble()
    {
        bool isWanted = freeCount < _waterLevelFreeCount / 2 && Engine.Random.value <= _recycleProbability;
        _recycleProbability *= 0.8f;
        return isWanted;
    }

    /// <summary>Looks whether there are far too many or too few, on average.</summary>
    public void UpdateStatus()
    {
        _freeRecordSum += freeCount - _avgFreeRecords[_recordPos];
        _avgFreeRecords[_recordPos] = freeCount;
        _recordPos = (_recordPos + 1) % MaxRecord;
        _avgFreeRatio = Math.Min(_freeRecordSum / MaxRecord / (2f * _waterLevelFreeCount), 1);
        _tickForRecycle = _avgFreeRatio > 0.75f && freeCount > 2 * _waterLevelFreeCount;
        _tickForSupply = _avgFreeRatio < 0.25f && freeCount < _waterLevelFreeCount / 2;
    }

    /// <summary>The one that came back last, or a new one. It is inactive.</summary>
    public ParticleSystem Alloc(Transform? parent = null)
    {
        while (freeCount > 0)
        {
            Transform last = transform.GetChild(freeCount - 1);
            if (last.TryGetComponent(out ParticleSystem? system))
            {
                last.SetParent(parent, false);
                UpdateRatio();
                return system;
            }
            DestroyImmediate(last.gameObject);
        }
        ParticleSystem made = CreateTemplate();
        made.transform.SetParent(parent, false);
        return made;
    }

    /// <summary>Takes a system back and clears the caller's variable.</summary>
    public void Free(ref ParticleSystem? system)
    {
        if (system != null)
        {
            // Systems in the pool must not keep assets in memory.
            if (system.TryGetComponent(out ParticleSystemRenderer? renderer))
                (renderer.sharedMaterial, renderer.trailMaterial, renderer.mesh) = (null, null, null);
            Store(system);
            UpdateRatio();
        }
        system = null;
    }

    /// <summary>Destroys the one that has waited longest.</summary>
    public bool Pop()
    {
        if (freeCount == 0) return false;
        DestroyImmediate(transform.GetChild(0).gameObject);
        return true;
    }

    protected override void OnInitialize()
    {
        dynamicSortingOrder = VFXffectSimplifier.cfgSettings.dynamic_sorting_order;
        ResizePool(VFXParticleSystemPoolAPI.InitCapacity);
    }

    void OnEnable()
    {
        StartRoutine(SlowUpdate());
        StartRoutine(Suppling());
        StartRoutine(Recycling());
    }

    void OnDisable() => StopAllRoutines();

    IEnumerator SlowUpdate()
    {
        while (true)
        {
            UpdateStatus();
            yield return s_long;
        }
    }

    /// <summary>The more are missing, the sooner the next one is made.</summary>
    IEnumerator Suppling()
    {
        while (true)
        {
            if (!_tickForSupply)
            {
                yield return s_long;
                continue;
            }
            float filled = Math.Min(_avgFreeRatio, 0.25f), probability = 0.25f + 0.75f * (1 - 4 * filled);
            int count = (int)((0.25f - filled) * 2 * _waterLevelFreeCount);
            _tickForSupply = count > 0;
            for (count = LimitBatch(count); count > 0 && _tickForSupply; count--)
            {
                if (Engine.Random.value > probability) continue;
                ParticleSystem? made = CreateTemplate();
                Free(ref made);
                yield return s_short;
            }
            yield return s_short;
        }
    }

    /// <summary>The more there are, the sooner the next one goes.</summary>
    IEnumerator Recycling()
    {
        while (true)
        {
            if (!_tickForRecycle)
            {
                yield return s_long;
                continue;
            }
            float tooMany = Math.Max(_avgFreeRatio - 0.75f, 0), probability = 0.5f + 0.5f * 4 * tooMany;
            int count = (int)(tooMany * 2 * _waterLevelFreeCount);
            _tickForRecycle = count > 0;
            for (count = LimitBatch(count); count > 0 && _tickForRecycle; count--)
            {
                if (Engine.Random.value > probability) continue;
                _tickForRecycle = Pop();
                if (_tickForRecycle) yield return s_short;
            }
            yield return s_short;
        }
    }

    int LimitBatch(int count) => Math.Max(1, Math.Min(count, Math.Max(_waterLevelFreeCount, freeCount) / 20));

    void Store(ParticleSystem system)
    {
        system.gameObject.SetActive(false);
        system.transform.SetParent(transform, false);
    }

    /// <summary>Effects give systems back for sure below half of what is wanted, and never above one and a half.</summary>
    void UpdateRatio() => _recycleProbability = 1 - 2 * (Math.Clamp(freeCount / (2f * _waterLevelFreeCount), 0.25f, 0.75f) - 0.25f);
}
