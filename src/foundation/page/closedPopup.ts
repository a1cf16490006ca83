import type { KeyboardEvent, SyntheticEvent } from 'react';

/**
 * Props of what goes on having the focus, and taking clicks, until it is off the screen. Whoever leaves it and presses or
 * types on would press the button that had the focus, such as one that pays. Other keys pass: a second Escape is for what
 * lies below.
 */
export function noPressOnce(isClosed: (popup: HTMLElement) => boolean) {
  function refuse(event: SyntheticEvent<HTMLElement>): void {
    if (!isClosed(event.currentTarget)) return;
    event.preventDefault();
    event.stopPropagation();
  }
  return {
    onClickCapture: refuse,
    onKeyDownCapture(event: KeyboardEvent<HTMLElement>) {
      if (event.key === 'Enter' || event.key === ' ') refuse(event);
    },
  };
}

/** For a popup that fades out. The primitive marks it so as soon as it is closed. */
export const noPressOnceClosed = noPressOnce((popup) => popup.hasAttribute('data-closed'));
