// What stands behind a fight: dimmed while targets are chosen, and dark until the curtain is up.
uniform vec4 _ColorModifier = vec4(1.0);
uniform float _ShaderIntensity = 1.0;

vec4 shade()
{
    vec4 c = texture(_MainTex, uv0.xy) * vec4(colour.rgb * colour.a, colour.a);
    return vec4(c.rgb * _ColorModifier.rgb * mix(0.25, 1.0, _ShaderIntensity), c.a) * _ColorModifier.a;
}
