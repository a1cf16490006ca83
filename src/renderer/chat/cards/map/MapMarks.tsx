import type { MouseEvent } from 'react';
import type { Point } from '../../../../foundation/mapProjection.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { columnsOf } from '../../rows/estimates/columns.ts';
import { avoidControls, edgePointerTo, groupOffscreenPointers } from './edgePointers.ts';
import { clusterMapLabels, layoutPinLabels } from './labelLayout.ts';
import { type MapFrame, type MapView, screenPointOf, visibleRectOf } from './mapView.ts';
import { text } from './messages.ts';
import { MapSpot, PinDot, PinLabel, type PinLook, PricePin } from './pins.tsx';
import { holds, type Rect, rectAround } from './rects.ts';

const COLUMN_PX = 6.6;
const POINTER_PX = 40;
const WIDEST_LABEL_PX = 148;

export interface MapMark {
  id: string;
  name: string;
  /** From `worldPointOf`. */
  point: Point;
  face: ({ kind: 'pin' } & PinLook) | { kind: 'price'; priceText: string };
}

export interface MapMarksProps {
  marks: readonly MapMark[];
  view: MapView;
  frame: MapFrame;
  controls: readonly Rect[];
  selectedId: string | undefined;
  isOnDarkMap: boolean;
  onPick(id: string, event: MouseEvent<HTMLElement>): void;
  /** For marks that lie outside, or too close to be told apart. */
  onReveal(marks: readonly MapMark[], event: MouseEvent<HTMLElement>): void;
}

/** Labels are drawn in boxes of this width, so that they don't overlap where the layout keeps them apart. */
const widthOf = (words: string, paddingPx: number) =>
  Math.min(WIDEST_LABEL_PX, Math.ceil(columnsOf(words) * COLUMN_PX) + paddingPx);

/** Text between two pixels is blurred. */
const onWholePixels = ({ x, y }: Point): Point => ({ x: Math.round(x), y: Math.round(y) });

export function MapMarks({
  marks,
  view,
  frame,
  controls,
  selectedId,
  isOnDarkMap,
  onPick,
  onReveal,
}: MapMarksProps) {
  const { say, locale } = useTexts();
  const visible = visibleRectOf(frame);
  const placed = marks.map((mark) => ({ ...mark, ...onWholePixels(screenPointOf(mark.point, view)) }));
  const inside = placed.filter((mark) => holds(visible, mark));
  const pins = inside.flatMap(({ face, ...mark }) =>
    face.kind === 'pin' ? { ...mark, face, widthPx: widthOf(mark.name, 10) } : [],
  );
  const prices = inside.flatMap(({ face, ...mark }) =>
    face.kind === 'price' ? { ...mark, face, widthPx: widthOf(face.priceText, 20) } : [],
  );
  const clusters = [
    ...clusterMapLabels(prices.filter(({ id }) => id !== selectedId)),
    ...clusterMapLabels(prices.filter(({ id }) => id === selectedId)),
  ];
  const outside = placed
    .filter((mark) => !holds(visible, mark))
    .map((mark) => ({ ...mark, pointer: edgePointerTo(mark, frame) }));
  const pointers = groupOffscreenPointers(outside, frame).map((pointer) => ({
    ...pointer,
    ...avoidControls(pointer, { frame, controls, sizePx: POINTER_PX }),
  }));
  const pointerRects = pointers.map((at) => rectAround(at, POINTER_PX, POINTER_PX));
  const layouts = layoutPinLabels({ pins, selectedId, controls: [...controls, ...pointerRects] });

  return (
    <>
      {pins.map(({ id, name, x, y, face, widthPx }) => {
        const { isCovered, isExpanded = false, label } = layouts.get(id) ?? {};
        return (
          <MapSpot
            key={id}
            at={{ x, y }}
            aria-label={name}
            aria-pressed={id === selectedId}
            data-covered={isCovered || undefined}
            onClick={(event) => onPick(id, event)}
          >
            <PinDot icon={face.icon} hue={face.hue} isExpanded={isExpanded} />
            {label && !label.isCrowded && (
              <PinLabel name={name} offsetPx={Math.round(label.top - y)} widthPx={widthPx} />
            )}
          </MapSpot>
        );
      })}
      {clusters.map(({ members, members: [first, second], ...at }) => {
        if (!first) return null;
        const { id, name, face } = first;
        return second ? (
          <MapSpot
            key={id}
            at={at}
            aria-label={say(text.cluster, { count: members.length })}
            onClick={(event) => onReveal(members, event)}
          >
            <PricePin priceText={members.length.toLocaleString(locale)} isOnDarkMap={isOnDarkMap} />
          </MapSpot>
        ) : (
          <MapSpot
            key={id}
            at={at}
            aria-label={say(text.pricedPin, { name, price: face.priceText })}
            aria-pressed={id === selectedId}
            onClick={(event) => onPick(id, event)}
          >
            <PricePin priceText={face.priceText} isOnDarkMap={isOnDarkMap} isSelected={id === selectedId} />
          </MapSpot>
        );
      })}
      {pointers.map(({ members, angleDeg, ...at }) => (
        <MapSpot
          key={members[0]?.id}
          at={at}
          aria-label={say(text.offscreen, { count: members.length })}
          onClick={(event) => onReveal(members, event)}
        >
          <span className="tamb-map__pointer">
            <Icon name="arrow-up" size="2xs" style={{ rotate: `${angleDeg + 90}deg` }} aria-hidden />
            {members.length > 1 && members.length.toLocaleString(locale)}
          </span>
        </MapSpot>
      ))}
    </>
  );
}
