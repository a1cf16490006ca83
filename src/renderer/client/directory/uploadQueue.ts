import { createCell } from '../../../foundation/resources/cell.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ClientSession } from '../clientModule.ts';

export interface Upload {
  key: string;
  agentId: string;
  file: File;
  /** Null while it waits for its turn. */
  fraction: number | null;
  cancel(): void;
}

export interface UploadWatch {
  signal: AbortSignal;
  onProgress(fraction: number): void;
}

type SendFile = (file: File, watch: UploadWatch) => Promise<unknown>;

/** Files on their way to a Bot, one after the other. They outlast the view that picked them, but not the account. */
export function createUploadQueue(session: Pick<ClientSession, 'accountScope'>) {
  const uploads = createCell<readonly Upload[]>([], { name: 'bot-files.uploads' });
  const turns = createKeyedTaskQueue();

  function enqueue(agentId: string, file: File, send: SendFile) {
    const key = crypto.randomUUID();
    const cancelled = new AbortController();
    const signal = AbortSignal.any([cancelled.signal, session.accountScope()]);
    const drop = () => uploads.update((all) => all.filter((one) => one.key !== key));
    const onProgress = (fraction: number) =>
      uploads.update((all) => all.map((one) => (one.key === key ? { ...one, fraction } : one)));
    signal.addEventListener('abort', drop);
    uploads.update((all) => [
      ...all,
      { key, agentId, file, fraction: null, cancel: () => cancelled.abort() },
    ]);
    return turns.run(agentId, async () => {
      try {
        signal.throwIfAborted();
        onProgress(0);
        await send(file, { signal, onProgress });
        return 'added';
      } catch (error) {
        if (signal.aborted) return 'cancelled';
        captureError(error, { area: 'bot-files', level: 'warning' });
        return 'failed';
      } finally {
        signal.removeEventListener('abort', drop);
        drop();
      }
    });
  }

  return {
    snapshots: uploads,
    /** Cancelled files count as neither added nor failed. */
    async add(agentId: string, files: readonly File[], send: SendFile) {
      const ends = await Promise.all(files.map((file) => enqueue(agentId, file, send)));
      const count = (end: 'added' | 'failed') => ends.filter((one) => one === end).length;
      return { added: count('added'), failed: count('failed') };
    },
  };
}
