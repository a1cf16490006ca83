import { type ReactNode, useId } from 'react';
import type { ReadView } from '../../client/reads/readView.tsx';
import { InfoPaneEmptyCopy } from '../../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../platform/app-kit/info-pane/sections.tsx';

interface ListSectionProps<Item> {
  heading: string;
  action?: ReactNode;
  read: ReadView<readonly Item[]>;
  emptyText: string;
  renderRow(item: Item): ReactNode;
}

/** A titled list, which shows by itself that it is loading, has failed or is empty. */
export function ListSection<Item>({ heading, action, read, emptyText, renderRow }: ListSectionProps<Item>) {
  const headingId = useId();
  const empty = <InfoPaneEmptyCopy>{emptyText}</InfoPaneEmptyCopy>;
  return (
    <InfoPaneSection {...{ heading, headingId }} headingTrailing={action}>
      {read.row({
        empty,
        unavailable: empty,
        value: (items) =>
          items.length === 0 ? (
            empty
          ) : (
            <InfoPaneCardList labelledBy={headingId}>{items.map(renderRow)}</InfoPaneCardList>
          ),
      })}
    </InfoPaneSection>
  );
}
