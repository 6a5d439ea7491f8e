using System;
using System.Collections;

namespace Engine.Tests;

public class SteadyFrameTests
{
    sealed class Mover : Behaviour
    {
        IEnumerator Start()
        {
            while (true) yield return null;
        }

        void Update() => transform.localPosition += new Vector3(0, 0, Time.deltaTime);
        void Tick() { }
        void OnEnable() => InvokeRepeating("Tick", 0, 0.1f);
    }

    /// <summary>Turns, changes its text, and touches and leaves a box and a mesh.</summary>
    sealed class Busy : Behaviour
    {
        static readonly string[] s_texts = ["1 <b>coin</b>", "22 coins", "333 <color=#FF8800>coins</color>"];

        internal global::Engine.Text? Text;
        internal Image? Bar;
        internal int Heard;
        int _frame;

        void Update()
        {
            transform.localPosition = new Vector3(_frame++ % 40 * 0.1f, 0, 10);
            Text!.text = s_texts[_frame % s_texts.Length];
            Bar!.fillAmount = _frame % 10 * 0.1f;
            if (Physics.Raycast(Vector3.zero, Vector3.forward)) Heard++;
        }

        void OnTriggerEnter(Collider other) => Heard++;
        void OnTriggerStay(Collider other) => Heard++;
        void OnCollisionStay(Collision other) => Heard++;
    }

    [Fact]
    public void It_allocates_nothing()
    {
        var root = new GameObject("steady");
        for (int i = 0; i < 20; i++) root.AddComponent<Mover>();
        long allocated = Measure();
        EngineObject.DestroyImmediate(root);
        Assert.Equal(0, allocated);
    }

    [Fact]
    public void Sounds_colliders_animations_particles_and_texts_allocate_nothing()
    {
        using var stage = new Stage();
        stage.AddCamera();
        stage.Add<AudioListener>();
        Busy busy = stage.Add<Busy>("busy");
        busy.gameObject.AddComponent<SphereCollider>();
        stage.Add<BoxCollider>("trigger").isTrigger = true;
        stage.Add<MeshCollider>("mesh").sharedMesh = BuiltinMeshes.Cube;
        foreach (string name in new[] { "trigger", "mesh" }) GameObject.Find(name)!.transform.position = new Vector3(2, 0, 10);
        busy.Text = UiStage.Add<global::Engine.Text>(stage.Add<Canvas>().transform, "text", new Vector2(200, 40));
        busy.Text.font = UiStage.Font;
        busy.Bar = UiStage.Add<Image>(busy.Text.transform.parent!, "bar", new Vector2(200, 10));
        busy.Bar.gameObject.AddComponent<RectMask>();

        var sound = busy.gameObject.AddComponent<AudioSource>();
        (sound.clip, sound.loop, sound.spatialBlend) = (AudioClip.Create("tone", new float[4800], 1, 48000), true, 1);
        sound.Play();
        var clip = new AnimationClip { name = "turn", wrapMode = WrapMode.Loop, events = [new AnimationEvent { time = 0.1f, function = "Nobody" }] };
        clip.SetCurve("", typeof(Transform), "localScale.x", AnimationCurve.Linear(0, 1, 0.5f, 2));
        var animation = busy.gameObject.AddComponent<Animation>();
        animation.clip = clip;
        animation.Play();
        var controller = new AnimatorController();
        var layer = new AnimatorLayer();
        layer.States.AddRange([new AnimatorStateData("there", clip, 1, true), new AnimatorStateData("back", clip, -1, true)]);
        layer.Transitions.AddRange([new AnimatorTransition(0, 1, 2, 0.1f, []),
            new AnimatorTransition(1, 0, null, 0.1f, [new AnimatorCondition("never", '=', 0)])]);
        controller.Layers.Add(layer);
        stage.Add<Animator>().controller = controller;

        var material = new Material(Stage.MakeShader());
        var particles = stage.Add<ParticleSystem>();
        particles.transform.position = new Vector3(0, 0, 10);
        (particles.main.startLifetime, particles.colorOverLifetime.enabled, particles.sizeOverLifetime.enabled) = (0.5f, true, true);
        (particles.noise.enabled, particles.sizeBySpeed.enabled, particles.velocityOverLifetime.enabled, particles.textureSheetAnimation.enabled) =
            (true, true, true, true);
        particles.GetComponent<ParticleSystemRenderer>()!.sharedMaterial = material;
        var trail = busy.gameObject.AddComponent<TrailRenderer>();
        (trail.sharedMaterial, trail.time) = (material, 0.3f);

        long allocated = Measure();
        Assert.True(sound.isPlaying && animation.isPlaying && particles.particleCount > 0 && busy.Heard > 700);
        Assert.Equal(0, allocated);
    }

    static long Measure()
    {
        var host = TestHost.Get();
        Run(200);
        long before = GC.GetAllocatedBytesForCurrentThread();
        Run(600);
        return GC.GetAllocatedBytesForCurrentThread() - before;

        void Run(int frames)
        {
            for (int i = 0; i < frames; i++)
            {
                host.Step(1 / 60.0);
                // The headless device keeps a record of all that it drew.
                Stage.Device.ForgetDraws();
            }
        }
    }
}
