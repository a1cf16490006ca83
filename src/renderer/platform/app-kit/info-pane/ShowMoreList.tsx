import { type ReactNode, useState } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { text } from './messages.ts';
import { InfoPaneCardList, InfoPaneShowMoreButton } from './sections.tsx';
import { useCardHeightAnimation } from './useCardHeightAnimation.ts';

export interface ShowMoreListProps<Item> {
  headingId: string;
  /** How many items show at first, and how many more with each press. */
  pageSize: number;
  items: readonly Item[];
  renderRow(item: Item): ReactNode;
  /** Rows that stand before the items. */
  children?: ReactNode;
}

export function ShowMoreList<Item>(props: ShowMoreListProps<Item>) {
  const { headingId, pageSize, items, renderRow, children } = props;
  const say = useTranslate();
  const { cardRef, captureHeight } = useCardHeightAnimation();
  const [count, setCount] = useState(pageSize);
  return (
    <>
      <InfoPaneCardList ref={cardRef} labelledBy={headingId}>
        {children}
        {items.slice(0, count).map(renderRow)}
      </InfoPaneCardList>
      {items.length > count && (
        <div className="tamb-info-more">
          <InfoPaneShowMoreButton
            onClick={() => {
              captureHeight();
              setCount(count + pageSize);
            }}
          >
            {say(text.showMore)}
          </InfoPaneShowMoreButton>
        </div>
      )}
    </>
  );
}
