// Like the scenery, but it only comes to light with it: the board is laid in the dark, and a seam without cells would hang there alone.
uniform vec4 _ColorModifier = vec4(1.0);
uniform float _ShaderIntensity = 1.0;

vec4 shade()
{
    vec4 c = texture(_MainTex, uv0.xy) * vec4(colour.rgb * colour.a, colour.a);
    return vec4(c.rgb * _ColorModifier.rgb, c.a) * _ColorModifier.a * _ShaderIntensity;
}
