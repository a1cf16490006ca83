import { type ComponentPropsWithRef, type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { directionalArrowStep, directionOf } from '../../input/readingDirection.ts';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import { useBothRefs } from '../../ui-kit/state/bothRefs.ts';
import { IconButton, type IconButtonProps } from '../../ui-kit/buttons/IconButton.tsx';
import './KitToolbar.css';

export interface KitToolbarProps extends ComponentPropsWithRef<'div'> {
  'aria-label': string;
  orientation?: 'horizontal' | 'vertical';
  /** For a toolbar that comes and goes beside what it is about, and is reached by a key of its own. */
  outsideTabOrder?: boolean;
}

/** One stop for Tab; the arrow keys move within. */
export function KitToolbar({
  orientation = 'horizontal',
  outsideTabOrder = false,
  className,
  style,
  ref,
  onFocus,
  onKeyDown,
  ...attributes
}: KitToolbarProps) {
  const bar = useRef<HTMLDivElement>(null);
  const attach = useBothRefs(bar, ref);
  // Buttons come and go, and one of them always has to be the stop.
  useLayoutEffect(() => {
    const items = itemsOf(bar.current!);
    const stop = items.find((item) => item.tabIndex === 0) ?? items[0];
    keepOneStop(items, outsideTabOrder ? undefined : stop);
  });
  return (
    <div
      {...attributes}
      {...composeStyle({ rootClass: 'tamb-kit-toolbar', className, style })}
      ref={attach}
      role="toolbar"
      aria-orientation={orientation}
      onFocus={(event) => {
        onFocus?.(event);
        const items = itemsOf(event.currentTarget);
        const focused = items.find((item) => item.contains(event.target));
        if (focused && !outsideTabOrder) keepOneStop(items, focused);
      }}
      onKeyDown={(event) => {
        onKeyDown?.(event);
        if (!event.defaultPrevented) moveFocus(event, orientation === 'vertical');
      }}
    />
  );
}

const itemsOf = (bar: HTMLElement) => [
  ...bar.querySelectorAll<HTMLElement>('button:not(:disabled), a[href]'),
];

function keepOneStop(items: readonly HTMLElement[], stop: HTMLElement | undefined): void {
  for (const item of items) item.tabIndex = item === stop ? 0 : -1;
}

const verticalStep = (key: string) => (key === 'ArrowDown' ? 1 : key === 'ArrowUp' ? -1 : null);

function moveFocus(event: KeyboardEvent<HTMLDivElement>, isVertical: boolean): void {
  const items = itemsOf(event.currentTarget);
  const at = items.findIndex((item) => item === document.activeElement);
  if (at < 0) return;
  const step = isVertical
    ? verticalStep(event.key)
    : directionalArrowStep(event.key, directionOf(event.currentTarget));
  const to = step
    ? at + step + items.length
    : event.key === 'Home'
      ? 0
      : event.key === 'End'
        ? items.length - 1
        : null;
  if (to === null) return;
  event.preventDefault();
  items[to % items.length]?.focus();
}

export const KitToolbarButton = (props: IconButtonProps) => <IconButton rounded={false} {...props} />;
