import { type CellView, createCell } from '../../foundation/resources/cell.ts';
import { createFramePolicy } from '../../foundation/page/frame.ts';
import type { TurnRun } from '../../foundation/page/turnRun.ts';
import type { CreditsView } from '../client/shellActions.ts';
import { topSurface } from '../platform/overlays/openStack.ts';

export interface BillingDialogState {
  request: { view: CreditsView; isMounted: boolean } | null;
  /** Another dialog covers the view. */
  isCovered: boolean;
  /** The view is gone, and what opened it doesn't have the focus back yet. */
  isReturningFocus: boolean;
}

export interface BillingDialogStack {
  state: CellView<BillingDialogState>;
  /** What had the focus when the last view was opened. */
  readonly trigger: HTMLElement | null;
  open(view: CreditsView): void;
  /** Returns a function that uncovers the view. */
  cover(): () => void;
  dismiss(): void;
}

const frames = createFramePolicy({ name: 'billing-dialog-stack', park: 'hidden' });

/** Leaves time to draw the press that opens a view, and for what it closes to give the focus back. */
const FRAMES_BEFORE_VIEW = 2;
const FRAMES_FOR_FOCUS = 30;

/** A change of what the view is about may have put another button in the place of the pressed one. */
const openerOf = (view: CreditsView) => document.querySelector<HTMLElement>(`[data-opens-credits="${view}"]`);

/** Shows one billing view at a time, and afterwards gives the focus back to where it came from. */
export function createBillingDialogStack(focusComposer: () => void): BillingDialogStack {
  const state = createCell<BillingDialogState>(
    { request: null, isCovered: false, isReturningFocus: false },
    { name: 'billing-dialogs' },
  );
  const change = (fields: Partial<BillingDialogState>) => state.update((old) => ({ ...old, ...fields }));
  let trigger: HTMLElement | null = null;
  let task: TurnRun | null = null;

  return {
    state,
    get trigger() {
      return trigger;
    },
    open(view) {
      task?.cancel();
      const { activeElement } = document;
      trigger = activeElement instanceof HTMLElement ? activeElement : null;
      const request = { view, isMounted: false };
      change({ request, isReturningFocus: false });
      task = frames.arm(({ frame }) => {
        if (frame < FRAMES_BEFORE_VIEW) return;
        change({ request: { view, isMounted: true } });
        return 'done';
      });
    },
    cover() {
      change({ isCovered: true });
      return () => change({ isCovered: false });
    },
    dismiss() {
      const { request } = state.get();
      if (!request) return;
      task?.cancel();
      const opener = trigger;
      trigger = null;
      change({ request: null, isReturningFocus: opener !== null });
      if (!opener) return;
      const returnFocus = (frame: number): boolean => {
        // The user has gone on elsewhere, or the dialog itself has given the focus back.
        if (document.activeElement !== document.body || frame >= FRAMES_FOR_FOCUS) return true;
        const target = opener.isConnected ? opener : (openerOf(request.view) ?? topSurface());
        if (target?.closest('[inert]')) return false;
        if (target) target.focus();
        else focusComposer();
        return true;
      };
      task = frames.arm(({ frame }) => {
        if (!returnFocus(frame)) return;
        change({ isReturningFocus: false });
        return 'done';
      });
    },
  };
}
