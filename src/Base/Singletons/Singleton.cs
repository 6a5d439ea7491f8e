using Engine;

namespace Morvek.Base;

/// <summary>A class of which there is one object, made when first used. Once destroyed it stays gone until the program ends.</summary>
public abstract class Singleton<T> where T : Singleton<T>, new()
{
    static T? _sharedInstance;
    static bool _intialized, _created, _destroied;

    protected Singleton() { }

    public static bool valid => _sharedInstance != null;

    /// <summary>Null after <see cref="Destroy"/>, and when the constructor failed: it is not tried again.</summary>
    public static T? sharedInstance
    {
        get
        {
            if (!_intialized || _sharedInstance == null) _CheckSharedInstance();
            return _sharedInstance;
        }
    }

    public static T? Create() => sharedInstance;

    public static void Destroy()
    {
        if (_sharedInstance != null)
        {
            SingletonReg.Unreg(typeof(T));
            if (_intialized) Utils.PCall(_sharedInstance.OnUninitialize);
            (_intialized, _sharedInstance) = (false, null);
        }
        (_created, _destroied) = (false, true);
    }

    public static void ResetForEditor()
    {
        if (!Application.isEditor || Application.isPlaying) return;
        if (_sharedInstance != null) Destroy();
        (_sharedInstance, _intialized, _created, _destroied) = (null, false, false, false);
    }

    protected virtual void OnInitialize() { }
    protected virtual void OnUninitialize() { }

    static void _CheckSharedInstance()
    {
        if (_sharedInstance == null && _destroied && !Application.isPlaying) (_created, _intialized, _destroied) = (false, false, false);
        if (!_destroied && _sharedInstance == null && !_created)
        {
            if (Application.isUnloading) return;
            Utils.PCall(static () => _sharedInstance = new T());
            SingletonReg.Reg(typeof(T));
            _created = true;
        }
        if (_intialized || _sharedInstance == null) return;
        _intialized = true;
        SingletonReg.m_guard++;
        Utils.PCall(_sharedInstance.OnInitialize);
        SingletonReg.m_guard--;
    }
}
