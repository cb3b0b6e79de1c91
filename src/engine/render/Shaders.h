#pragma once

// The one shader of the game, compiled in the variants that a picture needs:
//   TEXTURES  how many pictures a call binds
//   GLYPHS    whether any is a distance field; FILL: whether glyphs show a picture
//   EFFECTS   whether any picture is not drawn as painted
//   CLIPS     how many areas cut; MASK0 ... MASK3: which of them have a picture
namespace Quorvel::Shaders {

inline constexpr const char* Vertex = R"(
attribute vec3 position;
attribute vec2 uv;
attribute vec4 color;
attribute vec4 effect;
uniform mat4 toClip;
varying vec2 pictureUv;
varying vec4 tint;
varying vec4 how;
#if CLIPS > 0
uniform mat4 clipAreas[CLIPS];
varying vec2 clipPlaces[CLIPS];
#endif
#if FILL
uniform mat4 fillArea;
varying vec2 fillPlace;
#endif
void main() {
  vec4 world = vec4(position, 1.0);
  gl_Position = toClip * world;
  pictureUv = uv;
  tint = vec4(color.rgb * color.a, color.a);
  how = effect;
#if CLIPS > 0
  for (int i = 0; i < CLIPS; ++i) clipPlaces[i] = (clipAreas[i] * world).xy;
#endif
#if FILL
  fillPlace = (fillArea * world).xy;
#endif
}
)";

inline constexpr const char* Fragment = R"(
#if GLYPHS
#extension GL_OES_standard_derivatives : enable
#endif
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
uniform sampler2D pictures[TEXTURES];
varying vec2 pictureUv;
varying vec4 tint;
varying vec4 how;
#if CLIPS > 0
varying vec2 clipPlaces[CLIPS];
uniform vec4 maskUvs[CLIPS];
uniform sampler2D masks[CLIPS];
#endif
#if FILL
varying vec2 fillPlace;
uniform vec4 fillUv;
uniform sampler2D fillPicture;
#endif

vec4 Picture() {
#if TEXTURES > 1
  if (how.w > 0.5) {
#if TEXTURES > 2
    if (how.w > 1.5) {
#if TEXTURES > 3
      if (how.w > 2.5) return texture2D(pictures[3], pictureUv);
#endif
      return texture2D(pictures[2], pictureUv);
    }
#endif
    return texture2D(pictures[1], pictureUv);
  }
#endif
  return texture2D(pictures[0], pictureUv);
}

#if CLIPS > 0
float Inside(vec2 place) {
  return step(max(abs(place.x), abs(place.y)), 1.0);
}
float Masked(sampler2D mask, vec4 uv, vec2 place) {
  return texture2D(mask, mix(uv.xy, uv.zw, clamp(place * 0.5 + 0.5, 0.0, 1.0))).a;
}
#endif

void main() {
  vec4 color = Picture();
#if GLYPHS
  if (how.z > 1.5) {
    float distance = color.a;
    float edge = 0.5 + how.x / 254.0;
    float rim = max(fwidth(distance) * 0.75, how.y / 254.0) + 0.0001;
    color = tint * smoothstep(edge - rim, edge + rim, distance);
#if FILL
    color *= texture2D(fillPicture, mix(fillUv.xy, fillUv.zw, clamp(fillPlace * 0.5 + 0.5, 0.0, 1.0)));
#endif
  } else
#endif
  {
    color *= tint;
#if EFFECTS
    float grey = dot(color.rgb, vec3(0.299, 0.587, 0.114));
    color.rgb = clamp(mix(vec3(grey), color.rgb, 1.0 + how.x / 64.0) * (1.0 + how.y / 64.0), 0.0, color.a);
    if (how.z > 0.5) color.a = 0.0;
#endif
  }
#if CLIPS > 0
  color *= Inside(clipPlaces[0]);
#if MASK0
  color *= Masked(masks[0], maskUvs[0], clipPlaces[0]);
#endif
#endif
#if CLIPS > 1
  color *= Inside(clipPlaces[1]);
#if MASK1
  color *= Masked(masks[1], maskUvs[1], clipPlaces[1]);
#endif
#endif
#if CLIPS > 2
  color *= Inside(clipPlaces[2]);
#if MASK2
  color *= Masked(masks[2], maskUvs[2], clipPlaces[2]);
#endif
#endif
#if CLIPS > 3
  color *= Inside(clipPlaces[3]);
#if MASK3
  color *= Masked(masks[3], maskUvs[3], clipPlaces[3]);
#endif
#endif
  gl_FragColor = color;
}
)";

}  // namespace Quorvel::Shaders
