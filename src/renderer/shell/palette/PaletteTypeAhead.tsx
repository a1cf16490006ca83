import { useLayoutEffect } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { typeAheadForPalette } from './typeAheadForPalette.ts';

/** Stands in while the shell or the palette's code is on its way. */
export function PaletteTypeAhead() {
  const { desktop } = useClient();
  // Before the next key, which may be a quick typist's.
  useLayoutEffect(() => typeAheadForPalette(desktop), [desktop]);
  return null;
}
