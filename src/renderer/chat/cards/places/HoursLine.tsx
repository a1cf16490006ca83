import { Fragment } from 'react';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { nextChangeOf, type OpenState, openStateOf, weekOf } from './openingHours.ts';
import { hoursTextsOf } from './hoursTexts.ts';
import { text } from './messages.ts';
import type { PlaceEntry } from './placeEntry.ts';
import './places.css';

export interface HoursLineProps {
  state: OpenState;
  /** Empty ones are left out. */
  parts: readonly (string | undefined)[];
  level?: 'label' | 'body1' | 'body2';
  id?: string;
}

/** "Open · Closes 10:00 PM". */
export function HoursLine({ state, parts, level = 'label', id }: HoursLineProps) {
  const say = useTranslate();
  const shown = parts.filter(Boolean);
  if (state === 'unknown' && shown.length === 0) return null;
  return (
    <KitText id={id} level={level} color={level === 'label' ? 'tertiary' : 'secondary'} truncate>
      {state !== 'unknown' && (
        <span className="tamb-open-state" data-state={state}>
          {say(text[state])}
        </span>
      )}
      {shown.map((part, index) => (
        <Fragment key={index}>
          {(index > 0 || state !== 'unknown') && <span aria-hidden> · </span>}
          <bdi>{part}</bdi>
        </Fragment>
      ))}
    </KitText>
  );
}

export function PlaceHoursLine({
  entry: { place, toldAtMs },
  nowMs,
  extraFact,
  level,
}: {
  entry: PlaceEntry;
  nowMs: number;
  /** Follows the hours. */
  extraFact?: string | undefined;
} & Pick<HoursLineProps, 'level'>) {
  const texts = useTexts();
  const state = openStateOf(place, weekOf(place, nowMs, texts.locale), nowMs, toldAtMs);
  return (
    <HoursLine
      state={state}
      {...(level && { level })}
      parts={[hoursTextsOf(texts).detailText(nextChangeOf(place, state, nowMs)), extraFact]}
    />
  );
}
