import type { ReactNode } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import './KitLabelSwap.css';
import { text } from '../messages.ts';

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

export function CopyStateLabel({ align, isCopied }: { align?: Align; isCopied: boolean }) {
  const say = useTranslate();
  const labels = { idle: say(text.copyLink), copied: say(text.copied) };
  return <KitLabelSwap active={isCopied ? 'copied' : 'idle'} align={align} labels={labels} />;
}
