import { listenerOfferOf } from '../../../card-formats/connectOffers.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { useAnswerable } from '../../chat/answers/answerable.ts';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { useConnectAwaited } from '../../chat/answers/useConnectAwaited.ts';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { ListenerPlatformCard } from './ListenerPlatformCard.tsx';
import { text } from './messages.ts';
import { platformManifestOf } from './platformManifests.ts';

export function ListenerOfferEntry({ entry, agentId }: CardViewProps<SendMessageEntry>) {
  const say = useTranslate();
  const offer = listenerOfferOf(entry.message);
  const isReadOnly = useAnswerable(entry).kind !== 'yes';
  const keptWait = useConnectAwaited({ agentId, entryId: entry.id });
  if (!offer || !platformManifestOf(offer.platform)) return <UnknownMessageRow entry={entry} />;
  const { platform, reason } = offer;
  return (
    <RequestEntry entry={entry} subject={platformManifestOf(platform)?.displayName}>
      <ListenerPlatformCard {...{ platform, isReadOnly, keptWait }} subtitle={reason ?? say(text.wantsIt)} />
    </RequestEntry>
  );
}
