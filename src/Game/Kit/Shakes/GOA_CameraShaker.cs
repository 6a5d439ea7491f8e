using System.Collections.Generic;
using Engine;
using Morvek.Base;
using ZUVovadar;

namespace GOActions;

/// <summary>Shakes cameras with the curves of the game's settings.</summary>
public sealed class GOA_CameraShaker : CameraMover
{
    public float m_power = 1;
    /// <summary>Seconds.</summary>
    public float m_time = GOU_Shaker.DefaultShakeTime;
    GOU_Shaker? _shaker;

    public GOU_Shaker shaker => _shaker != null ? _shaker : _shaker = EngineUtils.RequireComponent<GOU_Shaker>(gameObject)!;

    /// <summary>On an object without a tag it shakes the main cameras.</summary>
    protected override string OwnTag => CompareTag("Untagged") ? "MainCamera" : tag;

    /// <summary>Always the first curve, whatever the number: scenes are made for that.</summary>
    public void Shake(int id) => CameraShake(1);

    public void CameraShake(int id)
    {
        if (cameraTarget == null || shaker.m_targets is not { Count: > 0 })
        {
            string tag = string.IsNullOrEmpty(customTag) ? OwnTag : customTag;
            ULogFile.Shared.instance.LogError(
                "GOA_CameraShaker: Shaker not found. {0}: no camera has the tag {1}", EngineUtils.GetHierarchyPath(transform), tag);
            return;
        }
        if (m_power == 0) return;
        (shaker.m_outputToTarget, shaker.m_shakeTime, shaker.m_powerScale) = (false, m_time, m_power);
        shaker.Shake_Custom(
            GOU_Shaker.Type.Random, m_time, 0, 0, 0, 0, EaseType.None, 0, EaseType.None, 0, curve: ShakeCurve.Get(id, out _), power: m_power > 0 ? m_power : 1);
    }

    protected override bool IsMoving => _shaker != null && _shaker.isPlaying;

    protected override void SetTargets(List<Transform> targets)
    {
        if (targets.Count == 0 && _shaker == null) return;
        shaker.m_outputToTarget = false;
        shaker.m_targets = targets.ConvertAll(static target => new GOU_Shaker.Output { target = target });
    }

    protected override bool TryGetOffset(int index, out Vector3 position, out Quaternion rotation)
    {
        bool isShaken = _shaker != null && _shaker.isActiveAndEnabled && _shaker.isPlaying && index < _shaker.m_targets?.Count;
        (position, rotation) = (isShaken ? _shaker!.m_targets![index].value : Vector3.zero, Quaternion.identity);
        return isShaken;
    }
}
