const HUES = ['blue', 'yellow', 'green', 'purple', 'red', 'orange', 'magenta', 'cyan'] as const;

/** What a diagram takes from the page. An author's style may use the names on the left. */
export const variablesFromPage: Readonly<Record<string, string>> = {
  '--trelk-bg': '--mivren-bg-elevated',
  '--trelk-fg': '--mivren-text-primary',
  '--trelk-accent': '--mivren-accent',
  ...Object.fromEntries(HUES.map((hue) => [`--trelk-${hue}`, `--mivren-bg-${hue}-bright`])),
};

export const ink = {
  ground: 'var(--trelk-bg)',
  text: 'var(--trelk-fg)',
  accent: 'var(--trelk-accent)',
  band: 'var(--_a)',
  border: 'var(--_b)',
  cluster: 'var(--_c)',
  grid: 'var(--_g)',
  line: 'var(--_l)',
  muted: 'var(--_m)',
  node: 'var(--_n)',
} as const;

export const hue = (name: (typeof HUES)[number]) => `var(--trelk-${name})`;
export const seriesColour = (index: number) => hue(HUES[index % HUES.length] ?? 'blue');

/** Opaque, so that it hides the lines beneath it. */
export const tint = (colour: string, percent: number) =>
  `color-mix(in srgb,${colour} ${percent}%,${ink.ground})`;

export const plainSurface = { fill: ink.node, stroke: ink.border };
export const tintedSurface = (colour: string) => ({ fill: tint(colour, 16), stroke: tint(colour, 55) });
export const noteSurface = tintedSurface(hue('yellow'));

/** Colours are variables, so a drawn diagram follows the theme without being drawn again. */
export const rootVariables = [
  ...Object.entries(variablesFromPage).map(([name, source]) => `${name}:var(${source})`),
  `--_a:color-mix(in srgb,${ink.text} 4%,transparent)`,
  `--_b:${tint(ink.text, 22)}`,
  `--_c:${tint(ink.text, 2)}`,
  `--_g:${tint(ink.text, 10)}`,
  `--_l:${tint(ink.text, 52)}`,
  `--_m:${tint(ink.text, 74)}`,
  `--_n:${tint(ink.text, 6)}`,
].join(';');
