// Mixes each pixel with those round it, which lie in the shape of the pass; _Param.x is how far it reaches, in pixels.
uniform vec4 _Param = vec4(2.0, 0.0, 0.0, 0.0);

vec4 near(float x, float y) { return texture(_MainTex, uv0.xy + vec2(x, y) * _Param.x / vec2(textureSize(_MainTex, 0))); }

vec4 upright() { return near(-1.0, 0.0) + near(1.0, 0.0) + near(0.0, -1.0) + near(0.0, 1.0); }

vec4 slanted(float far) { return near(-far, -far) + near(far, -far) + near(-far, far) + near(far, far); }

#pass diamond
vec4 shade() { return (near(0.0, 0.0) + upright() + slanted(0.5)) / 9.0; }

#pass square
vec4 shade() { return (near(0.0, 0.0) + upright() + slanted(1.0)) / 9.0; }

#pass line
vec4 shade() { return (near(-1.0, 0.0) + near(-0.5, 0.0) + near(0.0, 0.0) + near(0.5, 0.0) + near(1.0, 0.0)) / 5.0; }

#pass cross
vec4 shade() { return (near(0.0, 0.0) + upright()) / 5.0; }
