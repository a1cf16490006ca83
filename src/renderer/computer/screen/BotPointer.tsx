import { useMemo } from 'react';
import { computerActionsFeed } from '../../client/box/forever-box/computerActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { ScreenSize } from './paintedProbe.ts';

/** Where the Bot points and clicks, over its screen. It fades when the Bot rests. */
export function BotPointer({ agentId, size }: { agentId: string; size: ScreenSize }) {
  const client = useClient();
  const pointer = useStore(useMemo(() => computerActionsFeed(client, agentId), [client, agentId]));
  if (!pointer) return null;
  // The round ends of a line without length keep their size, however small the screen is shown.
  const dot = `M${pointer.x} ${pointer.y}h0`;
  return (
    <svg
      key={pointer.seq}
      className="tamb-bot-pointer"
      viewBox={`0 0 ${size.width} ${size.height}`}
      aria-hidden
    >
      {pointer.type === 'click' && <path d={dot} data-part="click" />}
      <path d={dot} data-part="rim" />
      <path d={dot} />
    </svg>
  );
}
