import type { CSSProperties } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { avatarColorOf } from '../../../foundation/model/bots/botLooks.ts';
import { themeInk } from '../../platform/mascot/design/colors.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

/** The style that gives the user's messages the Bot's colour, for those who have asked for that. */
export function useBotTint(agentId: string): CSSProperties | undefined {
  const { roster, botColorInChat } = useClient();
  const isOn = useStore(botColorInChat.snapshots) === true;
  const color = useStoreSelector(roster.snapshots, ({ agentsById }) => {
    const agent = agentsById.get(agentId);
    return isOn && agent && !agent.isGroup ? avatarColorOf(agent) : null;
  });
  if (color === null) return undefined;
  return { '--tamb-bubble-user': `color-mix(in srgb, ${themeInk(color)} 24%, transparent)` } as CSSProperties;
}
