#version 330 core
// Whatever was just hit blushes: greys turn to a pale red, and the dark lights up a little. However fast a gun
// fires at a large target, that is no flicker: the luminance of no colour changes by a tenth, and pure red stays
// as it is.
uniform sampler2D sk_BaseTexture;
in vec4 colour;
in vec2 texcoord;
out vec4 pixel;

void main() {
    vec4 base = texture(sk_BaseTexture, texcoord) * colour;
    vec3 light = pow(base.rgb, vec3(2.2));
    float grey = min(light.r, min(light.g, light.b));
    light += grey * vec3(0.3, -0.14, -0.14) + (1.0 - light.r) * vec3(0.11, 0.05, 0.05);
    pixel = vec4(pow(clamp(light, 0.0, 1.0), vec3(1.0 / 2.2)), base.a);
}
