// A soft slanted band of light that crosses a rectangle while _Anim goes from 0 to 1.
uniform float _Anim;

vec4 shade()
{
    float across = mix(-0.3, 1.5, _Anim);
    float lit = 1.0 - smoothstep(0.04, 0.12, abs(uv0.x + 0.3 * uv0.y - across));
    return vec4(colour.rgb, 1.0) * colour.a * lit;
}
