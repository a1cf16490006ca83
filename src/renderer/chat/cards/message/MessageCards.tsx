import { memo, type ReactNode, useContext } from 'react';
import type { ResultCard } from '../../../../card-formats/resultCard.ts';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { KitErrorBoundary } from '../../../platform/app-kit/failure/KitErrorBoundary.tsx';
import { serviceClock } from '../../../platform/timing/serviceClock.ts';
import { MessageProse } from '../../entry-views/body/MessageProse.tsx';
import { useTranscriptInteractions } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { useFeatureViews } from '../../featureViews.ts';
import { estimateCardHeight } from '../../plane/estimates/cards/estimateCardHeight.ts';
import { MESSAGE_COLUMN_PX } from '../../plane/messageColumn.ts';
import { entryTimestampOf } from '../../rows/entryTraits.ts';
import { cardIdentityKey } from '../inlineCards.ts';
import { receiptPlaceholderHeight } from '../order-outcomes/orderCardHeights.ts';
import type { Receipt } from '../order-outcomes/receipts.ts';
import { cardModeOf, isCardSuperseded } from './cardFacts.ts';
import { CardSlot } from './CardSlot.tsx';
import { cardStackOf } from './cardStack.ts';
import { cardViewOf } from './cardViews.ts';
import { CardWidthContext, useCardFacts } from './useCardFacts.ts';

/** A Bot's message with cards. `prose` is the whole text: it shows where no card can, also when one fails. */
export function MessageCards({ entry, prose }: { entry: TranscriptEntry; prose: ReactNode }) {
  const { byEntry, repeatingEntryIds } = useCardFacts().receipts;
  const receipts = byEntry.get(entry.id);
  const stack = cardStackOf(entry);
  if (!receipts && !stack) return repeatingEntryIds.has(entry.id) ? null : prose;
  return (
    <KitErrorBoundary boundary="card" fallback={prose} resetKey={entry}>
      <div className="tamb-card-stack">
        {receipts?.map((receipt) => (
          <ReceiptSlot key={receipt.order.orderId} receipt={receipt} />
        ))}
        {receipts && !repeatingEntryIds.has(entry.id) && prose}
        {stack?.lead && <MessageProse content={stack.lead} isSourceTrusted />}
        {stack?.cards.map((card, cardIndex) => (
          <ResultCardSlot
            key={`${cardIndex}/${cardIdentityKey(card)}`}
            {...{ card, cardIndex }}
            entryId={entry.id}
            entryTimestampMs={entryTimestampOf(entry) ?? 0}
          />
        ))}
      </div>
    </KitErrorBoundary>
  );
}

function ReceiptSlot({ receipt }: { receipt: Receipt }) {
  const views = useFeatureViews();
  return (
    <CardSlot kind="purchase" heightPx={receiptPlaceholderHeight(receipt)}>
      <views.Receipt receipt={receipt} />
    </CardSlot>
  );
}

interface ResultCardSlotProps {
  card: ResultCard;
  cardIndex: number;
  entryId: string;
  entryTimestampMs: number;
}

const ResultCardSlot = memo(function ResultCardSlot({ card, ...place }: ResultCardSlotProps) {
  const { agentId, sessionId = '', isReadOnly } = useTranscriptInteractions();
  const facts = useCardFacts();
  const widthPx = useContext(CardWidthContext) || MESSAGE_COLUMN_PX;
  const state = {
    mode: cardModeOf(facts, place.entryId, !isReadOnly),
    isSuperseded: isCardSuperseded(facts, place.entryId, place.cardIndex),
  };
  const view = cardViewOf(card.kind);
  return (
    <CardSlot
      kind={card.kind}
      heightPx={estimateCardHeight(card, { ...state, widthPx, nowMs: serviceClock.now() })}
    >
      {view && <view.View card={card} at={{ agentId, sessionId, ...place }} {...state} />}
    </CardSlot>
  );
});
