import { type RefObject, useEffectEvent, useLayoutEffect } from 'react';

interface StepFocus {
  /** Where the dialog's steps take turns. */
  body: RefObject<HTMLElement | null>;
  /** Names the current one. */
  step: string;
  /** Null leaves the focus to the dialog itself. */
  targetIn(body: HTMLElement): HTMLElement | null | undefined;
}

/** Moves the focus along when a dialog goes on to its next step, unless a control has it that is still there. */
export function useStepFocus({ body, step, targetIn }: StepFocus): void {
  const takeFocus = useEffectEvent((element: HTMLElement) => {
    // The control that led here is gone, or was disabled while the answer was awaited.
    const focused = document.activeElement;
    if (focused === element || !element.contains(focused)) targetIn(element)?.focus();
  });
  // Before the next key, which may be the first digit of a code.
  useLayoutEffect(() => {
    const element = body.current;
    const frame = element?.closest('[role="dialog"]');
    if (!element || !frame) return undefined;
    takeFocus(element);
    // The frame takes the focus of a control that has gone, at some moment of its own.
    const passOn = ({ target }: Event) => target === frame && takeFocus(element);
    frame.addEventListener('focusin', passOn);
    return () => frame.removeEventListener('focusin', passOn);
  }, [body, step]);
}
