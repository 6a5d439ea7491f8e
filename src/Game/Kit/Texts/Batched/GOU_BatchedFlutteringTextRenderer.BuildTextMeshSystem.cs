/*
 * Drives the renderers from one late-update callback and keeps the glyph tables they share. A
 * renderer enters through Ref and leaves through Unref, which also drops the callback and the
 * cached texts once the list is empty. In between, Update sweeps the text cache and then lets each
 * renderer age and write its texts.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

partial class GOU_BatchedFlutteringTextRenderer
{
    /// <summary>Steps the texts of all renderers once a frame, when everything has moved. Comes with the first renderer and goes with the last.</summary>
    sealed class BuildTextMeshSystem
    {
        static BuildTextMeshSystem? _sharedInstance;

        readonly List<GOU_BatchedFlutteringTextRenderer> _renderers = [];
        /// <summary>By the names of the fonts.</summary>
        readonly Dictionary<string, FontData> FontDataMap = [];
        readonly Action _onUpdate;

        BuildTextMeshSystem() => _onUpdate = Update;

        internal static BuildTextMeshSystem Ref(GOU_BatchedFlutteringTextRenderer owner)
        {
            if (_sharedInstance == null)
            {
                _sharedInstance = new BuildTextMeshSystem();
                EngineUtils.RegisterGlobalLateUpdate(_sharedInstance._onUpdate, 0);
            }
            // Awake and Warmup both come here, the latter once per font. A renderer listed twice
            // would age its texts twice a frame.
            if (!_sharedInstance._renderers.Contains(owner)) _sharedInstance._renderers.Add(owner);
            return _sharedInstance;
        }

        internal static void Unref(GOU_BatchedFlutteringTextRenderer owner)
        {
            if (_sharedInstance == null || !_sharedInstance._renderers.Remove(owner) || _sharedInstance._renderers.Count > 0) return;
            EngineUtils.UnregisterGlobalLateUpdate(_sharedInstance._onUpdate, 0);
            _sharedInstance = null;
            TextBytesCache.Clear();
        }

        /// <summary>Null for a font without characters.</summary>
        internal FontData? GetOrCreateFontData(Font font)
        {
            if (FindFontData(font) is { } known) return known;
            // Null is not stored, so a later call tries again. FontData needs at least one glyph,
            // which stands in for missing characters.
            return font.glyphs.Count == 0 ? null : FontDataMap[font.name] = new FontData(font);
        }

        /// <summary>
        /// Only looks up, so that a renderer before its warm-up creates nothing.
        /// </summary>
        internal FontData? FindFontData(Font? font) => font == null ? null : FontDataMap.GetValueOrDefault(font.name);

        void Update()
        {
            TextBytesCache.Sweep(DataCacheSweepLevel.Default);
            foreach (GOU_BatchedFlutteringTextRenderer renderer in _renderers) renderer.UpdateTexts(this, Time.deltaTime);
        }
    }
}
