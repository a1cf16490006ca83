import type { KeyboardEvent, SyntheticEvent } from 'react';

function swallow(event: Pick<SyntheticEvent, 'preventDefault' | 'stopPropagation'>): void {
  event.preventDefault();
  event.stopPropagation();
}

const swallowActivation = (event: KeyboardEvent) => {
  if (event.key === 'Enter' || event.key === ' ') swallow(event);
};

/** Disables a native control. It can stay where Tab finds it, so that people learn why nothing happens. */
export function nativeDisabledProps(disabled?: boolean, focusableWhenDisabled?: boolean) {
  if (disabled !== true) return { disabled: false };
  if (focusableWhenDisabled !== true) return { disabled: true };
  return { 'aria-disabled': true, onClickCapture: swallow, onKeyDownCapture: swallowActivation };
}
