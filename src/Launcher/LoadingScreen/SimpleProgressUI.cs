using System;
using Engine;
using Morvek.Base;
using Morvek.Modules.PatchSystem;

namespace Launcher;

/// <summary>
/// The loading screen. Its bar never moves back, and creeps on by itself when nobody reports progress. All operations do nothing while it
/// is closed.
/// </summary>
public sealed partial class SimpleProgressUI : SimpleProgressUIBase
{
    const string TemplatePath = "Default/UI/DefaultLoadingUI", TemplateRoot = "DefaultLoadingUI";
    const string InstallingText = "游戏资源解压中，不消耗流量…";

    static SimpleProgressUI? _UI;
    static ResourceRequest? s_readAhead;

    GameObject? root;
    Transform? background, logo, textGroup, fixGroup, tips;
    Text? tipsText, text, version;
    Button? fixButton;
    Image? _progressor;
    string _rawText = "";

    public static SimpleProgressUI sharedInstance => _UI ??= new SimpleProgressUI();
    public static bool isOpened => _UI?.root != null;

    public override Image? progressor { get => _progressor; set => _progressor = value; }
    public override float progressValue { get; set; }
    public override int totalCount { get; set; }
    public override long totalSize { get; set; }
    public override string filename { get; set; } = "";

    /// <summary>Its pictures and fonts are read while the first scene is made.</summary>
    [StartupHook(StartupPhase.BeforeFirstScene)]
    static void ReadAhead() => s_readAhead = Resources.LoadAsync(TemplatePath);

    public static void Open(ElementMask mask, float progress, string? textOverride, Color? barColor) => sharedInstance.OpenWindow(mask, progress, textOverride, barColor);

    public static void Close()
    {
        SimpleProgressUI? ui = _UI;
        _UI = null;
        if (ui?.root == null) return;
        EngineObject.Destroy(ui.root);
        StartClock.Mark("the game in sight");
    }

    public static void Reset()
    {
        if (!isOpened) return;
        _UI!.ResetTimers();
        if (_UI._progressor != null) _UI._progressor.fillAmount = 0;
        _UI.Show("");
    }

    /// <summary>A screen that is built now begins at 0 with the usual text; both arguments are for one that is open already.</summary>
    public override void OpenWindow(ElementMask mask, float progress, string? textOverride, Color? barColor)
    {
        if (root != null)
        {
            ActiveElements(mask, progress, textOverride, barColor ?? BarColor_x);
            return;
        }
        try
        {
            s_readAhead?.Finish();
            if (Resources.Load<GameObject>(TemplatePath) is { } template) Build(template, mask, barColor ?? BarColor_x);
        }
        finally
        {
            s_readAhead = null;
            ActiveElements(mask, 0, null, null);
        }
    }

    internal void Build(GameObject template, ElementMask mask, Color barColor)
    {
        root = EngineObject.Instantiate(template);
        root.name = "[SimpleProgressUI]";
        EngineObject.DontDestroyOnLoad(root);
        Transform? screen = root.transform.Find(TemplateRoot);
        FindElements(screen != null ? screen : root.transform);
        if (_progressor != null) _progressor.color = barColor;
        if (version != null) version.text = $"Version: {PatchSystem.GetAppVersion()}-?";
        ResetTimers();
        EngineUtils.RequireComponent<BehaviourCallback_Update>(root)!.onUpdate += _ => Tick();
        if ((mask & ElementMask.FixAppButtom) == 0 || fixButton == null) return;
        fixButton.onClick.RemoveAllListeners();
        fixButton.onClick.AddListener(() => EngineAPIWrapper.Application.Reboot(true));
    }

    void FindElements(Transform screen)
    {
        (background, logo, textGroup, fixGroup, tips) = (screen.Find("BG"), screen.Find("Logo"), screen.Find("Text"), screen.Find("Fix"), screen.Find("Tips"));
        text = Find<Text>(screen, "Text/Value");
        _progressor = Find<Image>(screen, "Text/Progressor");
        if (_progressor == null) _progressor = Find<Image>(screen, "Progress/Fill");
        version = Find<Text>(screen, "Version");
        fixButton = Find<Button>(screen, "Fix/Button");
        if (tips == null) return;
        tipsText = tips.GetComponentInChildren<Text>(true);
        if (tipsText != null) tipsText.text = "";
    }

    static T? Find<T>(Transform screen, string path) where T : Component
    {
        Transform? place = screen.Find(path);
        return place != null ? place.GetComponent<T>() : null;
    }

    void ActiveElements(ElementMask mask, float progress, string? textOverride, Color? barColor)
    {
        Activate(textGroup, ElementMask.Text);
        Activate(_progressor, ElementMask.ProgressBar);
        Activate(version, ElementMask.Version);
        Activate(background, ElementMask.Background);
        Activate(logo, ElementMask.Logo);
        Activate(tips, ElementMask.Tips);
        Activate(fixGroup, ElementMask.FixAppButtom);
        if (_progressor != null)
        {
            _progressor.fillAmount = Math.Clamp(progress, 0, 1);
            if (barColor is { } color) _progressor.color = color;
        }
        Show(LoadingText.Translate(string.IsNullOrEmpty(textOverride) ? InstallingText : textOverride));

        void Activate(Component? element, ElementMask bit)
        {
            if (element != null) element.gameObject.SetActive((mask & bit) != 0);
        }
    }

    void Show(string raw)
    {
        _rawText = raw;
        if (text != null) text.text = raw.TrimEnd('\0');
    }
}
