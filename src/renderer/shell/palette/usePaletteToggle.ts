import { useEffect, useRef } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { palette } from './paletteState.ts';
import { answerPaletteWishes, createPaletteWish } from './paletteWishes.ts';

/** For the shortcut of every window: only the main one has a palette. */
export function usePaletteToggle(): () => void {
  const { desktop, clock } = useClient();
  const isMainWindow = desktop.popoutAgentId === null;
  const wish = useRef<ReturnType<typeof createPaletteWish>>(null);
  useEffect(() => {
    if (isMainWindow) return answerPaletteWishes();
    wish.current = createPaletteWish({ desktop, clock });
    return wish.current.dispose;
  }, [isMainWindow, desktop, clock]);
  return isMainWindow ? palette.toggle : () => wish.current?.make();
}
