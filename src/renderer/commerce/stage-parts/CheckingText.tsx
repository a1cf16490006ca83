import type { ComponentPropsWithRef } from 'react';
import { bidiIsolated } from '../../chat/cards/travel/resultTexts.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useReach } from '../../client/box/reach.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitShimmerText } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

/** What the Bot is looking up for a stage, or why it can't yet. Only one of these in a stage is announced. */
export function CheckingText({
  isAnnounced = false,
  children,
  ...attributes
}: { isAnnounced?: boolean } & Omit<ComponentPropsWithRef<'p'>, 'color'>) {
  const say = useTranslate();
  const { agentId } = useTranscriptInteractions();
  const { snapshots } = useClient().roster;
  const harness = useStoreSelector(snapshots, ({ agentsById }) => agentsById.get(agentId ?? '')?.harness);
  const name = useStoreSelector(snapshots, ({ agentsById }) => agentsById.get(agentId ?? '')?.name ?? '');
  const reach = useReach({ harness });
  return (
    <KitText as="p" color="secondary" role={isAnnounced ? 'status' : undefined} {...attributes}>
      {reach === 'offline' || reach === 'unreachable' ? (
        say(text[reach], { name: bidiIsolated(name) })
      ) : (
        <KitShimmerText>{children}</KitShimmerText>
      )}
    </KitText>
  );
}
