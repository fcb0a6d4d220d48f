#include "engine/base/NameRules.h"

#include <unicode/uchar.h>
#include <unicode/uniset.h>
#include <unicode/unistr.h>
#include <unicode/uspoof.h>

#include "engine/base/Text.h"
#include "engine/base/Utf8.h"

namespace engine {

using icu::UnicodeString;

static UnicodeString ToIcu(std::string_view text) {
  return UnicodeString::fromUTF8({text.data(), static_cast<int32_t>(text.size())});
}

// ICU recommends letters, digits and "_" of all living languages. Real names need more.
static constexpr const char16_t* ALSO_IN_NAMES =
    u" '\u2019-"
    u"\u2018\u02BB\u02BC"                    // O‘ktam, of Uzbekistan; Ukrainian
    u"\u00B7"                                // Marcel·lí, of Catalonia
    u"\u0253\u0254\u0256\u0257\u025B\u0263"  // Kɔjo: West Africa
    u"\u0272\u028B\u0199\u01B4\u0181\u0186"
    u"\u0189\u018A\u0190\u0194\u019D\u01B2\u0198\u01B3"
    u"\u0587"         // in most Armenian names
    u"\u05F3\u05F4"   // Hebrew
    u"\u0E33\u0EB3"   // Thai, Lao
    u"\u0F0B"         // between all syllables of Tibetan
    u"\u200C\u200D"   // Persian, Kurdish and Sinhala letters need them to be written rightly
    u"\u30FB\u3000";  // Japanese

// Since version 78 it leaves out what is rare: most ideographs, many accents, and letters of smaller peoples.
static constexpr const char16_t* RARE_IN_NAMES =
    u"[[:Unified_Ideograph:][[:L:]&[:NFKC_QC=Y:]"
    u"&[[:NFD_QC=N:][:Bopomofo:][:Ethiopic:][:Hebrew:][:Myanmar:][:Tibetan:]]]]";

static icu::LocalUSpoofCheckerPointer MakeRules() {
  UErrorCode error = U_ZERO_ERROR;
  icu::LocalUSpoofCheckerPointer rules(uspoof_open(&error));
  icu::UnicodeSet allowed;
  allowed.addAll(*uspoof_getRecommendedUnicodeSet(&error)).addAll(UnicodeString(ALSO_IN_NAMES));
  allowed.addAll(icu::UnicodeSet(RARE_IN_NAMES, error));
  uspoof_setAllowedUnicodeSet(rules.getAlias(), &allowed, &error);
  uspoof_setRestrictionLevel(rules.getAlias(), USPOOF_SINGLE_SCRIPT_RESTRICTIVE);  // Japanese counts as one script
  return rules;
}

NameFault FindNameFault(std::string_view name) {
  static const icu::LocalUSpoofCheckerPointer rules = MakeRules();
  const UnicodeString letters = ToIcu(name);
  if (letters.isEmpty()) return NameFault::None;
  UErrorCode error = U_ZERO_ERROR;
  const int32_t found = uspoof_checkUnicodeString(rules.getAlias(), letters, nullptr, &error);
  if (U_FAILURE(error) || (found & ~USPOOF_RESTRICTION_LEVEL)) return NameFault::Sign;
  if (found) return NameFault::Alphabets;
  // In many languages the last letter bears marks, which are characters of their own.
  const UChar32 last = letters.char32At(letters.length() - 1);
  const bool endsWithLetter = u_isalnum(last) || (U_GET_GC_MASK(last) & (U_GC_M_MASK | U_GC_CF_MASK));
  return u_isalnum(letters.char32At(0)) && endsWithLetter ? NameFault::None : NameFault::Ends;
}

std::string ConfusableSkeleton(std::string_view name) {
  static const icu::LocalUSpoofCheckerPointer looks = [] {
    UErrorCode error = U_ZERO_ERROR;
    return icu::LocalUSpoofCheckerPointer(uspoof_open(&error));
  }();
  UErrorCode error = U_ZERO_ERROR;
  UnicodeString look;
  uspoof_getSkeletonUnicodeString(looks.getAlias(), 0, ToIcu(name), look, &error);
  struct Same {
    const char16_t *seen, *as;
  };
  for (const auto& [seen, as] : {Same{u"'", u""},
                                 {u"\u200C", u""},
                                 {u"\u200D", u""},  // invisible
                                 {u"_", u" "},
                                 {u"\u3000", u" "},
                                 {u"L", u"\1"}})  // capital I's are small l's by now: Iara would look like Lara
    look.findAndReplace(seen, as);
  std::string text;
  return look.foldCase().toUTF8String(text);
}

bool AreConfusable(std::string_view a, std::string_view b) {
  const auto folded = [](std::string_view name) { return FoldCase(Replace(name, "_", " ")); };
  return folded(a) == folded(b) || ConfusableSkeleton(a) == ConfusableSkeleton(b);
}

}  // namespace engine
