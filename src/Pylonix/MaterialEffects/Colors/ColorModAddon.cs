using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>Tints a whole model for a while. Those that run at once are multiplied.</summary>
public abstract class ColorModAddon(BaseMaterialFSM fsm, ColorFX type) : IComparable<ColorModAddon>
{
    static readonly EffectDetail[] _EffectDetails =
    [
        new(ColorFX.Blink, false, 0, static fsm => new CMA_Blink(fsm)),
        new(ColorFX.Flickering, true, 0, static fsm => new CMA_Flickering(fsm)),
        new(ColorFX.Poisoned, true, 1, static fsm => new CMA_Poisoned(fsm)),
        new(ColorFX.Frozen, true, 1, static fsm => new CMA_Frozen(fsm)),
    ];

    static int _IdGen = 1;

    protected readonly BaseMaterialFSM m_fsm = fsm;
    protected Color m_curColor = Color.white;
    int m_instId;
    readonly ColorFX m_type = type;

    /// <param name="type">Its place in the list of details.</param>
    /// <param name="unique">A model has one of them at most.</param>
    /// <param name="priority">The lower ones come first.</param>
    /// <param name="ctor">Makes one.</param>
    public readonly struct EffectDetail(ColorFX type, bool unique, int priority, Func<BaseMaterialFSM, ColorModAddon> ctor)
    {
        public readonly ColorFX type = type;
        public readonly bool unique = unique;
        public readonly ColorFieldMask mask = ColorFieldMask.RGB;
        public readonly ColorModifyType modType = ColorModifyType.Modulate;
        public readonly int priority = priority;
        public readonly Func<BaseMaterialFSM, ColorModAddon> ctor = ctor;
    }

    public Color color => m_curColor;
    /// <summary>Never used twice; 0 is no modifier's.</summary>
    public int id => m_instId;
    public ColorFX type => m_type;
    public BaseMaterialFSM fsm => m_fsm;
    public static EffectDetail[] effectDetails => _EffectDetails;

    public static EffectDetail GetDetail(ColorFX type) => _EffectDetails[(int)type];
    public static ColorModAddon Create(ColorFX type, BaseMaterialFSM fsm) => GetDetail(type).ctor(fsm);

    public int CompareTo(ColorModAddon? other) => GetDetail(m_type).priority - GetDetail(other!.m_type).priority;

    public void Start()
    {
        m_instId = _IdGen++;
        Utils.PCall(OnStart);
    }

    public void End() => Utils.PCall(OnEnd);
    public void Reflush() => Utils.PCall(OnReflush);

    /// <summary>False once it is over. A failure keeps it running with its last colour.</summary>
    public bool Update(float dt)
    {
        try
        {
            return OnUpdate(dt);
        }
        catch (Exception)
        {
            GlobalStatus.droppedExceptions++;
            return true;
        }
    }

    protected virtual void OnStart() { }
    protected virtual void OnEnd() { }
    protected virtual bool OnUpdate(float dt) => true;
    protected virtual void OnReflush() { }
}
