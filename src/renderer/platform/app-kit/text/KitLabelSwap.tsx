import type { ReactNode } from 'react';
import './KitLabelSwap.css';

type Align = 'center' | 'start';

export interface KitLabelSwapProps<Key extends string> {
  active: Key;
  labels: Readonly<Partial<Record<Key, ReactNode>>>;
  align?: Align;
}

/** Shows one of several labels, and is always as wide as the widest. */
export const KitLabelSwap = <Key extends string>({
  active,
  labels,
  align = 'center',
}: KitLabelSwapProps<Key>) => (
  <span className="tamb-kit-label-swap" data-align={align}>
    {Object.entries<ReactNode>(labels).map(
      ([key, label]) =>
        label != null && (
          <span key={key} aria-hidden={key === active ? undefined : true}>
            {label}
          </span>
        ),
    )}
  </span>
);
