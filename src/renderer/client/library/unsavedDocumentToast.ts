import { useState } from 'react';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { ToastEntry } from '../notices/Toasts.tsx';
import { useClient } from '../useClient.tsx';
import { documentKeyOf } from './documentEntries.ts';
import { text } from './messages.ts';

/** For a document whose page was closed before it was saved. An open page says so itself. */
export function useUnsavedDocumentToast(): ToastEntry | null {
  const say = useTranslate();
  const { documentSaves } = useClient();
  const unsaved = useStore(documentSaves.unsaved);
  const openPages = useStore(documentSaves.openPages);
  const [dismissed, setDismissed] = useState<string | null>(null);
  const failed = unsaved.find(
    ({ locator, status }) => status === 'failed' && !openPages.has(documentKeyOf(locator)),
  );
  if (!failed) return null;
  const { locator, title, source } = failed;
  const key = `unsaved-document-${documentKeyOf(locator)}-${source.length}`;
  if (key === dismissed) return null;
  return {
    key,
    notice: {
      kind: 'error',
      text: title ? say(text.notSaved, { title }) : say(text.untitledNotSaved),
      description: say(text.isKept),
      action: {
        label: say(text.retry),
        onPress: () => reportOutcome('document-save', documentSaves.retry(locator)),
      },
    },
    onDismiss: () => setDismissed(key),
  };
}
