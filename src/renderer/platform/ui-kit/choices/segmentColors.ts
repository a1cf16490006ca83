/** The colours of a progress bar that is parted into segments. */
export const segmentColors = {
  primary: 'var(--mivren-icon-primary)',
  blue: 'var(--mivren-bg-blue-bright)',
  yellow: 'var(--mivren-bg-yellow-bright)',
  green: 'var(--mivren-bg-green-bright)',
  purple: 'var(--mivren-bg-purple-bright)',
  magenta: 'var(--mivren-bg-magenta-bright)',
  red: 'var(--mivren-bg-red-bright)',
  cyan: 'var(--mivren-bg-cyan-bright)',
  orange: 'var(--mivren-bg-orange-bright)',
  /** For all that has no colour of its own. */
  rest: 'color-mix(in srgb, var(--mivren-base) 34%, var(--mivren-pane))',
} as const;
