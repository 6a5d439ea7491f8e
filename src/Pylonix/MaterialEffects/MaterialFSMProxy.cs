using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>Lets the object that it is on fade, glow and take colours.</summary>
public sealed class MaterialFSMProxy : CachedBehaviour, ISpawnable
{
    ModelInfoCache? _host;
    FSM? _fsm;

    /// <summary>A state machine with all states.</summary>
    public sealed class FSM : BaseMaterialFSM
    {
        readonly ModelInfoCache? _host;
        readonly Transform _owner;

        public FSM(ModelInfoCache? host, Transform owner) : base(0, 0)
        {
            (_host, _owner) = (host, owner);
            AddState(new MFX_Simple());
            AddState(new MFX_Normal());
            AddState(new MFX_FadeIn());
            AddState(new MFX_FadeOut());
            AddState(new MFX_Dissolve());
            SetDefaultStateId(StateId.None);
        }

        public override void Refresh()
        {
            FindCaches();
            RefreshCache();
        }

        protected override bool OnInit(object? param)
        {
            FindCaches();
            return base.OnInit(param);
        }

        /// <summary>An object that is no model has at most one material cache.</summary>
        void FindCaches() => CollectCaches(this, static (machine, caches) =>
        {
            if (machine._host != null) machine._host.FillSubsTo(caches);
            else if (machine._owner.TryGetComponent(out BaseMaterialsCache? own)) caches.Add(own);
        });
    }

    public ModelInfoCache? host => _host;

    public BaseMaterialFSM fsm
    {
        get
        {
            Check();
            return _fsm!;
        }
    }

    /// <summary>Called when parts of the model have changed.</summary>
    public void Reflesh() => fsm.Refresh();

    /// <summary>Called by the pool: other things may hang on the model than when it was used last.</summary>
    public void OnSpawned() => _fsm?.Refresh();

    /// <summary>Called by the pool: removes all effects for the next user.</summary>
    public void OnDespawned() => _fsm?.Reset();

    protected override void OnAwake() => Check();

    protected override void OnFinish()
    {
        _fsm?.Destroy();
        _fsm = null;
    }

    void Update() => fsm.Update(EditorTimer.deltaTime);

    void Check()
    {
        if (_fsm != null) return;
        TryGetComponent(out _host);
        _fsm = new FSM(_host, transform);
        _fsm.Init(null);
    }
}
