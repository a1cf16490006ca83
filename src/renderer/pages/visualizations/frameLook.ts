import { GROUND_VARIABLE, SERIES_VARIABLES } from '../../../foundation/frames/visualizationFrame.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import figtree from '../../platform/theme/fonts/figtree-latin-wght-normal.woff2?url';
import inter from '../../platform/theme/fonts/inter-latin-wght-normal.woff2?url';
import { textFamilyOf, type TypefaceName, currentTypeface } from '../../platform/theme/typeface.ts';

const SERIES = ['blue', 'orange', 'green', 'magenta', 'cyan', 'yellow', 'purple'];

/** The colours of the theme that a frame's content may use, and the app's own names for them. */
const SOURCES: Readonly<Record<string, string>> = {
  [GROUND_VARIABLE]: 'bg-elevated',
  '--tamb-bg-raised': 'bg-quaternary',
  '--tamb-text-primary': 'text-primary',
  '--tamb-text-secondary': 'text-secondary',
  '--tamb-text-tertiary': 'text-tertiary',
  '--tamb-stroke': 'stroke-tertiary',
  '--tamb-accent': 'accent',
  ...Object.fromEntries(SERIES_VARIABLES.map((name, index) => [name, SERIES[index]!])),
};

export type ThemeVariables = Readonly<Record<string, string>>;

export const isVisualizationThemeVariables = (value: unknown): value is ThemeVariables =>
  isUnknownRecord(value) &&
  Object.entries(value).every(
    ([name, color]) => /^--tamb-[a-z\d-]+$/.test(name) && typeof color === 'string' && !/[;{}<]/.test(color),
  );

/** The current colours as computed values, since a frame has none of the app's styles. */
export function readThemeVariables(): ThemeVariables {
  const probe = document.body.appendChild(document.createElement('span'));
  try {
    return Object.fromEntries(
      Object.entries(SOURCES).map(([name, source]) => {
        probe.style.color = `var(--mivren-${source})`;
        return [name, getComputedStyle(probe).color];
      }),
    );
  } finally {
    probe.remove();
  }
}

export interface FrameTypography {
  family: string;
  /** The typeface, as base64; null where only the system's is there. */
  woff2: string | null;
  sizePx: number;
  label: { family: string; sizePx: number };
}

const fontFiles = { tamb: figtree, xvf: inter } as const satisfies Record<TypefaceName, string>;
const loading = new Map<TypefaceName, Promise<FrameTypography>>();

/** The typeface that the app uses. A frame can't load it, so it is sent along in the frame's document. */
export function loadFrameTypography(): Promise<FrameTypography> {
  const typeface = currentTypeface();
  const family = textFamilyOf(typeface);
  const typographyWith = (woff2: string | null): FrameTypography => ({
    family,
    woff2,
    sizePx: 14,
    label: { family, sizePx: 12 },
  });
  const known = loading.get(typeface);
  if (known) return known;
  const started = fetch(fontFiles[typeface]).then(
    async (response) => typographyWith(new Uint8Array(await response.arrayBuffer()).toBase64()),
    () => {
      loading.delete(typeface);
      return typographyWith(null);
    },
  );
  loading.set(typeface, started);
  return started;
}
