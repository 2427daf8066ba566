// The picture times the colour, blended towards the tint by the tint's alpha.
vec4 shade()
{
    vec4 c = texture(_MainTex, uv0.xy) * vec4(colour.rgb * colour.a, colour.a);
    return vec4(mix(c.rgb, tint.rgb * c.a, tint.a), c.a);
}
