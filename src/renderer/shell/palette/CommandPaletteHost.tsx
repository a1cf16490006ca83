import { useEffect, useState } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { createPaletteAvatarWarmer } from './avatarWarmer.ts';
import type { CommandPaletteProps } from './CommandPalette.tsx';
import { palette } from './paletteState.ts';
import { PaletteTypeAhead } from './PaletteTypeAhead.tsx';

const paletteCode = lazyModule(() => import('./CommandPalette.tsx'));
const CommandPalette = paletteCode.component((module) => module.CommandPalette, PaletteTypeAhead);

function loadImage(url: string) {
  new Image().src = url;
}

/** Mounts the palette while it is open, so that it starts afresh each time. In between it gets the next opening ready. */
export function CommandPaletteHost(props: Pick<CommandPaletteProps, 'commands' | 'actions'>) {
  const { clock, roster, uiState } = useClient();
  const opened = useStore(palette.opened);
  const [warmer] = useState(() => createPaletteAvatarWarmer(clock, loadImage));
  useEffect(() => warmer.arm(), [warmer]);
  useEffect(() => {
    if (opened) return;
    const idle = requestIdleCallback(() => {
      paletteCode.preload().catch(() => {}); // Opening tries again, and reports.
      warmer.accept(roster.snapshots.get().agents.rows, uiState.pinnedAgents.get());
    });
    const stop = roster.snapshots.subscribe(() =>
      warmer.accept(roster.snapshots.get().agents.rows, uiState.pinnedAgents.get()),
    );
    return () => {
      cancelIdleCallback(idle);
      stop();
    };
  }, [opened, warmer, roster, uiState]);
  return opened && <CommandPalette {...props} firstQuery={opened.query} onClose={palette.close} />;
}
