// Red is the letter, green the letter with its outline. Without an outline the second colour has no alpha.
vec4 shade()
{
    vec2 cover = texture(_MainTex, uv0.xy).rg;
    vec4 outline = vec4(tint.rgb, 1.0) * tint.a * cover.g;
    vec4 fill = vec4(colour.rgb, 1.0) * cover.r;
    return (fill + outline * (1.0 - fill.a)) * colour.a;
}
