// Labels of 60 letters: measured, wrapped into lines, made into nodes. A page of rich text. And words, drawn flat
// and in depth.
#include "GNodes/Text/GTextHolder.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Text/TextMeasuring.h"
#include "platform/gdi/RasterImage.h"
#include "tests/support/DepthPicture.h"
#include "tests/support/TestTexts.h"
#include <benchmark/benchmark.h>

static AString const label("Living room with a fireplace, 24.50 m2, oak floor, height 3 m");

static void measure(benchmark::State& state) {
  // A line width of 0 stands for no wrapping; the argument 1 gives a width of 1/12.
  double const lineWidth = state.range(0) ? 1. / 12 : 0;
  for (auto _ : state) {
    Arr<UniformTextFragment> lines;
    double width, height;
    computeSizes(label, "Arial", testTextSize, 0.01, lineWidth, 1. / 24, &width, &height, nullptr, nullptr, nullptr,
                 nullptr, nullptr, &lines, false, false, false, false, 1, false);
    benchmark::DoNotOptimize(width);
  }
}
BENCHMARK(measure)->ArgName("wrapped")->Arg(0)->Arg(1);

static void layOutRichText(benchmark::State& state) {
  std::string page;
  // Each fourth label ends with a return and the others with a space: ten paragraphs of four
  // labels.
  for (int i = 0; i < 40; ++i) page += label.toUtf8() + (i % 4 == 3 ? "\r" : " ");
  RtfData const rtf = makeRtf(page.c_str());
  for (auto _ : state) benchmark::DoNotOptimize(layOut(rtf, 15000));
}
BENCHMARK(layOutRichText);

// 1,000 words of eight letters in three fonts, all over the picture
class Words {
public:
  Words(double pixels, bool isChinese) {
    WindowView const view;
    // Turns a size in pixels into the view's local units, in which the fonts and texts are made.
    double const size = pixels / view.localToPageScale();
    for (char const* name : {"Arial", "Times New Roman", "Courier New"}) m_fonts.append(Font(name, size, 0));
    for (int i = 0; i < 1000; ++i) {
      std::u16string letters;
      // Latin word 0 is "abcdefgh" and word 1 "bcdefghi", so words repeat after 26. Chinese words
      // take the next eight of 3,000 characters, so they repeat after 375 and need far more
      // different glyphs.
      for (int k = 0; k < 8; ++k) letters += char16_t(isChinese ? 0x4E00 + (8 * i + k) % 3000 : 'a' + (i + k) % 26);
      GText* const text = new GText(AString(letters), size, 1, 0, nullptr, nullptr, 0, false, false, false, 0, 1);
      // 20 columns three units apart, from -33 to 24, and 50 rows one unit apart, from -25 to 24;
      // i / 20 is a whole number.
      text->setCoord(XYZ(i % 20 * 3 - 33, i / 20 - 25, 0).data());
      m_texts.append(RefPtr<GTextHolder>(new GTextHolderOwner(text)));
    }
  }
  // The commands get the addresses of texts and fonts held here, so the Words must outlive their
  // use by the context. The three fonts take turns from word to word.
  void draw(GContext& context) const {
    for (int i = 0; i < m_texts.size(); ++i)
      context.drawRenderNode(GTextRenderNode(m_texts[i].get(), &m_fonts[i % m_fonts.size()]));
  }
private:
  Arr<Font> m_fonts;
  Arr<RefPtr<GTextHolder>> m_texts;
};

static void drawFlat(benchmark::State& state) {
  Words const words(double(state.range(0)), state.range(1));
  ARasterImage image(800, 600);
  GContextStdGdi context(&image);
  WindowView view;
  RefPtr<GContextViewportInfo> const viewport(new GContextViewportInfo(nullptr, {0, 0, 800, 600}, &view));
  context.drawBegin();
  context.drawRenderNode(GViewportRenderNode(viewport.get()));
  // One drawing before the loop keeps the work of first use out of the timed rounds.
  words.draw(context);
  for (auto _ : state) words.draw(context);
  context.drawRenderNode(GViewportEndRenderNode());
  context.drawEnd();
}
static void drawInDepth(benchmark::State& state) {
  Words const words(double(state.range(0)), state.range(1));
  WindowView view;
  DepthPicture picture(&view);
  picture.draw = [&](GContextZBuffer& context) { words.draw(context); };
  picture.update();  // opens the device
  for (auto _ : state) picture.update();
}
static void sizes(benchmark::internal::Benchmark* benchmark) {
  // Four rows for each benchmark: 12 and 72 pixels, each in Latin and Chinese. range(0) is the
  // size, range(1) the script.
  benchmark->ArgNames({"pixels", "chinese"})->ArgsProduct({{12, 72}, {0, 1}})->Unit(benchmark::kMillisecond);
}
BENCHMARK(drawFlat)->Apply(sizes);
BENCHMARK(drawInDepth)->Apply(sizes);
