import { isKeyboardNavigation } from '../../platform/behaviours/keyboardNavigation.ts';
import { playStageExit } from './exit.ts';
import { watchFocusReturn } from './focusReturn.ts';
import { trapFocus } from './focusTrap.ts';
import { inertOutsideStage } from './inertOutside.ts';
import { createStageScrim } from './scrim.ts';
import { closeTransition, openTransition } from './transition/prepare.ts';
import type { RunningTransition } from './transition/runTransition.ts';

export interface PresentedStage {
  /** Plays the way out, then calls `onClosed`. */
  close(): void;
  dispose(): void;
}

/** All that a card's stage does to the page around it, from its opening to its removal. */
export function presentStage({
  stage,
  invoker,
  isTop,
  onClosing,
  onClosed,
}: {
  stage: HTMLElement;
  invoker: Element | null;
  isTop(): boolean;
  onClosing?(): void;
  onClosed(): void;
}): PresentedStage {
  const layer = stage.querySelector<HTMLElement>('.tamb-card-stage__layer');
  const card = invoker?.closest<HTMLElement>('.tamb-card');
  const context = layer && card && { stage, layer, card };
  const focusedBefore = stage.ownerDocument.activeElement;
  const scrim = createStageScrim(stage, close);
  const openOutside = inertOutsideStage(stage);
  const releases = [openOutside, trapFocus(stage, isTop)];
  if (!stage.contains(stage.ownerDocument.activeElement)) stage.focus({ preventScroll: true });

  let running: RunningTransition | undefined;
  let isClosing = false;
  // Runs before the first paint, and after the content has drawn what depends on its measured size.
  const opening = requestAnimationFrame(() => {
    if (context) running = openTransition(context);
  });

  function close(): void {
    if (isClosing) return;
    isClosing = true;
    onClosing?.();
    cancelAnimationFrame(opening);
    scrim.leave();
    // Many users go on writing at once. If the page stayed inert during the fade, their first letters would go nowhere.
    stage.dataset.closed = '';
    openOutside();
    running = context ? closeTransition(context, running, onClosed) : undefined;
    running ??= { stop: playStageExit(stage, onClosed) };
  }

  return {
    close,
    dispose() {
      cancelAnimationFrame(opening);
      running?.stop();
      for (const release of releases) release();
      // A press on a card's map has no control of its own to go back to.
      const target = invoker?.matches('button, a, [tabindex]')
        ? invoker
        : (card?.querySelector('button:not([tabindex="-1"])') ?? focusedBefore);
      // The press that closed the stage came before this watch.
      if (target instanceof HTMLElement) watchFocusReturn(target, isKeyboardNavigation(target.ownerDocument));
      scrim.leave();
    },
  };
}
