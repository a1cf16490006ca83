import { useEffect, useState, useSyncExternalStore } from 'react';
import { useLauncherState } from '../../../client/launcher/useLauncher.ts';
import { useClient } from '../../../client/useClient.tsx';
import { hotkeyText } from '../../../platform/input/hotkeyText.ts';
import { createKeyHoldSubscription } from '../../../platform/input/keyHold.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { isKitLayerOpen } from '../../../platform/overlays/openSurfaces.ts';
import { noteShownNumbers, NUMBERED_ROWS } from '../shownNumbers.ts';

function endOnClick(reset: () => void) {
  addEventListener('pointerdown', reset, true);
  return () => removeEventListener('pointerdown', reset, true);
}

/** While the modifier is held, the keys that lead to each of the first rows. A Bot that moves takes its key along. */
export function useRowKeys(sidebarOrder: readonly string[]): (agentId: string) => string | undefined {
  const say = useTranslate();
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  const isLauncherOpen = useLauncherState().phase !== 'closed';
  const [hold] = useState(() => createKeyHoldSubscription(isMac ? 'Meta' : 'Control', endOnClick));
  const isHeld = useSyncExternalStore(hold.subscribe, hold.getIsHeld);
  // A new chat has numbers of its own, and below a dialog or a menu the keys do nothing.
  const isShown = isHeld && !isLauncherOpen && !isKitLayerOpen();
  const [numbered, setNumbered] = useState<readonly string[] | null>(null);
  if (isShown !== (numbered !== null)) setNumbered(isShown ? sidebarOrder.slice(0, NUMBERED_ROWS) : null);
  useEffect(() => (numbered ? noteShownNumbers(numbered) : undefined), [numbered]);
  return (agentId) => {
    const number = numbered ? numbered.indexOf(agentId) + 1 : 0;
    return number > 0 ? hotkeyText(`mod+${number}`, isMac, say) : undefined;
  };
}
