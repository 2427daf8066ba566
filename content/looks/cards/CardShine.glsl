// The light on rare printings. uv1 is the place on the card, from its lower left corner; what is dark, such as outlines, stays dark.
// _Rainbow: how much the colours of the night play over it. _Glow: a light that rises, its alpha how strong. _Gleam: the bright band.
uniform float _CardTime;
uniform float _Rainbow = 0.55;
uniform vec4 _Glow = vec4(0.0);
uniform float _Gleam = 0.6;

float band(float at, float from, float to) { return step(from, at) * step(at, to); }

vec4 shade()
{
    vec4 c = texture(_MainTex, uv0.xy) * vec4(colour.rgb * colour.a, colour.a);
    float bright = max(c.r, max(c.g, c.b)) / max(c.a, 0.001);
    // What is to be read keeps its calm.
    float paper = band(uv1.x, 0.067, 0.933) * band(uv1.y, 0.074, 0.362);
    float takes = smoothstep(0.22, 0.55, bright) * c.a * (1.0 - 0.85 * paper);
    float across = uv1.x + 0.4 * uv1.y;
    // Flat stripes, like cut foil.
    float stripe = floor((across * 1.6 - _CardTime * 0.12) * 9.0) / 9.0;
    vec3 hues = 0.62 + 0.38 * cos(6.2832 * (stripe + vec3(0.0, 0.33, 0.67)));
    vec3 lit = mix(c.rgb, 0.6 * c.rgb + 0.66 * hues * c.a * bright, _Rainbow * takes);
    float rise = 0.5 + 0.5 * sin(6.2832 * (uv1.y * 1.3 + 0.08 * sin(uv1.x * 9.0) - _CardTime * 0.22));
    lit = mix(lit, _Glow.rgb * c.a, _Glow.a * takes * step(0.5, rise) * (0.45 + 0.55 * step(0.82, rise)));
    float sweep = fract(_CardTime * 0.28) * 3.2 - 0.5;
    float gleam = band(across - sweep, 0.0, 0.11) + band(across - sweep, 0.15, 0.18);
    return vec4(mix(lit, vec3(1.0, 0.98, 0.92) * c.a, _Gleam * gleam * takes), c.a);
}
