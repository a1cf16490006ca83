import { useState } from 'react';
import { type ThemeName, useResolvedTheme } from '../../platform/theme/useResolvedTheme.ts';

/** The theme in which a page loads. A page that is in use keeps it, since loading anew would lose what was done there. */
export function useHeldTheme(load: string): { theme: ThemeName; isHeld: boolean; hold(): void } {
  const resolved = useResolvedTheme();
  const [held, setHeld] = useState<{ load: string; theme: ThemeName } | null>(null);
  const isHeld = held?.load === load;
  const theme = isHeld ? held.theme : resolved;
  return { theme, isHeld, hold: () => setHeld({ load, theme }) };
}
