import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useExposedGate } from '../../client/experiments/featureGates.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { ActionItem } from '../sidebar/menus/ActionItem.tsx';
import { text } from './messages.ts';
import { mountedBot } from './mountedBot.ts';

/** Puts the Bot on the desktop, or takes it away again. Shows nothing where the desktop has no place for it. */
export function MountItem({ agent: { id, isGroup } }: { agent: Pick<AgentRow, 'id' | 'isGroup'> }) {
  const say = useTranslate();
  const { desktop } = useClient();
  const { isSupported, isAvailable, agentId } = useStore(mountedBot);
  const isOn = useExposedGate('tamb_desktop_mount', { isExposed: isSupported && !isGroup });
  if (!isOn || !isAvailable || isGroup) return null;
  const isMounted = agentId === id;
  return (
    <ActionItem
      icon="device-desktop"
      onSelect={() =>
        reportOutcome('desktop-mount', desktop.mountOnDesktop({ agentId: isMounted ? null : id }))
      }
    >
      {say(isMounted ? text.unmount : text.mount)}
    </ActionItem>
  );
}
