import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { PersonAvatar } from '../../../avatars/PersonAvatar.tsx';
import { useAgentLabel } from '../../../client/selection/useAgentLabel.ts';
import { avatarPx } from '../../../platform/app-kit/avatar/sizes.ts';
import { KitSystemEventChip, KitSystemEventLabel } from '../../../platform/app-kit/text/systemEvent.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { type AgentCommPeer, type AgentCommSummary, isCloudAgent } from '../../rows/agentComms.ts';
import { type ExchangeTarget, useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { useRosterBot } from '../pieces/useRosterBot.ts';
import { TranscriptRowFrame } from '../shell/TranscriptRowFrame.tsx';
import { CloudAgentMark, CloudAgentPeerLabel, usePeerIdentity } from './CloudAgentPeer.tsx';
import { CollapsedChips } from './CollapsedChips.tsx';
import { useExchangePrefetchRef } from './exchangePrefetch.ts';
import { text } from './messages.ts';

interface WithEntries {
  entries: readonly TranscriptEntry[];
}

function labelOf({ say }: Texts, summary: AgentCommSummary): string {
  if (summary.kind === 'thread') return say(text.messagesWith, { count: summary.messageCount });
  return say(summary.kind === 'single' && summary.direction === 'inbound' ? text.messageFrom : text.messaged);
}

/** One line for what the Bot and other agents wrote to each other. */
export const AgentCommGroupRow = ({ summary, entries }: WithEntries & { summary: AgentCommSummary }) => (
  <TranscriptRowFrame className="tamb-system-event">
    <KitSystemEventLabel tone="tertiary">{labelOf(useTexts(), summary)}</KitSystemEventLabel>
    <AgentCommPeerList peers={summary.kind === 'single' ? [summary.peer] : summary.peers} entries={entries} />
  </TranscriptRowFrame>
);

function AgentCommPeerList({ peers, entries }: WithEntries & { peers: readonly AgentCommPeer[] }) {
  const say = useTranslate();
  const chips = peers.map((peer) =>
    isCloudAgent(peer) ? (
      <CloudAgentPeerChip key={peer.id} peer={peer} entries={entries} />
    ) : (
      <AgentPeerChip key={peer.id} peer={peer} />
    ),
  );
  if (chips.length < 2) return chips;
  if (chips.length === 2)
    return (
      <>
        {chips[0]}
        <KitSystemEventLabel tone="tertiary">{say(text.and)}</KitSystemEventLabel>
        {chips[1]}
      </>
    );
  const label = say(peers.some(isCloudAgent) ? text.agentCount : text.botCount, { count: peers.length });
  return (
    <CollapsedChips label={label} leading={<Icon name="people" size="xs" />}>
      {chips}
    </CollapsedChips>
  );
}

/** Where no exchange can be opened, a chip is no more than a name. */
function useExchangeOpening(target: ExchangeTarget, name: string) {
  const say = useTranslate();
  const { openAgentExchange } = useTranscriptInteractions();
  if (!openAgentExchange || target.id === '') return { title: name };
  return {
    title: name,
    'aria-label': say(text.openExchange, { name }),
    onClick: () => openAgentExchange(target, name),
  };
}

function CloudAgentPeerChip({ peer, entries }: WithEntries & { peer: AgentCommPeer }) {
  const opening = useExchangeOpening({ kind: 'cloud-agent', id: peer.id }, usePeerIdentity(peer).name);
  const ref = useExchangePrefetchRef(peer.id, entries);
  return (
    <KitSystemEventChip {...opening} ref={ref} leading={<CloudAgentMark sizePx={avatarPx('xs')} />}>
      <CloudAgentPeerLabel author={peer} />
    </KitSystemEventChip>
  );
}

function AgentPeerChip({ peer }: { peer: AgentCommPeer }) {
  const name = useAgentLabel(useRosterBot(peer.id)).name || peer.name;
  const opening = useExchangeOpening({ kind: 'agent', id: peer.id }, name);
  return (
    <KitSystemEventChip {...opening} leading={<PersonAvatar id={peer.id} size="xs" />}>
      {name}
    </KitSystemEventChip>
  );
}
