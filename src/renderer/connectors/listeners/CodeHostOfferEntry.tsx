import { codeHostOfferOf } from '../../../card-formats/connectOffers.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { codeHostName } from '../../../foundation/model/connectors/codeHosts.ts';
import { useAnswerable } from '../../chat/answers/answerable.ts';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { useConnectAwaited } from '../../chat/answers/useConnectAwaited.ts';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { SourceControlConnectCard } from './SourceControlConnectCard.tsx';

export function CodeHostOfferEntry({ entry, agentId }: CardViewProps<SendMessageEntry>) {
  const offer = codeHostOfferOf(entry.message);
  const isReadOnly = useAnswerable(entry).kind !== 'yes';
  const keptWait = useConnectAwaited({ agentId, entryId: entry.id });
  return (
    <RequestEntry entry={entry} {...(offer.provider && { subject: codeHostName(offer.provider) })}>
      <SourceControlConnectCard {...offer} {...{ isReadOnly, keptWait }} />
    </RequestEntry>
  );
}
