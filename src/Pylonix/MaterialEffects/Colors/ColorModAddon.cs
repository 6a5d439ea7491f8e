using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>Tints a whole model for a while. Those that run at once are multiplied.</summary>
public abstract class ColorModAddon(BaseMaterialFSM fsm, ColorFX type) : IComparable<ColorModAddon>
{
    static readonly EffectDetail[] s_effectDetails =
    [
        new(ColorFX.Blink, false, 0, static fsm => new CMA_Blink(fsm)),
        new(ColorFX.Flickering, true, 0, static fsm => new CMA_Flickering(fsm)),
        new(ColorFX.Poisoned, true, 1, static fsm => new CMA_Poisoned(fsm)),
        new(ColorFX.Frozen, true, 1, static fsm => new CMA_Frozen(fsm)),
    ];

    static int s_idGen = 1;

    protected readonly BaseMaterialFSM m_fsm = fsm;
    protected Color m_curColor = Color.white;
    int _instId;
    readonly ColorFX _type = type;

    /// <param name="type">The modifier's type, which is its index in the list of details.</param>
    /// <param name="unique">Whether a model can have only one of them.</param>
    /// <param name="priority">The lower ones come first.</param>
    /// <param name="ctor">Creates the modifier.</param>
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
    /// <summary>Unique; never 0.</summary>
    public int id => _instId;
    public ColorFX type => _type;
    public BaseMaterialFSM fsm => m_fsm;
    public static EffectDetail[] effectDetails => s_effectDetails;

    public static EffectDetail GetDetail(ColorFX type) => s_effectDetails[(int)type];
    public static ColorModAddon Create(ColorFX type, BaseMaterialFSM fsm) => GetDetail(type).ctor(fsm);

    public int CompareTo(ColorModAddon? other) => GetDetail(_type).priority - GetDetail(other!._type).priority;

    public void Start()
    {
        _instId = s_idGen++;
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
        catch (Exception e)
        {
            GlobalStatus.Drop(e);
            return true;
        }
    }

    protected virtual void OnStart() { }
    protected virtual void OnEnd() { }
    protected virtual bool OnUpdate(float dt) => true;
    protected virtual void OnReflush() { }
}
