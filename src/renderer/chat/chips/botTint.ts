import type { CSSProperties } from 'react';
import { hueVariables } from '../../platform/app-kit/chips/hueVariables.ts';
import type { Hue } from '../../platform/ui-kit/styling/tone.ts';

export type Tint = { kind: 'botTint'; hue: Hue } | { kind: 'accent' };

/** Puts the prompt's call to action in a Bot's colour. */
export function botTintVariables(tint: Tint | null | undefined): CSSProperties {
  if (tint?.kind !== 'botTint') return {};
  const { hue } = tint;
  const variables: Record<`--${string}`, string> = {
    '--tamb-bg-accent-primary': `var(--mivren-bg-${hue}-primary)`,
    '--tamb-bg-accent-primary-hover': `var(--mivren-bg-${hue}-primary-hover)`,
    '--tamb-bg-accent-primary-disabled': `var(--mivren-bg-${hue}-secondary)`,
    '--tamb-text-on-primary': `var(--mivren-text-on-${hue === 'accent' ? 'primary' : hue})`,
    '--tamb-prompt-cta-fill': 'var(--tamb-bg-accent-primary)',
    '--tamb-prompt-cta-fill-hover': 'var(--tamb-bg-accent-primary-hover)',
    '--tamb-prompt-cta-fill-disabled': 'var(--tamb-bg-accent-primary-disabled)',
    '--tamb-prompt-cta-text': 'var(--tamb-text-on-primary)',
    '--tamb-prompt-cta-text-disabled': 'color-mix(in srgb, var(--tamb-text-on-primary) 30%, transparent)',
  };
  return { ...hueVariables(hue), ...variables };
}
