// Changes the colours of a whole picture, blurs or sharpens it and darkens its corners. At "_Contrast" 1, "_Saturation" 1,
// "_Brightness" 0.5 and everything else 0 it stays as it is.
in vec2 texCoord;
out vec4 result;
uniform sampler2D mainTexture;
uniform sampler2D _MaskTex;  // where the picture is blurred
uniform vec4 _Color;
uniform vec4 _HueVector;     // the colours turn about it
uniform float _HueCos, _HueSin, _Contrast, _Brightness, _Saturation, _Exposure, _Gamma, _CentralFactor, _SideFactor, _Blur, _Vignette;

vec3 Neighbours(float reach) {
  vec2 step = reach * pictureSize.zw;
  return texture(mainTexture, texCoord + vec2(step.x, 0)).rgb + texture(mainTexture, texCoord - vec2(step.x, 0)).rgb +
         texture(mainTexture, texCoord + vec2(0, step.y)).rgb + texture(mainTexture, texCoord - vec2(0, step.y)).rgb;
}

void main() {
  vec3 color = texture(mainTexture, texCoord).rgb;
#ifdef SHARPEN
  color = color * _CentralFactor - Neighbours(1.) * _SideFactor;
#endif
#ifdef BLUR
  vec3 soft = (color + Neighbours(1.5 + _Blur * 3.) + Neighbours(3. + _Blur * 6.)) / 9.;
  color = mix(color, soft, min(_Blur * 2., 1.) * texture(_MaskTex, texCoord).r);
#endif
  vec3 axis = _HueVector.xyz;
  color = color * _HueCos + cross(axis, color) * _HueSin + axis * dot(axis, color) * (1. - _HueCos);
  color = (color - .5) * _Contrast + _Brightness;
  color = mix(vec3(dot(color, vec3(.3, .59, .11))), color, _Saturation);
  color = pow(max(color * exp2(_Exposure), 0.), vec3(1. - _Gamma * .5));
  vec2 out_ = texCoord - .5;
  color *= 1. - dot(out_, out_) * _Vignette;
  result = vec4(color * _Color.rgb, 1);
}
