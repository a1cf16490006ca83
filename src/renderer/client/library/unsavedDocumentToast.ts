import { useState } from 'react';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { ToastEntry } from '../notices/Toasts.tsx';
import { useClient } from '../useClient.tsx';
import { copyUnsavedText } from './copyUnsavedText.ts';
import { documentKeyOf } from './documentEntries.ts';
import type { UnsavedDocument } from './documentText.ts';
import { text } from './messages.ts';

/** A document that changes after its notice was dismissed gets a new notice. */
const noticeKeyOf = ({ locator, source, status }: UnsavedDocument) =>
  `unsaved-document-${documentKeyOf(locator)}-${source.length}-${status}`;

/** For a document whose page was closed before it was saved. An open page says so itself. */
export function useUnsavedDocumentToast(): ToastEntry | null {
  const say = useTranslate();
  const { documentTexts } = useClient();
  const unsaved = useStore(documentTexts.unsaved);
  const openPages = useStore(documentTexts.openPages);
  const [dismissed, setDismissed] = useState<ReadonlySet<string>>(new Set());
  const [copied, setCopied] = useState<'done' | 'failed' | null>(null);
  if (copied)
    return {
      key: `unsaved-document-copy-${copied}`,
      notice:
        copied === 'done'
          ? { kind: 'success', text: say(text.textCopied) }
          : { kind: 'error', text: say(text.copyFailed) },
      onDismiss: () => setCopied(null),
    };
  const failed = unsaved.find(
    (entry) =>
      entry.status !== 'saving' &&
      !openPages.has(documentKeyOf(entry.locator)) &&
      !dismissed.has(noticeKeyOf(entry)),
  );
  if (!failed) return null;
  const { locator, title, status, refusal } = failed;
  const key = noticeKeyOf(failed);
  const isRefused = status === 'refused';
  const copy = async () => setCopied((await copyUnsavedText(documentTexts, failed)) ? 'done' : 'failed');
  const retry = () => documentTexts.textOf(locator).save();
  return {
    key,
    notice: {
      kind: 'error',
      text: title ? say(text.notSaved, { title }) : say(text.untitledNotSaved),
      description:
        refusal?.kind === 'invalid'
          ? say(text.isInvalid, { reason: refusal.reason })
          : say(isRefused ? text.isRefused : text.isKept),
      action: {
        label: say(isRefused ? text.copyText : text.retry),
        onPress: () => reportOutcome('document-save', isRefused ? copy() : retry()),
      },
    },
    onDismiss: () => setDismissed((before) => new Set(before).add(key)),
  };
}
