import type { SaveOutcome } from '../../../contracts/host/attachments.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { writeFileAtomic } from '../../../foundation/durable/atomicWrite.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { replaceFile } from './replaceFile.ts';

export interface CallMediaDeps {
  /** Null when the user cancels. */
  pickTarget(suggestedName: string): Promise<string | null>;
  backendUrl: string;
  readBackendHeaders(): Promise<HeadersInit>;
  fetch: typeof globalThis.fetch;
}

/** Null for any other origin: the request carries the account's credentials. */
function backendCallRecordingUrl(recordingUrl: string, backendUrl: string): URL | null {
  const url = URL.parse(recordingUrl, backendUrl);
  return url?.origin === new URL(backendUrl).origin ? url : null;
}

/** Saves the recording and the transcript of a voice call. */
export function createCallMediaSaver({ pickTarget, backendUrl, readBackendHeaders, fetch }: CallMediaDeps) {
  const save = async (
    name: string,
    extension: string,
    write: (target: string) => Promise<void>,
  ): Promise<SaveOutcome> => {
    const plainName = name.replaceAll(/[/\0]/g, '-');
    const target = await pickTarget(
      plainName.toLowerCase().endsWith(extension) ? plainName : plainName + extension,
    );
    if (!target) return 'cancelled';
    try {
      await write(target);
      return 'saved';
    } catch (error) {
      reportDesktopEdgeFailure('media', 'write', error);
      return 'failed';
    }
  };

  return {
    async saveRecording({ recordingUrl, suggestedName }: ArgsOf<'saveCallRecording'>): Promise<SaveOutcome> {
      const url = backendCallRecordingUrl(recordingUrl, backendUrl);
      if (!url) return 'failed';
      return save(suggestedName, '.wav', async (target) => {
        const abort = new AbortController();
        try {
          const response = await fetch(url, { headers: await readBackendHeaders(), signal: abort.signal });
          if (!response.ok || !response.body) throw new Error(`The backend answered ${response.status}`);
          await replaceFile(target, response.body);
        } finally {
          abort.abort();
        }
      });
    },
    saveTranscript: ({ suggestedName, text, markdown }: ArgsOf<'saveCallTranscript'>) =>
      save(suggestedName, '.txt', (target) =>
        writeFileAtomic(target, /\.md$/i.test(target) ? markdown : text),
      ),
  };
}
