// A slanted band of light that crosses a picture of its own texture while _Anim goes from 0 to 1. The second place, which may be
// zoomed, says where the band is.
uniform float _Anim;
uniform vec4 _MainColor = vec4(1.0, 0.95, 0.84, 0.75);

vec4 shade()
{
    vec4 c = texture(_MainTex, uv0.xy) * vec4(colour.rgb * colour.a, colour.a);
    float across = mix(-0.1, 1.4, _Anim);
    float lit = step(abs(uv1.x + 0.3 * uv1.y - across), 0.1) * _MainColor.a;
    return vec4(mix(c.rgb, _MainColor.rgb * c.a, lit), c.a);
}
