// Polished metal. The grey parts of a shape mirror what is around them, as far as "_Polish" says (0..1); the coloured ones
// are its leather, cloth and wood and stay dull.
//
// What a smith has refined gleams: its edges shine in the colour "_Gleam", and again and again a light runs over it.
uniform float _Polish;
uniform vec3 _Gleam;
void main() {
  vec4 own = vec4(color.rgb, 1) * materialColor;
  if (hasTexture) own *= texture(mainTexture, texCoord);
  float most = max(own.r, max(own.g, own.b)), least = min(own.r, min(own.g, own.b));
  float polish = _Polish * (1. - smoothstep(.15, .4, (most - least) / max(most, .01))) * color.a;

  vec3 to = normalize(world - eye.xyz), up = normalize(normal);
  vec3 back = reflect(to, up);
  vec3 lit = Lit(own.rgb, color.a);
  vec3 mirrored = lit * Reflection(back, .4) * 1.7;  // as bright as before, all in all
  vec3 glint = sunLight.rgb * pow(max(dot(back, sunWay.xyz), 0.), 40.) * polish;
  float edge = pow(max(1. - abs(dot(to, up)), 0.), 3.);
  float light = pow(max(sin(dot(world, vec3(1.2, 3, .8)) - eye.w * 2.2), 0.), 40.);
  result = vec4(Hazy(mix(lit, mirrored, polish) + glint + _Gleam * (edge + light) + emission), own.a);
}
