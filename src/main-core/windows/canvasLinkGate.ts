import type { Page } from '../../desktop-runtime/contract/pages.ts';
import type { Clock } from '../../foundation/clock.ts';
import { createUserActivationGate } from './activationGate.ts';

/** Opens the links that the user follows in the page or in a canvas, and nothing that a script opens by itself. */
export function attachTambCanvasLinkGate(
  page: Pick<Page, 'onInput' | 'focusedFrameUrl'>,
  openExternalUrl: (url: string) => void,
  clock?: Clock,
): (url: string) => void {
  const gate = createUserActivationGate(page, clock);
  return (url) => {
    const admission = gate.admit(url);
    if (admission.kind === 'admitted') openExternalUrl(admission.url);
  };
}
