import { createContext, useMemo, useRef } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';
import { offerLostWords } from './offerLostWords.ts';
import { useAlert } from './useAlert.ts';

interface UnsavedNotes {
  /** Also gives the `words` that the user may want back; never a secret. */
  noteUnsaved(isUnsaved: boolean, words?: string): void;
  /** The field has gone, with its dialog or without. */
  noteGone(): void;
}

/** Fields in a dialog say through this whether they hold unsaved text. */
export const UnsavedContext = createContext<UnsavedNotes>({ noteUnsaved() {}, noteGone() {} });

/** Asks whether what was typed may be thrown away. */
export function useDiscardQuestion(): () => Promise<boolean> {
  const say = useTranslate();
  const alerts = useAlert();
  const question = { title: say(text.discardTitle), confirmLabel: say(text.discard), destructive: true };
  // A user who presses Escape in the middle of a sentence may press the space bar next, which mustn't discard the text.
  return () => alerts.raise({ kind: 'confirm', ...question, initialFocus: 'cancel' });
}

/**
 * Asks before a dialog closes over unsaved text. If the field disappears by itself, because somebody has removed what
 * it was about, the user can copy the words.
 */
export function useUnsavedGuard(onClose: () => void) {
  const mayDiscard = useDiscardQuestion();
  const client = useClient();
  const unsaved = useRef<{ words: string } | null>(null);
  const notes = useMemo((): UnsavedNotes => {
    const scope = client.accountScope();
    return {
      noteUnsaved(isUnsaved, words = '') {
        unsaved.current = isUnsaved ? { words } : null;
      },
      noteGone() {
        const words = unsaved.current?.words.trim();
        unsaved.current = null;
        if (words && !scope.aborted) offerLostWords(client.alert, { words });
      },
    };
  }, [client]);
  const close = async () => {
    if (unsaved.current && !(await mayDiscard())) return;
    unsaved.current = null;
    onClose();
  };
  return { notes, close: () => void close() };
}
