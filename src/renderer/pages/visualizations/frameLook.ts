import { GROUND_VARIABLE, SERIES_VARIABLES } from '../../../foundation/frames/visualizationFrame.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import figtree from '../../platform/theme/fonts/figtree-latin-wght-normal.woff2?url';

const SERIES = ['blue', 'orange', 'green', 'magenta', 'cyan', 'yellow', 'purple'];

/** What a frame's content may use of the theme, and the app's own names for it. */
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

/** The present colours, worked out: a frame has none of the app's styles. */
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

let loading: Promise<FrameTypography> | null = null;

/** The app's own letters. A frame can't load them, so they go along with its document. */
export function loadFrameTypography(): Promise<FrameTypography> {
  const family = 'Figtree, system-ui, sans-serif';
  loading ??= fetch(figtree).then(
    async (response) => ({
      family,
      woff2: new Uint8Array(await response.arrayBuffer()).toBase64(),
      sizePx: 14,
      label: { family, sizePx: 12 },
    }),
    () => {
      loading = null;
      return { family, woff2: null, sizePx: 14, label: { family, sizePx: 12 } };
    },
  );
  return loading;
}
