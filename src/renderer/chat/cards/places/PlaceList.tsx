import { memo, type ReactNode, type RefCallback } from 'react';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { attachHorizontalWheelScroll } from '../../../platform/behaviours/horizontalScroll.ts';
import { useNowMs } from '../../../platform/timing/useNowMs.ts';
import { stageMarkers } from '../../stage/markers.ts';
import { PlaceHoursLine } from './HoursLine.tsx';
import { PhotoCredit } from './photoCredits.tsx';
import { pinLookOf } from './placeCategory.ts';
import type { PlaceEntry } from './placeEntry.ts';
import { PlacePhoto, RatingBadge, SummaryLine, usePlaceKindText } from './placeParts.tsx';

export interface PlaceListProps {
  label: string;
  entries: readonly PlaceEntry[];
  /** `rows` stand in a card, a `column` scrolls in a stage, a `strip` scrolls sideways in either. */
  layout: 'rows' | 'column' | 'strip';
  selectedId?: string | undefined;
  onOpen(id: string, invoker: HTMLElement): void;
  /** The pointer or the focus has come to a place. */
  onPoint?(id: string): void;
  /** A control of its own at the end of a row. */
  trailingOf?(entry: PlaceEntry): ReactNode;
  /** For the button that opens a place. */
  openRefOf?(id: string): RefCallback<HTMLElement>;
}

const TEXT_LEVELS = { rows: 'label', strip: 'body2', column: 'body1' } as const;

const attachStrip = (strip: HTMLElement | null) => (strip ? attachHorizontalWheelScroll(strip) : undefined);

export function PlaceList({
  label,
  entries,
  layout,
  selectedId,
  onOpen,
  onPoint,
  trailingOf,
  openRefOf,
}: PlaceListProps) {
  const nowMs = useNowMs();
  const strip = layout === 'strip' && { ref: attachStrip, [stageMarkers.strip]: '' };
  return (
    <ul
      key={layout}
      className="tamb-place-list"
      aria-label={label}
      data-places-track={layout}
      // A stage gives it the focus at first, so that the keys scroll.
      tabIndex={layout === 'column' ? -1 : undefined}
      {...strip}
    >
      {entries.map((entry) => {
        const { id, name } = entry.place;
        return (
          <li
            key={id}
            className="tamb-place-item"
            data-place-id={id}
            data-selected={id === selectedId || undefined}
          >
            <button
              ref={openRefOf?.(id)}
              type="button"
              className="tamb-place-item__open"
              aria-label={name}
              aria-haspopup={layout === 'column' ? undefined : 'dialog'}
              onClick={({ currentTarget }) => onOpen(id, currentTarget)}
              onFocus={() => onPoint?.(id)}
              onPointerMove={() => onPoint?.(id)}
            />
            <PlaceFace entry={entry} layout={layout} nowMs={nowMs} />
            {trailingOf && <span className="tamb-place-item__trailing">{trailingOf(entry)}</span>}
          </li>
        );
      })}
    </ul>
  );
}

const PlaceFace = memo(function PlaceFace({
  entry,
  layout,
  nowMs,
}: {
  entry: PlaceEntry;
  layout: PlaceListProps['layout'];
  nowMs: number;
}) {
  const {
    name,
    rating,
    photos: [photo],
  } = entry.place;
  const kindText = usePlaceKindText(entry);
  const isStrip = layout === 'strip';
  const isRow = layout === 'rows';
  return (
    <>
      <span className="tamb-place-item__photo">
        <PlacePhoto url={photo?.url} placeholderIcon={pinLookOf(entry.category).icon} />
        {isStrip && <RatingBadge rating={rating} isOnPhoto />}
        {isStrip && photo && <PhotoCredit photo={photo} />}
      </span>
      <span className="tamb-place-item__text">
        <KitText weight="medium" truncate aria-hidden>
          <bdi>{name}</bdi>
        </KitText>
        <span className="tamb-place-item__facts">
          {!isStrip && <RatingBadge rating={rating} />}
          <KitText level="label" color="tertiary" truncate>
            <bdi>{kindText || (isRow && entry.summary)}</bdi>
          </KitText>
          {isRow && photo && <PhotoCredit photo={photo} />}
        </span>
        <PlaceHoursLine
          {...{ entry, nowMs }}
          level={TEXT_LEVELS[layout]}
          extraFact={isRow && kindText ? entry.summary : undefined}
        />
        {!isRow && <SummaryLine entry={entry} level={TEXT_LEVELS[layout]} />}
      </span>
    </>
  );
});
