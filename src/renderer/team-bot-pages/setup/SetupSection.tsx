import { type ReactNode, useId, useState } from 'react';
import { InfoPaneEmptyCopy } from '../../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneCardList, InfoPaneShowMoreButton } from '../../platform/app-kit/info-pane/sections.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './setupSection.css';

interface SetupSectionProps {
  title?: string;
  /** Names the list where no title is drawn. */
  label?: string;
  emptyLabel?: string;
  mostRows?: number;
  rows: readonly ReactNode[];
}

/** A list that begins short: the rest comes with one press. */
export function SetupSection({ title, label, emptyLabel, mostRows = 12, rows }: SetupSectionProps) {
  const say = useTranslate();
  const headingId = useId();
  const [isExpanded, setExpanded] = useState(false);
  const shown = isExpanded ? rows : rows.slice(0, mostRows);
  const count = rows.length - shown.length;
  if (rows.length === 0 && !emptyLabel) return null;
  return (
    <section className="tamb-setup-section" aria-labelledby={headingId}>
      <KitText as="h3" id={headingId} level="label" color="tertiary" hidden={!title}>
        {title ?? label}
      </KitText>
      {rows.length === 0 ? (
        <InfoPaneEmptyCopy>{emptyLabel}</InfoPaneEmptyCopy>
      ) : (
        <InfoPaneCardList labelledBy={headingId}>{shown}</InfoPaneCardList>
      )}
      {count > 0 && (
        <InfoPaneShowMoreButton onClick={() => setExpanded(true)}>
          {say(text.showMore, { count })}
        </InfoPaneShowMoreButton>
      )}
    </section>
  );
}
