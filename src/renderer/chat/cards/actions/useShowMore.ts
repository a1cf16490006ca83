import { useLocalAnswer } from '../../answers/useLocalAnswer.ts';
import { cardAnswerKeyOf } from '../cardAnswerKey.ts';
import type { CardPosition } from '../cardKind.ts';
import { CARD_PAGE_SIZE } from '../pageSizes.ts';
import { type TileFocusKeeper, useTileFocusKeeper } from '../travel/tileFocus.ts';

export interface ShownItems<Item> {
  shown: readonly Item[];
  shownCount: number;
  focus: TileFocusKeeper;
  showMore(): void;
}

export function useShowMore<Item extends { id: string }>(
  items: readonly Item[],
  at: CardPosition,
): ShownItems<Item> {
  const { value: shownCount = CARD_PAGE_SIZE, record: setShownCount } = useLocalAnswer(
    'card-shown-count',
    at.agentId,
    cardAnswerKeyOf(at),
  );
  const focus = useTileFocusKeeper();
  return {
    shown: items.slice(0, shownCount),
    shownCount,
    focus,
    showMore() {
      const [firstNew, nextCount] = [items[shownCount], shownCount + CARD_PAGE_SIZE];
      // The button that has the focus is about to go away.
      if (firstNew && nextCount >= items.length) focus.focusAfterCommit(firstNew.id);
      setShownCount(nextCount);
    },
  };
}
