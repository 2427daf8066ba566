// The picture times the colour, blended towards the tint by the tint's alpha.
uniform vec2 _MainTex_Offset;
#ifdef EXTERNAL_ALPHA
uniform sampler2D _AlphaTex;
uniform float _EnableExternalAlpha;
#endif

vec4 shade()
{
    vec2 at = uv0.xy + vec2(_MainTex_Offset.x, -_MainTex_Offset.y); // offsets count upwards
    vec4 c = texture(_MainTex, at);
#ifdef EXTERNAL_ALPHA
    if (_EnableExternalAlpha > 0.5)
        c = vec4(c.rgb, 1.0) * texture(_AlphaTex, at).r;
#endif
#ifdef COLOURED
    c *= vec4(colour.rgb * colour.a, colour.a);
#endif
#ifdef TINTED
    c.rgb = mix(c.rgb, tint.rgb * c.a, tint.a);
#endif
    return c;
}
