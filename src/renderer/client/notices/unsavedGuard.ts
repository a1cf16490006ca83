import { createContext, useCallback, useEffect, useRef } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';
import { offerWords } from './offerWords.ts';
import { useAlert } from './useAlert.ts';

/**
 * What stands in a dialog says through this whether it holds text that isn't saved. It also gives the `words` that the
 * user may want back; never a secret.
 */
export const NoteUnsavedContext = createContext<(isUnsaved: boolean, words?: string) => void>(() => {});

/** Asks whether what was typed may be thrown away. */
export function useDiscardQuestion(): () => Promise<boolean> {
  const say = useTranslate();
  const alerts = useAlert();
  const question = { title: say(text.discardTitle), confirmLabel: say(text.discard), destructive: true };
  // Whoever presses Escape in the middle of a sentence has the next space bar on its way.
  return () => alerts.raise({ kind: 'confirm', ...question, initialFocus: 'cancel' });
}

/**
 * Asks before a dialog closes over unsaved text. If the dialog goes by itself, because somebody has taken away what it
 * was about, the user can take the words along.
 */
export function useUnsavedGuard(onClose: () => void) {
  const mayDiscard = useDiscardQuestion();
  const client = useClient();
  const unsaved = useRef<{ words: string } | null>(null);
  const noteUnsaved = useCallback((isUnsaved: boolean, words = '') => {
    unsaved.current = isUnsaved ? { words } : null;
  }, []);
  useEffect(() => {
    const scope = client.accountScope();
    return () => {
      const words = unsaved.current?.words.trim();
      if (words && !scope.aborted) offerWords(client.alert, { words });
    };
  }, [client]);
  const close = async () => {
    if (unsaved.current && !(await mayDiscard())) return;
    unsaved.current = null;
    onClose();
  };
  return { noteUnsaved, close: () => void close() };
}
