/*
 * Ties method names to callback values and gives the parameter types each callback must have.
 * TryFind turns a name into a value, and Parameters then gives the signature to match. Component
 * calls these methods through raw function pointers, so the types listed here must agree with the
 * arguments passed to its Call methods.
 */
using System;
using System.Collections.Frozen;
using System.Collections.Generic;

namespace Engine;

/// <summary>Callbacks that the engine looks for by method name. The names here are those of the methods.</summary>
enum Callback
{
    /// <summary>
    /// Renaming a member changes the method name that is looked up. Values run from 0 without gaps.
    /// </summary>
    Awake, OnEnable, Start, FixedUpdate, Update, LateUpdate, OnDisable, OnDestroy,
    OnApplicationPause, OnApplicationFocus, OnApplicationQuit,
    OnGUI, OnDebugDraw, OnChildrenChanged, OnParentChanged,
    OnPreCull, OnPreRender, OnPostRender, OnRenderImage,
    OnTriggerEnter, OnTriggerStay, OnTriggerExit,
    OnCollisionEnter, OnCollisionStay, OnCollisionExit,
}

static class Callbacks
{
    /// <summary>
    /// One more than the highest value, as long as no member is given an explicit number.
    /// </summary>
    internal static readonly int Count = Enum.GetValues<Callback>().Length;

    static readonly FrozenDictionary<string, Callback> s_byName = ByName();

    static readonly Type[] s_flag = [typeof(bool)];
    static readonly Type[] s_images = [typeof(RenderTexture), typeof(RenderTexture)];
    static readonly Type[] s_partner = [typeof(Collider)];
    static readonly Type[] s_contact = [typeof(Collision)];

    /// <summary>
    /// The match is case-sensitive. On a miss the out value is the default, which equals Awake, so
    /// check the result first.
    /// </summary>
    internal static bool TryFind(string method, out Callback callback) => s_byName.TryGetValue(method, out callback);

    /// <summary>The parameters of a callback. A method of the same name with other parameters is not called.</summary>
    internal static ReadOnlySpan<Type> Parameters(Callback callback) => callback switch
    {
        Callback.OnApplicationPause or Callback.OnApplicationFocus => s_flag,
        Callback.OnRenderImage => s_images,
        Callback.OnTriggerEnter or Callback.OnTriggerStay or Callback.OnTriggerExit => s_partner,
        Callback.OnCollisionEnter or Callback.OnCollisionStay or Callback.OnCollisionExit => s_contact,
        _ => [],
    };

    static FrozenDictionary<string, Callback> ByName()
    {
        var names = new Dictionary<string, Callback>();
        // Add throws on a repeated name, so two members sharing one value would make the type's
        // initialisation fail.
        foreach (Callback callback in Enum.GetValues<Callback>()) names.Add(callback.ToString(), callback);
        return names.ToFrozenDictionary();
    }
}
