import { type ComponentProps, type CSSProperties, memo } from 'react';
import type { Point } from '../../../../foundation/mapProjection.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import './map.css';

export interface PinLook {
  icon: IconName;
  hue: 'green' | 'orange' | 'magenta' | 'purple' | 'blue' | 'cyan' | 'red';
}

type ButtonProps = ComponentProps<'button'>;

/** Pins are reached by the pointer. The keyboard has the listing, which holds the same places. */
export const MapSpot = ({ at, ...attributes }: { at: Point } & ButtonProps) => (
  <button
    type="button"
    tabIndex={-1}
    {...attributes}
    className="tamb-map__spot"
    style={{ transform: `translate(${at.x}px, ${at.y}px)` }}
  />
);

export const PinDot = memo(function PinDot({
  icon,
  hue,
  isExpanded = false,
}: PinLook & { isExpanded?: boolean }) {
  return (
    <span
      className="tamb-map__dot"
      data-expanded={isExpanded || undefined}
      style={{ '--pin-fill': `var(--mivren-${hue}-fill)` } as CSSProperties}
    >
      <Icon name={icon} size={isExpanded ? 'md' : 'xs'} aria-hidden />
    </span>
  );
});

export const PinLabel = ({
  name,
  offsetPx,
  widthPx,
}: {
  name: string;
  offsetPx: number;
  widthPx: number;
}) => (
  <span className="tamb-map__label" dir="auto" style={{ top: offsetPx, width: widthPx }}>
    {name}
  </span>
);

export const PricePin = ({
  priceText,
  isOnDarkMap,
  isSelected = false,
}: {
  priceText: string;
  isOnDarkMap: boolean;
  isSelected?: boolean;
}) => (
  <KitText
    className="tamb-map__price"
    level="caption"
    weight="semibold"
    dir="ltr"
    data-price-pin
    data-on-dark={isOnDarkMap || undefined}
    data-selected={isSelected || undefined}
  >
    {priceText}
  </KitText>
);
