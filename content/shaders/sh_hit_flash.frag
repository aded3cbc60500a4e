#version 330 core
// Turns whatever was just hit red, keeping its shape and some of its shading.
uniform sampler2D sk_BaseTexture;
in vec4 colour;
in vec2 texcoord;
out vec4 pixel;

void main() {
    vec4 base = texture(sk_BaseTexture, texcoord) * colour;
    pixel = vec4(mix(base.rgb, vec3(1.0, 0.15, 0.1), 0.55), base.a);
}
