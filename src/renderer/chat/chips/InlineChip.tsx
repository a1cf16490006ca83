import type { ComponentProps, KeyboardEvent, MouseEvent, ReactNode } from 'react';
import '../../platform/app-kit/chips/pills.css';
import { LinkMarkLayout } from '../links/LinkMarkLayout.tsx';
import './inlineChips.css';

/** Makes a span in running text answer as a button does. */
export const activatedBy = (activate: () => void) => ({
  role: 'button',
  tabIndex: 0,
  onClick(event: MouseEvent) {
    event.preventDefault();
    activate();
  },
  onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    activate();
  },
});

export interface InlineChipProps extends ComponentProps<'span'> {
  mark: ReactNode;
  onActivate(): void;
}

export const InlineChip = ({ mark, onActivate, children, ...attributes }: InlineChipProps) => (
  <span {...attributes} {...activatedBy(onActivate)}>
    <LinkMarkLayout mark={mark}>{children}</LinkMarkLayout>
  </span>
);
