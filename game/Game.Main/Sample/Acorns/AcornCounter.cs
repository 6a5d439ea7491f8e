/*
 * Shows Basket.Count on a pooled panel. Show runs Begin, which subscribes Refresh to
 * Basket.Changed; from then on each change sets the text and starts a jump that Update plays out.
 * End has to follow Show, since it undoes the subscription and releases the picture.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace PlumeGame;

/// <summary>The number of acorns in the corner. It jumps with each new one.</summary>
sealed class AcornCounter : Behaviour
{
    internal const string Template = "UI/AcornCounter";
    const float JumpSeconds = 0.35f, JumpSize = 0.3f;
    const float SmallestWidth = 132, AroundNumber = 80;

    Text _number = null!;
    Transform _icon = null!;
    HandleRef<AssetReference> _picture;
    float _jump;

    internal static AcornCounter Show(Transform parent)
    {
        Transform made = UILoader.LoadPrefabFromPool(Template)!;
        made.SetParent(parent, false);
        AcornCounter counter = EngineUtils.RequireComponent<AcornCounter>(made.gameObject)!;
        counter.Begin();
        return counter;
    }

    internal void End()
    {
        Basket.Changed -= Refresh;
        AssetLoader.ReleaseAssetHandle(ref _picture);
        UILoader.Release(transform);
    }

    void Begin()
    {
        (_number, _icon) = (transform.Find("Panel/Number")!.GetComponent<Text>()!, transform.Find("Panel/Icon")!);
        _picture = AssetLoader.LoadSprite("Acorn", "Icons");
        _icon.GetComponent<Image>()!.sprite = _picture.refvalue?.subAsset as Sprite;
        Basket.Changed += Refresh;
        Refresh();
        // Refresh has just started a jump, but showing the count is not a find.
        _jump = 0;
    }

    void Refresh()
    {
        _number.text = Basket.Count.ToString();
        // Thousands are wider than the template.
        var panel = (RectTransform)_number.transform.parent!;
        // A number 40 wide keeps the panel at 132; one 60 wide makes it 140.
        panel.sizeDelta = panel.sizeDelta with { x = Math.Max(SmallestWidth, _number.preferredSize.x + AroundNumber) };
        _jump = JumpSeconds;
    }

    void Update()
    {
        _jump = Math.Max(0, _jump - Time.deltaTime);
        // The sine is 0 at both ends of the countdown and 1 in its middle: the icon swells to 1.3
        // and comes back to 1.
        _icon.localScale = Vector3.one * (1 + JumpSize * MathF.Sin(_jump / JumpSeconds * MathF.PI));
    }
}
