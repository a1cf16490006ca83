import { isValidElement, type ReactNode, useLayoutEffect, useReducer, useState } from 'react';

/** Moves from the old screen to the new, and says when the new one may show. */
export type AccessStepper = (commit: () => void) => void;

interface Access<Navigation> {
  screen: unknown;
  content: ReactNode;
  navigation: Navigation;
}

/** Content of the same component is the same screen. */
const accessScreenOf = (content: ReactNode): unknown => (isValidElement(content) ? content.type : undefined);

/** Holds a change of screen back until the stepper has made its move. Changes within a screen show at once. */
export function useShownAccess<Navigation>(
  content: ReactNode,
  navigation: Navigation,
): {
  checkoutAccessContent: ReactNode;
  checkoutAccessNavigation: Navigation;
  registerAccessStepper(stepper: AccessStepper): () => void;
} {
  const newest = { screen: accessScreenOf(content), content, navigation };
  const [, showAgain] = useReducer((count: number) => count + 1, 0);
  const [hold] = useState(() => createHold<Navigation>(newest, showAgain));
  const shown = hold.shownFor(newest);
  const isDeferred = shown !== newest;

  useLayoutEffect(() => hold.note(newest));
  useLayoutEffect(() => {
    if (isDeferred) hold.step();
  }, [hold, isDeferred, newest.screen]);

  return {
    checkoutAccessContent: shown.content,
    checkoutAccessNavigation: shown.navigation,
    registerAccessStepper: hold.register,
  };
}

function createHold<Navigation>(first: Access<Navigation>, showAgain: () => void) {
  let stepper: AccessStepper | null = null;
  let shown = first;
  let latest = first;
  const shownFor = (newest: Access<Navigation>) =>
    stepper !== null && newest.screen !== shown.screen ? shown : newest;
  return {
    shownFor,
    note(newest: Access<Navigation>) {
      latest = newest;
      shown = shownFor(newest);
    },
    step: () =>
      stepper?.(() => {
        shown = latest;
        showAgain();
      }),
    register(next: AccessStepper) {
      stepper = next;
      return () => {
        if (stepper !== next) return;
        stepper = null;
        showAgain();
      };
    },
  };
}
