// A card that loses its colours and takes on another one.
uniform vec4 _Color = vec4(1.0);
uniform float _Desaturation;

vec4 tinted(vec4 c)
{
    float grey = dot(c.rgb, vec3(0.3, 0.59, 0.11));
    return vec4(mix(c.rgb, vec3(grey), _Desaturation) * _Color.rgb, c.a) * _Color.a;
}

#pass Main
vec4 shade() { return tinted(texture(_MainTex, uv0.xy) * vec4(colour.rgb * colour.a, colour.a)); }

#pass Letters
vec4 shade()
{
    vec2 cover = texture(_MainTex, uv0.xy).rg;
    vec4 outline = vec4(tint.rgb, 1.0) * tint.a * cover.g;
    vec4 fill = vec4(colour.rgb, 1.0) * cover.r;
    return tinted((fill + outline * (1.0 - fill.a)) * colour.a);
}
