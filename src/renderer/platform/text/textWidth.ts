export interface FontSpec {
  /** A canvas font shorthand. */
  font: string;
  letterSpacingPx: number;
}

export type MeasureWidth = (text: string, spec: FontSpec) => number;

/** What is needed of a canvas. */
export type TextCanvas = Pick<OffscreenCanvasRenderingContext2D, 'font' | 'fontKerning' | 'letterSpacing'> & {
  measureText(text: string): { width: number };
};

const MOST_WIDTHS_PER_FONT = 20_000;

export const fontKeyOf = ({ font, letterSpacingPx }: FontSpec): string => `${letterSpacingPx}px ${font}`;

export function createWidthCache(canvas: TextCanvas): { widthOf: MeasureWidth; clear(): void } {
  const fonts = new Map<string, Map<string, number>>();
  // Setting a canvas's font costs more than measuring a word.
  let currentKey = '';

  function measure(text: string, spec: FontSpec, key: string): number {
    if (key !== currentKey) {
      currentKey = key;
      canvas.font = spec.font;
      canvas.fontKerning = 'normal';
      canvas.letterSpacing = `${spec.letterSpacingPx}px`;
    }
    return canvas.measureText(text).width;
  }

  return {
    widthOf(text, spec) {
      if (text === '') return 0;
      const key = fontKeyOf(spec);
      let widths = fonts.get(key);
      if (!widths) fonts.set(key, (widths = new Map()));
      let width = widths.get(text);
      if (width === undefined) {
        if (widths.size >= MOST_WIDTHS_PER_FONT) widths.clear();
        widths.set(text, (width = measure(text, spec, key)));
      }
      return width;
    },
    clear() {
      fonts.clear();
      currentKey = '';
    },
  };
}

let shared: MeasureWidth | null | undefined;

/** How wide this page paints a text, in px. Null where the page has no canvas to measure on. */
export function pageTextWidth(): MeasureWidth | null {
  if (shared !== undefined) return shared;
  const canvas = typeof OffscreenCanvas === 'undefined' ? null : new OffscreenCanvas(1, 1).getContext('2d');
  if (!canvas) return (shared = null);
  const cache = createWidthCache(canvas);
  // What was measured so far may be the width of a fallback face.
  document.fonts.addEventListener('loadingdone', cache.clear);
  return (shared = cache.widthOf);
}
