import { useState, useSyncExternalStore } from 'react';
import { useLauncherState } from '../../../client/launcher/useLauncher.ts';
import { useClient } from '../../../client/useClient.tsx';
import { hotkeyText } from '../../../platform/input/hotkeyText.ts';
import { createKeyHoldSubscription } from '../../../platform/input/keyHold.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { isKitLayerOpen } from '../../../platform/overlays/openSurfaces.ts';
import { NUMBERED_ROWS } from '../useSidebarOrder.ts';

function endOnClick(reset: () => void) {
  addEventListener('pointerdown', reset, true);
  return () => removeEventListener('pointerdown', reset, true);
}

/** While the modifier is held, the keys that lead to each of the first rows. */
export function useRowKeys(sidebarOrder: readonly string[]): (agentId: string) => string | undefined {
  const say = useTranslate();
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  const isLauncherOpen = useLauncherState().phase !== 'closed';
  const [hold] = useState(() => createKeyHoldSubscription(isMac ? 'Meta' : 'Control', endOnClick));
  const isHeld = useSyncExternalStore(hold.subscribe, hold.getIsHeld);
  // A new chat has numbers of its own, and below a dialog or a menu the keys do nothing.
  const numbered = isHeld && !isLauncherOpen && !isKitLayerOpen() ? sidebarOrder.slice(0, NUMBERED_ROWS) : [];
  return (agentId) => {
    const number = numbered.indexOf(agentId) + 1;
    return number > 0 ? hotkeyText(`mod+${number}`, isMac, say) : undefined;
  };
}
