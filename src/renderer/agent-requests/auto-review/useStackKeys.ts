import { type DOMAttributes, useLayoutEffect, useRef } from 'react';

const isPress = ({ key }: { key: string }) => key === 'Enter' || key === ' ';

/** The answer leaves the focus in the row, or nowhere for the moment in which the pressed button goes. */
function hasGoneElsewhere(stack: HTMLElement): boolean {
  const { activeElement, body } = document;
  return activeElement !== body && !stack.closest('.tamb-row')?.contains(activeElement);
}

/**
 * Whoever answers by keyboard comes to the next request by that: from a refusal to its refusal, else to the request
 * itself, since a key that was meant for one must not allow the other. Under a pointer no page turns.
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
