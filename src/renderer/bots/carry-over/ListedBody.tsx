import { givenAnswerOf, proposedItemsOf } from '../../../card-formats/setupProposals.ts';
import { positionsAnswerOf } from '../../../card-formats/teamSharedSetup.ts';
import { SlotActions } from './SlotFrame.tsx';
import { TickList, TickRow } from './TickRow.tsx';
import type { SlotCard } from './useSlotCard.ts';

/** Files and routines: the Bot carries them over itself once it is told which, so they are chosen only once. */
export function ListedBody({ card }: { card: SlotCard }) {
  const items = proposedItemsOf(card.slot);
  const ticked = card.isCurrent
    ? [...items.keys()].filter((position) => card.isTicked(String(position), true))
    : givenAnswerOf(card.slot).positions;
  const apply = { count: ticked.length, run: () => card.finish(positionsAnswerOf(ticked, items.length)) };
  return (
    <>
      <TickList>
        {items.map(({ name, description }, position) => (
          <TickRow
            key={position}
            title={name}
            detail={description}
            isTicked={ticked.includes(position)}
            isDisabled={card.isLocked || !card.isCurrent}
            onTick={(isTicked) => card.tick([String(position)], isTicked)}
          />
        ))}
      </TickList>
      <SlotActions card={card} apply={card.isCurrent ? apply : undefined} />
    </>
  );
}
