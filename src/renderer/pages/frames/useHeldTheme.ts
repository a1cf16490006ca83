import { useState } from 'react';
import { type ThemeName, useResolvedTheme } from '../../platform/theme/useResolvedTheme.ts';

/** The theme in which a page loads. A page that is in use keeps it, since loading anew would lose what was done there. */
export function useHeldTheme(load: string): { theme: ThemeName; hold(): void } {
  const resolved = useResolvedTheme();
  const [held, setHeld] = useState<{ load: string; theme: ThemeName } | null>(null);
  const theme = held?.load === load ? held.theme : resolved;
  return { theme, hold: () => setHeld({ load, theme }) };
}
