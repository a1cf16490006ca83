import { type RefObject, useEffectEvent, useLayoutEffect } from 'react';

interface StepFocus {
  /** The element that holds the current step. */
  body: RefObject<HTMLElement | null>;
  /** Names the current step. */
  step: string;
  /** Null leaves the focus to the dialog itself. */
  targetIn(body: HTMLElement): HTMLElement | null | undefined;
}

/** Moves the focus to the next step of a dialog, unless a control that is still there has it. */
export function useStepFocus({ body, step, targetIn }: StepFocus): void {
  const takeFocus = useEffectEvent((element: HTMLElement) => {
    // The control that led here is gone, or was disabled while the answer was awaited.
    const focused = document.activeElement;
    if (focused === element || !element.contains(focused)) targetIn(element)?.focus();
  });
  // Runs before the next key, which may be the first digit of a code.
  useLayoutEffect(() => {
    const element = body.current;
    const frame = element?.closest('[role="dialog"]');
    if (!element || !frame) return undefined;
    takeFocus(element);
    // When the focused control disappears, the dialog's frame takes the focus at some later moment.
    const passOn = ({ target }: Event) => target === frame && takeFocus(element);
    frame.addEventListener('focusin', passOn);
    return () => frame.removeEventListener('focusin', passOn);
  }, [body, step]);
}
