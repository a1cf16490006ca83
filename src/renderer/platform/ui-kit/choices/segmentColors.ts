// LATER(usage): the colours of its bars.

/** The colours of a progress bar that is parted into segments. */
export const segmentColors = {
  primary: 'var(--mivren-icon-primary)',
  blue: 'var(--mivren-bg-blue-bright)',
  yellow: 'var(--mivren-bg-yellow-bright)',
  green: 'var(--mivren-bg-green-bright)',
  magenta: 'var(--mivren-bg-magenta-bright)',
  red: 'var(--mivren-bg-red-bright)',
  cyan: 'var(--mivren-bg-cyan-bright)',
  orange: 'var(--mivren-bg-orange-bright)',
} as const;
