// Muddy water: brown where one looks into it, and the sky lies on it from farther off. color.a says how deep it is.
void main() {
  vec2 at = world.xz;
  vec3 up = normalize(vec3(Wave(at.x * .21 + at.y * .13 + eye.w * .07), 60, Wave(at.y * .19 - at.x * .11 - eye.w * .06)));
  vec3 to = normalize(world - eye.xyz);
  float grazing = 1. - max(dot(-to, up), 0.);
  float mirror = .02 + .42 * grazing * grazing * grazing;
  result = vec4(Hazy(mix(Lit(color.rgb, 1.), Reflection(reflect(to, up), .1), mirror)), smoothstep(.2, .5, color.a));
}
