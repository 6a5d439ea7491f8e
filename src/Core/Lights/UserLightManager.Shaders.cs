/*
 * Keeps the shader values of up to eight lights and sends them as global uniforms.
 * ResetShaderUniforms blackens the slots, Stage fills one slot for each light, and
 * CommitShaderUniforms uploads everything, looking up the property ids on first use. Staging alone
 * changes nothing on screen until the next commit.
 */
using System;
using Engine;

namespace Morvek.Gfx;

partial class UserLightManager
{
    public static int _User_4LightPosX0, _User_4LightPosY0, _User_4LightPosZ0, _User_4LightAtten0, _User_4LightPosX1, _User_4LightPosY1, _User_4LightPosZ1, _User_4LightAtten1,
        _User_LightColor, _User_LightCount;

    // One component for each of four lights.
    Vector4 m_User_4LightPosX0, m_User_4LightPosY0, m_User_4LightPosZ0, m_User_4LightAtten0, m_User_4LightPosX1, m_User_4LightPosY1, m_User_4LightPosZ1, m_User_4LightAtten1;
    /// <summary>
    /// Indexed by slot, unlike the positions, which are split by axis into two groups of four.
    /// </summary>
    readonly Vector4[] m_User_LightColor = new Vector4[8];
    int m_User_LightCount;

    public static float LightAtten(Light light) => LightColors.QuadraticFactor(LightAttenFactor, light.range);
    /// <summary>
    /// Gives 1 at the light itself and falls with the squared distance: with a factor of 0.25 and a
    /// squared distance of 4 it is 1 / (0.25 * 4 + 1) = 0.5.
    /// </summary>
    public static float LightDistanceAtten(Light light, float distanceSq) => 1 / (LightAtten(light) * distanceSq + 1);

    public static void CheckInitPropertyToIDs()
    {
        // The first id stands for all of them: 0 means that none was looked up yet, so they have
        // to be set together.
        if (_User_4LightPosX0 != 0) return;
        _User_4LightPosX0 = Shader.PropertyToID("_User_4LightPosX0");
        _User_4LightPosY0 = Shader.PropertyToID("_User_4LightPosY0");
        _User_4LightPosZ0 = Shader.PropertyToID("_User_4LightPosZ0");
        _User_4LightAtten0 = Shader.PropertyToID("_User_4LightAtten0");
        _User_4LightPosX1 = Shader.PropertyToID("_User_4LightPosX1");
        _User_4LightPosY1 = Shader.PropertyToID("_User_4LightPosY1");
        _User_4LightPosZ1 = Shader.PropertyToID("_User_4LightPosZ1");
        _User_4LightAtten1 = Shader.PropertyToID("_User_4LightAtten1");
        _User_LightColor = Shader.PropertyToID("_User_LightColor");
        _User_LightCount = Shader.PropertyToID("_User_LightCount");
    }

    public void CommitShaderUniforms()
    {
        CheckInitPropertyToIDs();
        Shader.SetGlobalInt(_User_LightCount, m_User_LightCount);
        Shader.SetGlobalVector(_User_4LightPosX0, m_User_4LightPosX0);
        Shader.SetGlobalVector(_User_4LightPosY0, m_User_4LightPosY0);
        Shader.SetGlobalVector(_User_4LightPosZ0, m_User_4LightPosZ0);
        Shader.SetGlobalVector(_User_4LightAtten0, m_User_4LightAtten0);
        Shader.SetGlobalVector(_User_4LightPosX1, m_User_4LightPosX1);
        Shader.SetGlobalVector(_User_4LightPosY1, m_User_4LightPosY1);
        Shader.SetGlobalVector(_User_4LightPosZ1, m_User_4LightPosZ1);
        Shader.SetGlobalVector(_User_4LightAtten1, m_User_4LightAtten1);
        Shader.SetGlobalVectorArray(_User_LightColor, m_User_LightColor);
    }

    /// <summary>Lights that light nothing. Their number stays.</summary>
    public void ResetShaderUniforms()
    {
        m_User_4LightPosX0 = m_User_4LightPosY0 = m_User_4LightPosZ0 = m_User_4LightPosX1 = m_User_4LightPosY1 = m_User_4LightPosZ1 = default;
        // An attenuation of 1 is harmless here, since the colours are cleared as well and a black
        // light adds nothing.
        m_User_4LightAtten0 = m_User_4LightAtten1 = new Vector4(1, 1, 1, 1);
        Array.Clear(m_User_LightColor);
    }

    /// <summary>
    /// Expects a slot from 0 to 7; a higher one would overrun the colour array.
    /// </summary>
    void Stage(int slot, Light light, float fade)
    {
        Vector3 place = light.transform.position;
        float atten = LightAtten(light);
        int part = slot % 4;
        // Slot 6 gives part 2 and goes into the third component of the second group.
        if (slot < 4) (m_User_4LightPosX0[part], m_User_4LightPosY0[part], m_User_4LightPosZ0[part], m_User_4LightAtten0[part]) = (place.x, place.y, place.z, atten);
        else (m_User_4LightPosX1[part], m_User_4LightPosY1[part], m_User_4LightPosZ1[part], m_User_4LightAtten1[part]) = (place.x, place.y, place.z, atten);
        // The fade works through the intensity only, so position and attenuation stay the same
        // while a light dims.
        float intensity = light.intensity * fade;
        Color color = LightColors.Scale(light.color, intensity, intensity);
        m_User_LightColor[slot] = new Vector4(color.r, color.g, color.b, color.a);
    }
}
