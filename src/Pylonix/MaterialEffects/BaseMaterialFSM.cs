using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using Morvek.Gfx.MatFX;
using static Morvek.Gfx.BaseMaterialsCache;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>
/// Drives all materials of a model, and of what hangs on it, together: it fades, dissolves, glows and takes colours. A model on which nothing is left to
/// show has its shared materials again some seconds later.
/// </summary>
public class BaseMaterialFSM(uint id, int capacity) : FSM<uint>(id, capacity), IMaterialFSM
{
    const int AllSlots = -1;

    /// <summary>The material caches of the model and of the models in its slots, each with the bit of its slot.</summary>
    protected List<BaseMaterialsCache>? m_allCaches;
    Group? _shaderGroup;
    Technique? _shaderTechnique;
    MainFX? _shaderMainFX;
    AddonFX? _shaderAddonFX;
    /// <summary>The number of materials that show each kind of effect.</summary>
    int _activedTechniqueCount, _activedMainFXCount, _activedAddonFXCount;
    int _activedAddonFXMask;
    /// <summary>In the order in which they were set: of two for the same slot the later one counts.</summary>
    List<(int Id, int Slots, DataTableEx.Value Value)>? _props;
    Color? _tintColor;
    /// <summary>The factor by which the state has scaled the colours in the current frame; null when others have written colours of their own.</summary>
    Color? _stateColor;
    int _colorModFrame = -1;
    /// <summary>By priority, then in the order in which they began.</summary>
    List<ColorModAddon>? _colorFXs;
    /// <summary>The colour that the modifiers wrote last; null when something else has changed the colours since.</summary>
    Color? _writtenColor;

    public List<BaseMaterialsCache>? materials => m_allCaches;

    /// <summary>Materials are changed at present.</summary>
    public bool dirty => m_allCaches != null && m_allCaches.Exists(static cache => cache != null && cache.dirty);

    public MaterialState? GetCurrentState() => m_currentState as MaterialState;
    public bool SetDefaultStateId(StateId id) => SetDefaultStateId((uint)id);
    public bool TryTransTo(uint id, object? arg) => TryTransTo((StateId)id, arg as CtrCmd);

    /// <summary>Enters the state at once. The current state can be entered again, which restarts it.</summary>
    public bool TryTransTo(StateId id, CtrCmd? arg)
    {
        FinishTransition();
        if (GetCurrentState() is not { } current || !current.IsTransAble(id)) return false;
        bool isDone = current.GetId() == (uint)id;
        if (isDone) current.OnRefresh(arg);
        else
        {
            isDone = TransTo((uint)id, arg);
            FinishTransition();
        }
        CommitColorFX(0);
        return isDone;
    }

    /// <summary>Once a frame.</summary>
    public new bool Update(float dt)
    {
        bool isRunning = base.Update(dt);
        CommitColorFX(dt);
        return isRunning;
    }

    public void UpdateFSM(float dt) => Update(dt);

    /// <summary>
    /// A rider has effects of his own, and shows those of his horse too. When one of the horse's has ended, what lasts on the rider is shown again.
    /// </summary>
    void LetOthersShow(int subMask)
    {
        foreach (BaseMaterialsCache cache in Caches(subMask))
        {
            if (cache is MaterialsCache { machine: { } own } && own != this) own.ShowAgain();
        }
    }

    /// <summary>After others have changed the materials.</summary>
    internal void ShowAgain()
    {
        bool rests = m_currentState is null or { id: (uint)StateId.None or (uint)StateId.Normal };
        if (!rests || HasEffect || addonsCount > 0) RefreshCache();
    }

    public virtual void Refresh() { }

    /// <summary>Collects the material caches of a model again, and applies the current effects to them.</summary>
    protected void Refresh(ModelInfoCache? root)
    {
        if (root != null) CollectCaches(root, static (root, caches) => root.FillSubsTo(caches));
        RefreshCache();
    }

    /// <summary>A part that has left the model, such as a weapon, gives up what it got from its effects.</summary>
    protected void CollectCaches<C>(C source, Action<C, List<BaseMaterialsCache>> fill)
    {
        using GlobalBuffer<BaseMaterialsCache> before = GlobalBuffer<BaseMaterialsCache>.Get();
        before.AddRange(m_allCaches ??= []);
        m_allCaches.Clear();
        fill(source, m_allCaches);
        foreach (BaseMaterialsCache part in before)
        {
            if (part == null || m_allCaches.Contains(part)) continue;
            MaterialsCache.GiveUp(part);
            MaterialsCache.FindMachine(part)?.ShowAgain();
        }
        MarkOwnCache(this);
    }

    void MarkOwnCache(BaseMaterialFSM? machine)
    {
        if (m_allCaches is [MaterialsCache { subId: 0 } own, ..]) own.machine = machine;
    }

    public void RefreshCache()
    {
        _writtenColor = null;
        if (_shaderGroup is { } group) SetGroup(group);
        if (_shaderTechnique is { } technique) SetTechnique(technique);
        if (_shaderMainFX is { } mainFX) SetMainFX(mainFX);
        if (_shaderAddonFX is { } addon) SetAddonFX(addon, addon == AddonFX.None ? AllSlots : _activedAddonFXMask);
        CommitKeptProps();
        GetCurrentState()?.Commit();
    }

    /// <summary>Gives the parts in the mask their shared materials back; the result is the mask of those that there are.</summary>
    public int Revert(int subMask)
    {
        EndAllColorFX();
        _writtenColor = null;
        int reverted = 0;
        foreach (BaseMaterialsCache cache in Caches(subMask))
        {
            Utils.PCall(static cache => cache.Revert(), cache);
            reverted |= cache.subIdMask;
        }
        LetOthersShow(subMask);
        return reverted;
    }

    /// <summary>Removes all effects from the model, for its next user, and has its states follow each other as they did at first.</summary>
    public void Reset()
    {
        base.OnInit(null);
        SetDefaultStateId(StateId.None);
        // An effect of a hand that was empty would be seen as soon as the next user holds something.
        bool isPlain = (_shaderGroup, _shaderTechnique, _shaderMainFX, _shaderAddonFX, _tintColor, _props) is (null, null, null, null, null, null);
        bool rests = m_currentState is { id: (uint)StateId.None } && m_goalState == null && addonsCount == 0;
        if (isPlain && rests && !dirty) return;
        if (_shaderTechnique is Technique.Skinning) SetTechnique(Technique.None);
        (_shaderGroup, _shaderTechnique, _shaderMainFX, _shaderAddonFX, _tintColor, _props) = (null, null, null, null, null, null);
        (_activedTechniqueCount, _activedMainFXCount, _activedAddonFXCount, _activedAddonFXMask) = (0, 0, 0, 0);
        Revert(AllSlots);
        TryTransTo(StateId.None, null);
    }

    protected override bool OnInit(object? param)
    {
        MarkOwnCache(this);
        bool isReady = base.OnInit(param);
        Update(0);
        return isReady;
    }

    protected override void OnDestroy()
    {
        _props = null;
        Revert(AllSlots);
        MarkOwnCache(null);
        m_allCaches = null;
        base.OnDestroy();
    }

    /// <summary>For a loop over the caches of some slots.</summary>
    protected SlotCaches Caches(int subMask) => new(m_allCaches, subMask);

    protected readonly struct SlotCaches(List<BaseMaterialsCache>? caches, int mask)
    {
        public Enumerator GetEnumerator() => new(caches, mask);

        public struct Enumerator(List<BaseMaterialsCache>? caches, int mask)
        {
            int _index = -1;

            public readonly BaseMaterialsCache Current => caches![_index];

            public bool MoveNext()
            {
                while (++_index < caches?.Count)
                {
                    if (caches[_index] != null && (caches[_index].subIdMask & mask) != 0) return true;
                }
                return false;
            }
        }
    }

    // Effects that stay until they are removed. Their values are kept for parts that the model gets later.

    public Group? GetGroup() => _shaderGroup;
    public Technique? GetTechnique() => _shaderTechnique;
    public MainFX? GetMainFX() => _shaderMainFX;
    public AddonFX? GetAddonFX() => _shaderAddonFX;
    public int GetActivedTechniqueCount() => _activedTechniqueCount;
    public int GetActivedMainFXCount() => _activedMainFXCount;
    public int GetActivedAddonFXCount() => _activedAddonFXCount;
    public int GetActivedAddonFXMask() => _activedAddonFXMask;

    /// <summary>Whether any effect is shown that the shared materials lack.</summary>
    internal bool HasEffect => _tintColor != null || _props != null || _shaderGroup is not (null or Group.None)
        || _activedTechniqueCount > 0 && _shaderTechnique is not (null or Technique.None)
        || _activedMainFXCount > 0 && _shaderMainFX is not (null or MainFX.None)
        || _activedAddonFXCount > 0 && _shaderAddonFX is not (null or AddonFX.None);

    public void SetGroup(Group group)
    {
        _shaderGroup = group;
        _ChangeShader((int)group, ShaderFactory.ChangeShaderGroup, AllSlots);
        CommitAtRest();
    }

    public void SetTechnique(Technique tech)
    {
        _shaderTechnique = tech;
        int changed = ChangeTechnique(tech);
        _activedTechniqueCount = tech == Technique.None ? 0 : changed;
        CommitAtRest();
    }

    public void SetMainFX(MainFX mainFX)
    {
        _shaderMainFX = mainFX;
        _activedMainFXCount = mainFX is MainFX.Side_Lit or MainFX.Rim_Lit
            ? SetMaterialsKeyword(ShaderFactory._Main_FX, Ternary.Yes, (int)mainFX, ShaderFactory.ShaderKeyword_MainFX, AllSlots, null) : 0;
        if (mainFX == MainFX.None && dirty) SetMaterialsKeyword(ShaderFactory._Main_FX, Ternary.Default, 0, ShaderFactory.ShaderKeyword_MainFX, AllSlots, null);
        CommitAtRest();
    }

    public void SetAddonFX(AddonFX addon) => SetAddonFX(addon, AllSlots);

    public void SetAddonFX(AddonFX addon, int subMask)
    {
        int before = _shaderAddonFX == null ? 0 : _activedAddonFXMask;
        if (dirty) SetAddonKeyword(Ternary.Default, AddonFX.None, addon == AddonFX.None ? before | subMask : before);
        _shaderAddonFX = addon;
        _activedAddonFXMask = addon == AddonFX.None ? 0 : subMask;
        _activedAddonFXCount = addon == AddonFX.Fluxy ? SetAddonKeyword(Ternary.Yes, addon, subMask) : 0;
        CommitAtRest();
    }

    int SetAddonKeyword(Ternary value, AddonFX addon, int subMask) =>
        SetMaterialsKeyword(ShaderFactory._Addon_FX, value, (int)addon, ShaderFactory.ShaderKeyword_AddonFX, subMask, ShaderFactory.AddonFXKeywordModifier);

    public int SetMaterialsKeyword(int id, Ternary value, int keywordIndex, string[] keywords, int subSlotMask, ShaderFactory.KeywordModifier? modifier)
    {
        int touched = 0;
        foreach (BaseMaterialsCache cache in Caches(subSlotMask))
            touched += ShaderFactory.SetMaterialsKeyword(cache, id, value, keywordIndex, keywords, modifier);
        return touched;
    }

    /// <summary>True when a material has another shader now.</summary>
    public bool ChangeShaderState(StateId state, int subMask) => _ChangeShader((int)state, ShaderFactory.ChangeShaderState, subMask) > 0;

    /// <summary>The text names the state, in any letter case; an empty one means none.</summary>
    public bool ChangeShaderState(string? stateName, int subMask) => ChangeShaderState(ShaderFactory.StringToStateId(stateName), subMask);

    /// <summary>Makes copies of the materials only when one of them can change. Gives the number that did.</summary>
    public int _ChangeShader(int value, ShaderFactory.ShaderChanger changer, int subMask)
    {
        int changed = 0;
        if (!CanChange(value, changer, subMask)) return changed;
        foreach (BaseMaterialsCache cache in Caches(subMask))
        {
            foreach (MaterialPair pair in new ModelMaterials(cache, RequirePropFromRenderer.Shader))
            {
                if (!changer(pair._2, value, false)) continue;
                MaterialModes.KeepOwnQueue(pair._1, pair._2!);
                changed++;
            }
        }
        return changed;
    }

    /// <summary>Checked on the copies, as they can have a state that the shared materials lack.</summary>
    bool CanChange(int value, ShaderFactory.ShaderChanger changer, int subMask)
    {
        foreach (BaseMaterialsCache cache in Caches(subMask))
        {
            foreach (MaterialPair pair in new ModelMaterials(cache, RequirePropFromRenderer.Default))
            {
                if (changer(pair._2 != null ? pair._2 : pair._1, value, true)) return true;
            }
        }
        return false;
    }

    /// <summary>A skinned mesh has a plain one for this; renderers without do not change. Gives the number of materials.</summary>
    int ChangeTechnique(Technique tech)
    {
        int changed = 0;
        // The skinned mesh is restored also when the materials were restored before.
        RequirePropFromRenderer needed = tech == Technique.None && !dirty ? RequirePropFromRenderer.Default : RequirePropFromRenderer.Keyword;
        string keyword = ShaderFactory.ShaderKeyword_VertexSkinning[(int)tech];
        foreach (BaseMaterialsCache cache in Caches(AllSlots))
        {
            foreach (BaseMaterialsCache.RendererInfo info in cache.GetAllRenderers(needed) ?? [])
            {
                bool isSkinned = info.skinnedMeshInfo?.EnableSMesh(tech == Technique.Skinning) ?? false;
                if (tech == Technique.Skinning && !isSkinned || info.renderer == null) continue;
                foreach (MaterialPair pair in info.materials ?? [])
                {
                    if (pair._2 == null) continue;
                    ShaderFactory.EnableKeyword(pair._2, keyword, ShaderFactory.ShaderKeyword_VertexSkinning, tech == Technique.Skinning);
                    pair._2.SetInt(ShaderFactory._VertexSkinning, (int)tech);
                    MaterialInfoCache.sharedInstance?.SetOverrideTag(pair._2, "ShadowCaster", tech == Technique.Skinning ? "Yes-Skinning" : "Yes");
                    changed++;
                }
            }
        }
        return changed;
    }

    void CommitAtRest()
    {
        if (m_currentState != null && m_currentState == m_defaultState) GetCurrentState()?.Commit();
    }

    public int colorModFrame => _colorModFrame;
    public Color? GetTintColor() => _tintColor;

    /// <summary>
    /// Gives the previous colour. After null, the old colour is shown until the model comes to rest; if it rests already, it is removed at once.
    /// </summary>
    public Color? SetTintColor(Color? color)
    {
        Color? before = _tintColor;
        _tintColor = color;
        if (color == null) CommitAtRest();
        else if (m_currentState?.id is (uint)StateId.None or (uint)StateId.Normal) TryTransTo(StateId.Normal, null);
        return before;
    }

    /// <summary>The value is kept for parts that the model gets later.</summary>
    public void SetProperty<T>(int id, T value, int subSlotMask)
    {
        CommitPropsToShaders(id, value, subSlotMask);
        _props ??= [];
        DataTableEx.Value? kept = null;
        for (int i = _props.Count - 1; i >= 0; i--)
        {
            if (_props[i].Id != id || (_props[i].Slots & ~subSlotMask) != 0) continue;
            kept = _props[i].Value;
            _props.RemoveAt(i);
        }
        kept ??= new DataTableEx.Value();
        DataTableEx.Writer<T>.invoke(kept, value);
        _props.Add((id, subSlotMask, kept));
    }

    public int CommitPropsToShaders<T>(int id, T value, int subSlotMask)
    {
        int written = 0;
        _writtenColor = null;
        foreach (BaseMaterialsCache cache in Caches(subSlotMask)) written += ShaderFactory.CommitPropsToShaders(cache, id, value);
        return written;
    }

    public int CommitPropsToShaders(int id, DataTableEx.Value value, int subSlotMask)
    {
        int written = 0;
        _writtenColor = null;
        foreach (BaseMaterialsCache cache in Caches(subSlotMask)) written += ShaderFactory.CommitPropsToShaders(cache, id, value);
        return written;
    }

    /// <summary>Changes the main colour, which every material has.</summary>
    public int CommitPropsToShaders(
        in Color color, ColorFieldMask mask, ColorModifyType modifyType, int subSlotMask, bool withTintColor, ColorSourceType source)
    {
        int written = 0;
        _writtenColor = null;
        Color? tint = withTintColor ? _tintColor : null;
        foreach (BaseMaterialsCache cache in Caches(subSlotMask))
            written += ShaderFactory.CommitPropsToShaders(cache, ShaderFactory._Color, color, mask, modifyType, tint, source);
        return written;
    }

    /// <summary>Scales the shared colours. The colour modifiers of this frame are applied on top.</summary>
    internal void CommitStateColor(in Color scale)
    {
        Color color = scale * (_tintColor ?? Color.white);
        (_stateColor, _colorModFrame) = (color, Time.frameCount);
        CommitPropsToShaders(color, ColorFieldMask.RGBA, ColorModifyType.Modulate, AllSlots, false, ColorSourceType.Original);
    }

    /// <summary>
    /// For states that write colours of their own: the colour modifiers of this frame are applied on top of these. False when a colour was written in
    /// this frame already.
    /// </summary>
    public bool UpdateColorModFrame()
    {
        bool isFirst = _colorModFrame != Time.frameCount;
        (_stateColor, _colorModFrame) = (null, Time.frameCount);
        return isFirst;
    }

    /// <summary>For a model at rest: the colours and values that stay, and nothing of what has ended.</summary>
    internal void CommitLasting()
    {
        CommitStateColor(Color.white);
        CommitKeptProps();
        LetOthersShow(AllSlots);
    }

    void CommitKeptProps()
    {
        if (_props == null) return;
        foreach ((int id, int slots, DataTableEx.Value value) in _props)
        {
            // A tint is seen on the shared colour.
            if (id != ShaderFactory._Color || _tintColor == null) CommitPropsToShaders(id, value, slots);
        }
    }

    // Colour modifiers run in every state but the resting one. After the last of them the state shows its own colours again.

    public List<ColorModAddon>? colorFXs => _colorFXs;
    public int addonsCount => _colorFXs?.Count ?? 0;

    public bool Exists(ColorFX type) => Find(type) >= 0;

    /// <summary>The modifier's number; 0 when the model has one already and cannot have two.</summary>
    public int StartColorFX(ColorFX type)
    {
        if (type is < 0 or >= ColorFX._Count || ColorModAddon.GetDetail(type).unique && Exists(type)) return 0;
        FinishTransition();
        if (m_currentState is not { id: not (uint)StateId.None }) TryTransTo(StateId.Normal, null);
        _colorFXs ??= [];
        ColorModAddon modifier = ColorModAddon.Create(type, this);
        int place = _colorFXs.FindIndex(running => modifier.CompareTo(running) < 0);
        _colorFXs.Insert(place < 0 ? _colorFXs.Count : place, modifier);
        modifier.Start();
        Update(0);
        return modifier.id;
    }

    public bool StopColorFX(ColorFX type)
    {
        int before = addonsCount;
        for (int place = Find(type); place >= 0; place = Find(type)) EndAt(place);
        if (addonsCount == before) return false;
        ShowWithoutColorFX();
        return true;
    }

    public bool StopColorFX(int id)
    {
        int place = _colorFXs?.FindIndex(running => running.id == id) ?? -1;
        if (place < 0) return false;
        EndAt(place);
        ShowWithoutColorFX();
        return true;
    }

    public bool StopAllColorFX()
    {
        bool wereThere = addonsCount > 0, hadList = EndAllColorFX();
        if (wereThere) ShowWithoutColorFX();
        return hadList;
    }

    bool EndAllColorFX()
    {
        if (_colorFXs == null) return false;
        while (_colorFXs.Count > 0) EndAt(_colorFXs.Count - 1);
        _colorFXs = null;
        return true;
    }

    public bool RefreshAllColorFX()
    {
        foreach (ColorModAddon modifier in _colorFXs ?? []) modifier.Reflush();
        return _colorFXs != null;
    }

    void CommitColorFX(float dt)
    {
        if (_colorFXs is not { Count: > 0 } || m_currentState is not { id: not (uint)StateId.None }) return;
        Color color = Color.white;
        ColorFieldMask mask = 0;
        for (int i = 0; i < _colorFXs.Count; i++)
        {
            ColorModAddon modifier = _colorFXs[i];
            if (modifier.Update(dt))
            {
                ref readonly ColorModAddon.EffectDetail detail = ref ColorModAddon.effectDetails[(int)modifier.type];
                color = ShaderFactory.CombineColor(color, modifier.color, detail.modType, ColorFieldMask.All);
                mask |= detail.mask;
            }
            else _colorFXs.RemoveAt(i--);
        }
        if (_colorFXs.Count == 0)
        {
            ShowWithoutColorFX();
            return;
        }
        color = ShaderFactory.CombineColor(Color.white, color, ColorModifyType.Modulate, mask);
        bool isStateWritten = _colorModFrame == Time.frameCount;
        if (isStateWritten && _stateColor == null)
        {
            // Once, on top of colours that others made.
            if (_writtenColor == null) Write(color, ColorSourceType.Current);
            return;
        }
        if (isStateWritten) color *= _stateColor!.Value;
        // Always from the shared colour: what was written before in this frame may hold these modifiers already.
        if (color != _writtenColor || _stateColor == null) Write(color, ColorSourceType.Original);
        _stateColor ??= Color.white;

        void Write(in Color color, ColorSourceType source)
        {
            CommitPropsToShaders(color, ColorFieldMask.RGBA, ColorModifyType.Modulate, AllSlots, false, source);
            _writtenColor = color;
        }
    }

    void ShowWithoutColorFX()
    {
        if (addonsCount > 0) return;
        GetCurrentState()?.Commit();
        LetOthersShow(AllSlots);
    }

    int Find(ColorFX type)
    {
        for (int i = 0; i < addonsCount; i++)
        {
            if (_colorFXs![i].type == type) return i;
        }
        return -1;
    }

    void EndAt(int place)
    {
        ColorModAddon modifier = _colorFXs![place];
        _colorFXs.RemoveAt(place);
        modifier.End();
    }
}
