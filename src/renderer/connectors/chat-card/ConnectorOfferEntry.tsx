import { useMemo } from 'react';
import { connectorOffersOf } from '../../../card-formats/connectorOffers.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { useAnswerable } from '../../chat/answers/answerable.ts';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { KitSurface } from '../../platform/app-kit/surface/KitSurface.tsx';
import { ConnectorRowsContext } from '../card/ConnectorCard.tsx';
import { ConnectorCardForKey } from './ConnectorCardForKey.tsx';

/** A message in which a Bot offers one connector, or several. */
export function ConnectorOfferEntry({ entry, agentId }: CardViewProps<SendMessageEntry>) {
  const offers = useMemo(() => connectorOffersOf(entry.message), [entry.message]);
  const answerable = useAnswerable(entry);
  const [first] = offers;
  if (!first) return <UnknownMessageRow entry={entry} />;
  const address = answerable.kind === 'yes' ? answerable : { agentId, sessionId: undefined };
  const cards = offers.map((offer) => (
    <ConnectorCardForKey
      key={offer.serverId ?? offer.connector}
      offer={offer}
      cardId={entry.id}
      agentId={address.agentId}
      sessionId={address.sessionId}
      isReadOnly={answerable.kind !== 'yes'}
    />
  ));
  return (
    <RequestEntry entry={entry} subject={offers.map(({ connector }) => connector).join(', ')}>
      {offers.length === 1 ? (
        cards
      ) : (
        <ConnectorRowsContext value={true}>
          <KitSurface surface="elevated">{cards}</KitSurface>
        </ConnectorRowsContext>
      )}
    </RequestEntry>
  );
}
