// Light through a tear. A picture that fades outwards opens from its middle while _Mask goes from 0 to 1; the last of _TilingParams is
// how bright it is.
uniform float _Mask = 1.0;
uniform vec4 _TilingParams = vec4(1.0, 1.0, 0.0, 1.0);

vec4 shade()
{
    vec4 c = texture(_MainTex, uv0.xy);
    return c * smoothstep(1.0 - _Mask, 1.08 - _Mask, c.a) * vec4(colour.rgb * colour.a, colour.a) * _TilingParams.w;
}
