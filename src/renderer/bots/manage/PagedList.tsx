import { type ReactNode, useState } from 'react';
import { InfoPaneCardList, InfoPaneShowMoreButton } from '../../platform/app-kit/info-pane/sections.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

interface PagedListProps<Item> {
  headingId: string;
  pageSize: number;
  items: readonly Item[];
  renderRow(item: Item): ReactNode;
  /** Rows that stand before the items. */
  children?: ReactNode;
}

export function PagedList<Item>({ headingId, pageSize, items, renderRow, children }: PagedListProps<Item>) {
  const say = useTranslate();
  const [count, setCount] = useState(pageSize);
  return (
    <>
      <InfoPaneCardList labelledBy={headingId}>
        {children}
        {items.slice(0, count).map(renderRow)}
      </InfoPaneCardList>
      {items.length > count && (
        <div className="tamb-manage__more">
          <InfoPaneShowMoreButton onClick={() => setCount(count + pageSize)}>
            {say(text.showMore)}
          </InfoPaneShowMoreButton>
        </div>
      )}
    </>
  );
}
