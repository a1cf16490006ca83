import { type RefObject, useEffect, useEffectEvent } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { useEntriesSelector } from '../../chat/cards/actions/useEntriesSelector.ts';
import { isEditableField } from '../../platform/input/textFields.ts';
import { localToolAskOf } from '../../client/entries/localToolAsk.ts';
import { INFO_PANE_ID } from '../../client/shellActions.ts';
import { isAnyOverlayOpen } from '../../platform/overlays/openStack.ts';

const isNewestPendingAsk = (entries: readonly TranscriptEntry[], entryId: string) =>
  entries.findLast((entry) => localToolAskOf(entry)?.status === 'pending')?.id === entryId;

/** Rows stay mounted a little beyond the window's edge, and under what covers the chat. */
function isInSight(card: HTMLElement): boolean {
  const { top, bottom } = card.getBoundingClientRect();
  return (
    card.checkVisibility({ visibilityProperty: true }) &&
    !card.closest('[inert]') &&
    bottom > 0 &&
    top < innerHeight
  );
}

/** Elsewhere the key means what has the focus, such as a list or the find bar, or the pane over the chat. */
function isMeantForConversation(card: HTMLElement): boolean {
  const { activeElement: focused, body } = document;
  const isHere = !focused || focused === body || card.closest('[role="log"]')?.contains(focused) === true;
  return isHere && !document.querySelector(`#${INFO_PANE_ID}[data-over-chat]`);
}

/** Escape denies the newest ask, unless the key means something nearer: a field, a menu, a dialog. */
export function useEscapeDenies(
  card: RefObject<HTMLElement | null>,
  entryId: string,
  deny: (() => void) | null,
): void {
  const isTarget = useEntriesSelector(entryId, isNewestPendingAsk) && deny !== null;
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const { key, repeat, shiftKey, ctrlKey, altKey, metaKey, defaultPrevented } = event;
    if (key !== 'Escape' || repeat || shiftKey || ctrlKey || altKey || metaKey || defaultPrevented) return;
    if (isEditableField(event.target) || isAnyOverlayOpen() || !card.current) return;
    if (!isInSight(card.current) || !isMeantForConversation(card.current)) return;
    event.preventDefault();
    event.stopPropagation();
    deny?.();
  });
  useEffect(() => {
    if (!isTarget) return;
    addEventListener('keydown', onKeyDown, true);
    return () => removeEventListener('keydown', onKeyDown, true);
  }, [isTarget]);
}
