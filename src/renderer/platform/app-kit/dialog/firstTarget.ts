import { tabbableElements } from '../../input/tabbable.ts';

/** Whoever opens a dialog doesn't want to close it first of all. */
export const firstTarget = (dialog: HTMLElement | null): HTMLElement | undefined =>
  dialog
    ? tabbableElements(dialog)
        .filter((element) => element instanceof HTMLElement)
        .find((element) => !element.matches('.tamb-dialog__close'))
    : undefined;
