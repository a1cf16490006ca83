import type { KeyboardEvent, SyntheticEvent } from 'react';

function refuse(event: SyntheticEvent<HTMLElement>): void {
  // The primitive marks a popup so as soon as it is closed.
  if (!event.currentTarget.hasAttribute('data-closed')) return;
  event.preventDefault();
  event.stopPropagation();
}

/**
 * Props of a popup, which goes on having the focus until it has faded out. Whoever leaves it and types on would press the
 * button that had the focus, such as one that pays. Other keys pass: a second Escape is for what lies below.
 */
export const noPressOnceClosed = {
  onClickCapture: refuse,
  onKeyDownCapture(event: KeyboardEvent<HTMLElement>) {
    if (event.key === 'Enter' || event.key === ' ') refuse(event);
  },
};
