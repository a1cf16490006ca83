import { texts } from '../../../platform/messages/activeCatalog.ts';
import { pageTextWidth } from '../../../platform/text/textWidth.ts';
import { LINK_LEAD_PX } from '../../links/linkLead.ts';
import type { WidthEnvironment } from '../viewport/widthEnvironment.ts';
import { createMeasureContext, createProseMeasurer, type ProseMeasurer } from './proseMeasurer.ts';
import { createTextMeasurer, type TextMeasurer } from './textMeasurer.ts';

/** Estimates live as long as their measurer, so the last few are kept for the next plane of that width. */
const KEPT_MEASURERS = 3;

let words: { locale: string; segmenter: Intl.Segmenter } | undefined;
let textMeasurer: TextMeasurer | undefined;
let kept: readonly ProseMeasurer[] = [];

function wordSegmenter(): Intl.Segmenter {
  const { locale } = texts.get();
  if (words?.locale !== locale)
    words = { locale, segmenter: new Intl.Segmenter(locale, { granularity: 'word' }) };
  return words.segmenter;
}

/** Null while the width is unknown, and in a page without a canvas. */
export function pageProseMeasurer(environment: WidthEnvironment): ProseMeasurer | null {
  const widthOf = pageTextWidth();
  const context = widthOf && createMeasureContext(environment, texts.get());
  if (!context) return null;
  textMeasurer ??= createTextMeasurer({ widthOf, wordSegmenter, linkLeadPx: LINK_LEAD_PX });
  const measurer = kept.find(({ key }) => key === context.key) ?? createProseMeasurer(context, textMeasurer);
  kept = [measurer, ...kept.filter((other) => other !== measurer)].slice(0, KEPT_MEASURERS);
  return measurer;
}
