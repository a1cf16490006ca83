import { type RefObject, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { libraryPinKey } from '../../contracts/host/libraryPin.ts';
import { useExposedGate } from '../client/experiments/featureGates.ts';
import { useLibraryPin } from '../client/library/useLibraryPin.ts';
import { useShowToast } from '../client/notices/Toasts.tsx';
import { captureError } from '../platform/errorReports.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { type LibraryItem, pinOf } from './items.ts';
import type { RowPin } from './libraryContext.ts';
import { text } from './rows/messages.ts';

const CONTROLS = '[data-library-pin], [data-library-menu]';
const keyAt = (control: HTMLElement | undefined) =>
  control?.dataset.libraryPin ?? control?.dataset.libraryMenu;

/** The pins of a Bot's library, as its rows show and change them. A row that moves keeps the focus. */
export function useLibraryRowPins(
  agentId: string,
  container: RefObject<HTMLElement | null>,
  isPinnable: boolean,
) {
  const say = useTranslate();
  const showToast = useShowToast();
  const isOn = useExposedGate('tamb_library_pins', { isExposed: isPinnable }) && isPinnable;
  const { pinned, isSettled, retain, setPinned } = useLibraryPin(isOn ? agentId : null);
  useEffect(() => retain(), [retain]);

  const focusRequest = useRef<{ key: string; neighbourKey: string | undefined } | null>(null);
  useLayoutEffect(() => {
    const request = focusRequest.current;
    focusRequest.current = null;
    if (!request) return;
    const controls = [...(container.current?.querySelectorAll<HTMLElement>(CONTROLS) ?? [])];
    const controlOf = (key: string | undefined) => controls.find((control) => keyAt(control) === key);
    (controlOf(request.key) ?? controlOf(request.neighbourKey))?.focus();
  }, [pinned, container]);

  const rowPin = useMemo(() => {
    const keys = new Set(pinned.map(libraryPinKey));
    return (item: LibraryItem): RowPin | null => {
      const pin = isOn ? pinOf(item) : null;
      if (!pin) return null;
      const { key } = item;
      const isPinned = keys.has(key);
      return {
        isPinned,
        toggle() {
          const controls = [...(container.current?.querySelectorAll<HTMLElement>(CONTROLS) ?? [])];
          const shown = [...new Set(controls.map(keyAt))];
          const at = shown.indexOf(key);
          focusRequest.current = { key, neighbourKey: shown[at + 1] ?? shown[at - 1] };
          setPinned(pin, !isPinned).catch((error: unknown) => {
            captureError(error, { area: 'library-pins', level: 'warning' });
            showToast({ kind: 'error', text: say(text.notPinned) });
          });
        },
      };
    };
  }, [pinned, isOn, container, setPinned, showToast, say]);
  return { isOn, pinned, isSettled, rowPin };
}
