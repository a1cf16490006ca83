import { createContext, useState } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { useAlert } from './useAlert.ts';

/** What stands in a dialog says through this whether it holds text that isn't saved. */
export const NoteUnsavedContext = createContext<(isUnsaved: boolean) => void>(() => {});

/** Asks before a dialog closes over unsaved text. */
export function useUnsavedGuard(onClose: () => void) {
  const say = useTranslate();
  const alerts = useAlert();
  const [isUnsaved, setUnsaved] = useState(false);
  const close = async () => {
    const question = { title: say(text.discardTitle), confirmLabel: say(text.discard), destructive: true };
    if (!isUnsaved || (await alerts.raise({ kind: 'confirm', ...question }))) onClose();
  };
  return { noteUnsaved: setUnsaved, close: () => void close() };
}
