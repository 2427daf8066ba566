// The night behind a screen, from one colour above to another below.
uniform vec4 _Color1 = vec4(0.059, 0.047, 0.149, 0.66);
uniform vec4 _Color2 = vec4(0.059, 0.047, 0.149, 0.66);

vec4 shade()
{
    vec4 night = mix(_Color2, _Color1, uv0.y);
    return vec4(night.rgb, 1.0) * night.a * colour.a;
}
