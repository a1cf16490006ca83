import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { NativePluginId } from '../../../foundation/model/connectors/nativePlugins.ts';
import { useAnswerable } from '../../chat/answers/answerable.ts';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { NativeConnectorCard } from './NativeConnectorCard.tsx';

const offerEntryOf = (native: NativePluginId) =>
  function NativeOfferEntry({ entry }: CardViewProps<SendMessageEntry>) {
    const isReadOnly = useAnswerable(entry).kind !== 'yes';
    const { reason } = entry.message as Readonly<Record<string, unknown>>;
    return (
      <RequestEntry entry={entry} variant="question">
        <NativeConnectorCard
          native={native}
          reason={typeof reason === 'string' && reason.trim() !== '' ? reason : undefined}
          isReadOnly={isReadOnly}
          offersDisconnect
        />
      </RequestEntry>
    );
  };

export const OnePasswordOfferEntry = offerEntryOf('onepassword');
export const EmailOfferEntry = offerEntryOf('email');
