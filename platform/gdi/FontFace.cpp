#include "platform/gdi/FontFace.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/AString.h"
#include "platform/gdi/Device.h"
#include <algorithm>
#include <array>
#include <atomic>
#include <bit>
#include <cmath>
#include <cstdio>
#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include <map>
#include <memory>
#include <mutex>
#include <shared_mutex>
#include <span>
#include <string>
#include <unordered_map>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_BBOX_H
#include FT_OUTLINE_H

namespace gfx {
namespace {

// Families of the same widths stand for the usual office fonts, on every machine.
constexpr char const* standIns[][2] = {
    {"Arial", "Liberation Sans"},  {"Helvetica", "Liberation Sans"},   {"Times New Roman", "Liberation Serif"},
    {"Times", "Liberation Serif"}, {"Courier New", "Liberation Mono"}, {"Courier", "Liberation Mono"},
};
constexpr char const* defaultFamily = "Liberation Sans";

constexpr int styles = 4;                      // FT_STYLE_FLAG_BOLD and FT_STYLE_FLAG_ITALIC
constexpr char16_t nonBreakingBlank = 0xFFA0;  // texts have it for a blank at which no line ends; fonts lack it
constexpr char16_t noCharacter = 0xFFFF;  // its place in the advances holds the width of the box for missing characters

// Nothing is drawn for them: control characters, marks of writing direction, and the second half of a pair of units
// that stands alone. A first one that does is a box.
bool isInvisible(char32_t c) {
  return c < 0x20 || (c >= 0x7F && c < 0xA0) || (c >= 0x200B && c < 0x2010) || (c >= 0x202A && c < 0x202F) ||
         (c >= 0x2060 && c < 0x2070) || (c >= 0xDC00 && c < 0xE000) || c == 0xFEFF;
}

struct NameHash : std::hash<std::u16string_view> {
  using is_transparent = void;
};

std::atomic<FontFace const*> substitutes[styles][0x10000];  // the font that has a character which another one lacks

}

// The open font files. They are never closed, because faces are used until the very end of the program.
struct FontFiles {
  static FontFiles& get() {
    static FontFiles& files = *new FontFiles;
    return files;
  }

  FontFace const& find(std::u16string_view name, int style) {
    {
      std::shared_lock lock(m_namesMutex);
      auto const known = m_names.find(name);
      if (known != m_names.end() && known->second[style]) return *known->second[style];
    }
    FontFace const& face = search(AString(std::u16string(name)).toUtf8(), style);
    static std::atomic_flag hasWarned;
    if (!face.m_file && !hasWarned.test_and_set())
      dbgWarn(5, "platform/FontFace", "There is no font that can be opened: texts show nothing.");
    if (!canOpenFiles()) return face;
    std::unique_lock lock(m_namesMutex);
    m_names[std::u16string(name)][style] = &face;
    return face;
  }

  // The font that draws a character: the given one, or another when it lacks the character. When none has it, the
  // default font with its box.
  struct Drawn {
    FontFace const* face;
    int width;  // in units of that font
  };
  static Drawn find(FontFace const& face, char32_t c) {
    if (c >= 0x10000) return get().findBeyond(face, c);
    if (face.m_advances[c] >= 0) return {&face, face.m_advances[c]};
    if (!face.m_file) return {&face, face.m_advances[noCharacter]};
    auto& place = substitutes[getStyle(face)][c];
    FontFace const* other = place.load(std::memory_order_acquire);
    if (!other) {
      std::scoped_lock lock(get().m_mutex);
      other = &get().searchSubstitute(c, getStyle(face));
      if (canOpenFiles()) place.store(other, std::memory_order_release);
    }
    return {other, other->m_advances[other->m_advances[c] >= 0 ? c : noCharacter]};
  }

  // Calls use(glyph) with the character's outline in font units; it may be changed, and lives for the call only.
  template<class Use> static void withOutline(FontFace const& face, char32_t c, Use use) {
    if (!face.m_file || isInvisible(c) || c == nonBreakingBlank) return;
    std::scoped_lock lock(get().m_mutex);
    auto const file = FT_Face(face.m_file);
    if (FT_Load_Glyph(file, FT_Get_Char_Index(file, c), FT_LOAD_NO_SCALE) == 0 && file->glyph->outline.n_points > 0)
      use(*file->glyph);
  }

private:
  FontFiles() {
    FT_Init_FreeType(&m_library);
    FcInit();
  }

  // What is found while the process has no file handle left is less than there is, and isn't remembered.
  static bool canOpenFiles() {
    std::FILE* const file = std::fopen("/dev/null", "r");
    return file && std::fclose(file) == 0;
  }

  static int getStyle(FontFace const& face) { return FT_Face(face.m_file)->style_flags & (styles - 1); }

  // Letters beyond 16 bits are rare. Those that were asked for are remembered.
  Drawn findBeyond(FontFace const& face, char32_t c) {
    {
      std::shared_lock lock(m_beyondMutex);
      auto const known = m_beyond.find({&face, c});
      if (known != m_beyond.end()) return known->second;
    }
    Drawn drawn{&face, face.m_advances[noCharacter]};
    if (face.m_file) {
      std::scoped_lock lock(m_mutex);
      if (!has(face, c)) drawn.face = &searchSubstitute(c, getStyle(face));
      drawn.width = drawn.face->m_advances[noCharacter];
      if (has(*drawn.face, c)) {
        auto const file = FT_Face(drawn.face->m_file);
        drawn.width = readAdvance(file, FT_Get_Char_Index(file, c));
      }
    }
    if (!canOpenFiles()) return drawn;
    std::unique_lock lock(m_beyondMutex);
    return m_beyond[{&face, c}] = drawn;
  }

  static bool has(FontFace const& face, char32_t c) {
    return c < 0x10000 ? face.m_advances[c] >= 0 : face.m_file && FT_Get_Char_Index(FT_Face(face.m_file), c) != 0;
  }

  struct PatternDeleter {
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
  };
  using Pattern = std::unique_ptr<FcPattern, PatternDeleter>;

  static Pattern describe(std::string const& family, int style) {
    return Pattern(
        FcPatternBuild(nullptr, FC_FAMILY, FcTypeString, family.c_str(), FC_SCALABLE, FcTypeBool, FcTrue, FC_WEIGHT,
                       FcTypeInteger, style & FT_STYLE_FLAG_BOLD ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR, FC_SLANT,
                       FcTypeInteger, style & FT_STYLE_FLAG_ITALIC ? FC_SLANT_ITALIC : FC_SLANT_ROMAN, nullptr));
  }

  static bool isSameName(char const* a, char const* b) {
    return FcStrCmpIgnoreCase(reinterpret_cast<FcChar8 const*>(a), reinterpret_cast<FcChar8 const*>(b)) == 0;
  }

  FontFace const& search(std::string family, int style) {
    std::scoped_lock lock(m_mutex);
    for (auto const& [name, standIn] : standIns)
      if (isSameName(family.c_str(), name)) family = standIn;
    if (FontFace const* face = openFamily(family, style, true)) return *face;
    return openDefault(style);
  }

  FontFace const& openDefault(int style) {
    if (FontFace const* face = openFamily(defaultFamily, style, false)) return *face;
    static FontFace const& blank = *makeBlank();
    return blank;
  }

  // A machine without any font: texts have a width and show nothing
  static FontFace const* makeBlank() {
    auto* face = new FontFace;
    face->m_advances.assign(0x10000, 1024);
    for (int c = 0; c < 0x10000; ++c)
      if (isInvisible(c)) face->m_advances[c] = 0;
    return face;
  }

  // fontconfig always answers some font. Its substitution rules stay out: they differ from machine to machine.
  FontFace const* openFamily(std::string const& family, int style, bool exactName) {
    Pattern const wanted = describe(family, style);
    FcDefaultSubstitute(wanted.get());
    FcResult result;
    Pattern found(FcFontMatch(nullptr, wanted.get(), &result));
    if (!found && canOpenFiles()) {  // it looked when that wasn't so, and doesn't look again by itself
      FcInitReinitialize();
      found.reset(FcFontMatch(nullptr, wanted.get(), &result));
    }
    if (!found) return nullptr;
    FcChar8* name;
    for (int i = 0; exactName; ++i) {
      if (FcPatternGetString(found.get(), FC_FAMILY, i, &name) != FcResultMatch) return nullptr;
      if (isSameName(family.c_str(), reinterpret_cast<char const*>(name))) break;
    }
    return open(found.get());
  }

  FontFace const* open(FcPattern* font) {
    FcChar8* path;
    int index = 0;
    if (FcPatternGetString(font, FC_FILE, 0, &path) != FcResultMatch) return nullptr;
    FcPatternGetInteger(font, FC_INDEX, 0, &index);
    auto& face = m_faces[{reinterpret_cast<char const*>(path), index}];
    if (!face) face = read(reinterpret_cast<char const*>(path), index);
    return face.get();
  }

  std::unique_ptr<FontFace> read(char const* path, int index) {
    FT_Face file;
    if (FT_New_Face(m_library, path, index, &file) != 0) return nullptr;
    if (!FT_IS_SCALABLE(file) || file->units_per_EM == 0 || file->ascender - file->descender <= 0) {
      FT_Done_Face(file);
      return nullptr;
    }
    auto face = std::make_unique<FontFace>();
    face->m_file = file;
    readAdvances(file, face->m_advances);

    face->unitsPerEm = file->units_per_EM;
    face->ascent = file->ascender;
    face->descent = -file->descender;
    face->externalLeading = std::max(file->height - face->ascent - face->descent, 0);
    face->underlineThickness = std::max<int>(file->underline_thickness, 1);
    // the file gives the middle of the line
    face->underlineTop = -file->underline_position - face->underlineThickness / 2;

    int letters = 0, sum = 0;
    face->maxWidth = 0;
    for (int c = 32; c < 127; ++c) {
      int const width = face->m_advances[c];
      face->maxWidth = std::max(face->maxWidth, width);
      if (width > 0 && ((c | 32) >= 'a' && (c | 32) <= 'z')) {
        ++letters;
        sum += width;
      }
    }
    face->averageWidth = letters ? double(sum) / letters : face->unitsPerEm / 2.;

    FT_BBox box;
    bool const hasM = FT_Load_Char(file, 'M', FT_LOAD_NO_SCALE) == 0 &&
                      FT_Outline_Get_BBox(&file->glyph->outline, &box) == 0 && box.yMax > 0;
    face->capHeight = hasM ? int(box.yMax) : face->ascent;
    return face;
  }

  static std::int16_t readAdvance(FT_Face file, FT_UInt glyph) {
    FT_Fixed advance = 0;
    FT_Get_Advance(file, glyph, FT_LOAD_NO_SCALE, &advance);
    return std::int16_t(std::clamp<FT_Fixed>(advance, 0, 0x7FFF));
  }

  static void readAdvances(FT_Face file, std::vector<std::int16_t>& advances) {
    advances.assign(0x10000, -1);
    FT_UInt glyph;
    for (FT_ULong c = FT_Get_First_Char(file, &glyph); glyph && c < noCharacter; c = FT_Get_Next_Char(file, c, &glyph))
      advances[c] = readAdvance(file, glyph);
    advances[noCharacter] = readAdvance(file, 0);
    advances[nonBreakingBlank] = advances[u' '];
    for (int c = 0; c < noCharacter; ++c)
      if (isInvisible(c)) advances[c] = 0;
  }

  FontFace const& searchSubstitute(char32_t c, int style) {  // under the lock
    if (!m_sorted[style]) {
      Pattern const wanted = describe(defaultFamily, style);
      FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
      FcDefaultSubstitute(wanted.get());
      FcResult result;
      m_sorted[style] = FcFontSort(nullptr, wanted.get(), FcTrue, nullptr, &result);
    }
    for (int i = 0; m_sorted[style] && i < m_sorted[style]->nfont; ++i) {
      FcPattern* const font = m_sorted[style]->fonts[i];
      FcCharSet* characters;
      if (FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) != FcResultMatch || !FcCharSetHasChar(characters, c))
        continue;
      FontFace const* const face = open(font);
      if (face && has(*face, c)) return *face;
    }
    return openDefault(style);
  }

  std::mutex m_mutex;  // FreeType, fontconfig and all below but the names
  FT_Library m_library = nullptr;
  // by path and number in the file
  std::map<std::pair<std::string, int>, std::unique_ptr<FontFace>> m_faces;
  FcFontSet* m_sorted[styles] = {};  // all fonts, the likeliest substitutes first

  std::shared_mutex m_beyondMutex;
  std::map<std::pair<FontFace const*, char32_t>, Drawn> m_beyond;

  std::shared_mutex m_namesMutex;
  std::unordered_map<std::u16string, std::array<FontFace const*, styles>, NameHash, std::equal_to<>> m_names;
};

FontFace const& FontFace::find(std::u16string_view name, bool bold, bool italic) {
  return FontFiles::get().find(name, (bold ? FT_STYLE_FLAG_BOLD : 0) | (italic ? FT_STYLE_FLAG_ITALIC : 0));
}

int FontFace::advance(char32_t c) const {
  if (c < 0x10000 && m_advances[c] >= 0) return m_advances[c];
  auto const [face, width] = FontFiles::find(*this, c);
  return int(std::lround(double(width) * unitsPerEm / face->unitsPerEm));
}

void FontFace::getInk(char32_t c, int* left, int* right) const {
  *left = *right = 0;
  FontFace const& face = *FontFiles::find(*this, c).face;
  FontFiles::withOutline(face, c, [&](FT_GlyphSlotRec& glyph) {
    FT_BBox box;
    if (FT_Outline_Get_BBox(&glyph.outline, &box) != 0) return;
    double const scale = double(unitsPerEm) / face.unitsPerEm;
    *left = int(std::floor(box.xMin * scale));
    *right = int(std::ceil(box.xMax * scale));
  });
}

namespace {

// The pixels that letters cover: the same ones are drawn over and over, and filling an outline takes many times as long
// as painting it. Beyond 16 MB all are thrown away. One lock guards them.
class LetterCache {
public:
  struct Key {
    bool operator==(Key const&) const = default;
    FontFace const* face = nullptr;
    char32_t c = 0;
    std::array<double, 4> matrix{};
    double x = 0, y = 0;  // of the letter's origin in its pixel, below 1
  };

  // Calls use(shades) and answers true when the letter is here.
  template<class Use> bool find(Key const& key, Use const& use) {
    std::shared_lock lock(m_mutex);
    auto const letter = m_letters.find(key);
    if (letter == m_letters.end()) return false;
    use(letter->second);
    return true;
  }

  void keep(Key const& key, std::span<Device::Shade const> shades) {
    std::unique_lock lock(m_mutex);
    if (m_numBytes > 0x1000000) {
      m_letters.clear();
      m_numBytes = 0;
    }
    m_letters.try_emplace(key, shades.begin(), shades.end());
    m_numBytes += sizeof(Letters::value_type) + shades.size_bytes();
  }

private:
  struct Hash {
    std::size_t operator()(Key const& key) const {
      std::uint64_t hash = std::uintptr_t(key.face) + key.c;
      for (double number : {key.matrix[0], key.matrix[1], key.matrix[2], key.matrix[3], key.x, key.y})
        hash = (hash ^ hash >> 32 ^ std::bit_cast<std::uint64_t>(number + 0)) * 0x9E3779B97F4A7C15;  // -0 becomes 0
      return hash;
    }
  };
  using Letters = std::unordered_map<Key, std::vector<Device::Shade>, Hash>;
  std::shared_mutex m_mutex;
  Letters m_letters;
  std::size_t m_numBytes = 0;
};

}

void FontFace::draw(CDC* dc, char32_t c, double x, double y, double const (&matrix)[4], COLORREF color) const {
  Device& device = Device::of(*dc);
  CRect const box = device.getVisibleBox();
  if (box.IsRectEmpty() || std::isnan(x + y)) return;
  // Outlines have coordinates of 16 bits: no letter reaches further from its origin.
  double const reach =
      0x8000 * std::max(std::abs(matrix[0]) + std::abs(matrix[1]), std::abs(matrix[2]) + std::abs(matrix[3]));
  if (x + reach < box.left || x - reach > box.right || y + reach < box.top || y - reach > box.bottom) return;

  // Small letters are filled as a whole and kept. Of large ones only what is visible is filled, seen from the visible
  // pixel next to the origin.
  bool const isSmall = reach < 0x1000;
  int const column = int(isSmall ? std::floor(x) : std::clamp<double>(std::floor(x), box.left, box.right));
  int const row = int(isSmall ? std::floor(y) : std::clamp<double>(std::floor(y), box.top, box.bottom));
  FontFace const& face = *FontFiles::find(*this, c).face;
  double const scale = double(unitsPerEm) / face.unitsPerEm;
  LetterCache::Key const key{
      &face, c, {matrix[0] * scale, matrix[1] * scale, matrix[2] * scale, matrix[3] * scale}, x - column, y - row};
  static LetterCache& cache = *new LetterCache;  // faces are used until the very end of the program
  auto const paint = [&](std::span<Device::Shade const> shades) { device.mix(shades, column, row, color); };
  if (isSmall && cache.find(key, paint)) return;

  thread_local std::vector<Device::Shade> shades;
  shades.clear();
  FontFiles::withOutline(face, c, [&](FT_GlyphSlotRec& glyph) {
    constexpr double limit = 0x20000;  // FreeType fills no larger outlines
    for (FT_Vector& point : std::span(glyph.outline.points, std::size_t(glyph.outline.n_points))) {
      double const right = key.matrix[0] * point.x + key.matrix[1] * point.y + key.x;
      double const down = key.matrix[2] * point.x + key.matrix[3] * point.y + key.y;
      if (!(std::abs(right) < limit && std::abs(down) < limit)) return;
      point = {std::lround(right * 64), std::lround(down * 64)};
    }
    // FreeType walks through the outline once for each band of its clip box.
    FT_BBox inked;
    FT_Outline_Get_CBox(&glyph.outline, &inked);
    CRect filled{int(inked.xMin >> 6), int(inked.yMin >> 6), int(inked.xMax >> 6) + 1, int(inked.yMax >> 6) + 1};
    filled.IntersectRect(filled, {-0x7FFF, -0x7FFF, 0x7FFF, 0x7FFF});
    if (!isSmall)
      filled.IntersectRect(filled, {box.left - column, box.top - row, box.right - column, box.bottom - row});
    if (filled.IsRectEmpty()) return;
    FT_Raster_Params fill{};
    fill.flags = FT_RASTER_FLAG_AA | FT_RASTER_FLAG_DIRECT | FT_RASTER_FLAG_CLIP;
    fill.clip_box = {filled.left, filled.top, filled.right, filled.bottom};
    fill.gray_spans = [](int y, int count, FT_Span const* spans, void*) {
      for (FT_Span const& span : std::span(spans, std::size_t(count)))
        shades.push_back({std::int16_t(y), span.x, std::int16_t(span.x + span.len), span.coverage});
    };
    FT_Outline_Render(glyph.library, &glyph.outline, &fill);
  });
  paint(shades);
  if (isSmall) cache.keep(key, shades);
}

}
