import { useRef, useState } from 'react';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useOrvoBotFileActions } from '../../../client/directory/useOrvoBotFiles.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { useClient } from '../../../client/useClient.tsx';
import { captureError } from '../../../platform/errorReports.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { botFileUploadSummaryOf, screenBotFileUploads, storedNameOf } from './screenUploads.ts';

export interface Upload {
  key: string;
  file: File;
  /** Null while it waits for its turn. */
  fraction: number | null;
  cancel: AbortController;
}

/** Sends picked files one after the other, and says in one notice what came of each pick, also once the view is gone. */
export function useUploads(agentId: string) {
  const texts = useTexts();
  const showToast = useShowToast();
  const { orvoBotFiles, accountSlot } = useClient();
  const { upload } = useOrvoBotFileActions();
  const [uploads, setUploads] = useState<readonly Upload[]>([]);
  const lastPick = useRef(Promise.resolve());

  async function send({ key, file, cancel: { signal } }: Upload): Promise<'added' | 'failed' | 'cancelled'> {
    const onProgress = (fraction: number) =>
      setUploads((all) => all.map((one) => (one.key === key ? { ...one, fraction } : one)));
    try {
      signal.throwIfAborted();
      onProgress(0);
      const bytes = new Uint8Array(await file.arrayBuffer());
      const contentType = file.type || 'application/octet-stream';
      await upload(
        { agentId, fileName: storedNameOf(file.name), contentType, bytes },
        { signal, onProgress },
      );
      return 'added';
    } catch (error) {
      if (signal.aborted) return 'cancelled';
      captureError(error, { area: 'bot-files', level: 'warning' });
      return 'failed';
    } finally {
      drop(key);
    }
  }
  const drop = (key: string) => setUploads((all) => all.filter((one) => one.key !== key));

  function add(picked: readonly File[]): void {
    const stored = shownValue(orvoBotFiles.snapshotsFor(agentId).get())?.files ?? [];
    const coming = uploads.map(({ file }) => ({ sizeBytes: file.size }));
    const { accepted, skipped } = screenBotFileUploads(picked, [...stored, ...coming]);
    const pick = accepted.map((file) => ({
      key: crypto.randomUUID(),
      file,
      fraction: null,
      cancel: new AbortController(),
    }));
    setUploads((all) => [...all, ...pick]);
    // What one account picked must never be sent as the next.
    const stopWatching = accountSlot.subscribe(() => pick.forEach(({ cancel }) => cancel.abort()));
    lastPick.current = lastPick.current.then(async () => {
      const counts = { added: 0, failed: 0, cancelled: 0 };
      for (const one of pick) counts[await send(one)]++;
      stopWatching();
      const notice = botFileUploadSummaryOf({ ...counts, skipped }, texts);
      if (notice) showToast(notice);
    });
  }
  const cancel = (one: Upload) => {
    one.cancel.abort();
    drop(one.key);
  };
  return { uploads, add, cancel };
}
