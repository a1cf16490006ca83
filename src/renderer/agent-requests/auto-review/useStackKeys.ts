import { type DOMAttributes, useLayoutEffect, useRef } from 'react';

const isPress = ({ key }: { key: string }) => key === 'Enter' || key === ' ';

/** After an answer, the focus stays in the row, or is briefly nowhere while the pressed button disappears. */
function hasGoneElsewhere(stack: HTMLElement): boolean {
  const { activeElement, body } = document;
  return activeElement !== body && !stack.closest('.tamb-row')?.contains(activeElement);
}

/**
 * An answer by keyboard moves the focus to the next request: after a refusal to its refuse button, otherwise to the
 * request itself, since a key meant for one request must not allow the next. An answer by pointer turns no page.
 */
export function useStackKeys(turnToNext: (() => void) | undefined): DOMAttributes<HTMLElement> {
  const answer = useRef<{ stack: HTMLElement; isRefusal: boolean; hasTurned: boolean }>(null);

  useLayoutEffect(() => {
    const given = answer.current;
    if (!given) return;
    const { stack, isRefusal, hasTurned } = given;
    if (turnToNext) {
      if (hasTurned || hasGoneElsewhere(stack)) return;
      given.hasTurned = true;
      turnToNext();
    } else if (hasTurned) {
      answer.current = null;
      const request = stack.querySelector<HTMLElement>('.tamb-request');
      if (!request) return;
      request.tabIndex = -1;
      const refusal = request.querySelector<HTMLElement>('.tamb-request__actions > :last-child');
      (isRefusal && refusal ? refusal : request).focus();
    }
  });

  return {
    onPointerDown() {
      answer.current = null;
    },
    onKeyDown(event) {
      const { target, currentTarget: stack } = event;
      const button = target instanceof Element && target.closest('.tamb-request__actions > button');
      if (!button || !isPress(event)) return;
      answer.current = { stack, isRefusal: !button.nextElementSibling, hasTurned: false };
    },
  };
}
