// Still water: the world in it, a little of the ground, and the sun on small waves. color.a says how deep it is.
void main() {
  vec2 at = world.xz;
  float t = eye.w;
  vec2 tilt = vec2(Wave(at.x * .33 + at.y * .18 + t * .21) + .6 * Wave(at.x * .75 - at.y * .49 - t * .33),
                   Wave(at.y * .41 - at.x * .22 - t * .18) + .6 * Wave(at.y * .84 + at.x * .35 + t * .3)) * .035;
  vec3 wave = normalize(vec3(tilt.x, 1, tilt.y));
  vec3 way = world - eye.xyz;
  float distance = length(way);
  vec3 to = way / distance;
  vec3 back = reflect(to, wave);
  float grazing = 1. - max(dot(-to, wave), 0.);
  float mirror = .06 + .7 * grazing * grazing * grazing;
  tilt *= 8. / (20. + distance);  // or else nothing can be recognised
  vec3 calm = reflect(to, normalize(vec3(tilt.x, 1, tilt.y)));
  vec3 around = Reflection(vec3(calm.x, abs(calm.y), calm.z), 0.);

  vec3 light = sqrt(skyLight.rgb + sunLight.rgb * max(sunWay.y, 0.) * mix(.5, 1., Sunshine()) + LampLight(world, wave, groundLight.w));
  vec3 water = mix(vec3(.35, .66, .62), vec3(.08, .3, .42), smoothstep(0., .8, color.a)) * light;
  if (to.y > 0.) { result = vec4(Hazy(water), .7); return; }  // from below
  float glint = pow(max(dot(back, sunWay.xyz), 0.), 220.) * sunWay.y;
  float foam = .5 - .5 * smoothstep(0., .05 + .02 * Wave(t * .19 + (at.x + at.y) * .16), color.a);
  vec3 seen = mix(water, around, mirror) + sunLight.rgb * glint + foam * light * light * .7;
  result = vec4(Hazy(seen), clamp(.45 + color.a * .8 + mirror * .6 + foam, 0., 1.) * smoothstep(0., .03, color.a));
}
