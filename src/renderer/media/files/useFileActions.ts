import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { type Attachment, isOnTheWeb } from '../attachment.ts';
import { noteMediaFailure } from '../mediaAccess.ts';
import { text } from '../messages.ts';

type NamedFile = Pick<Attachment, 'source' | 'name'>;

/** The host asks where each file goes. What ends one ends the rest. */
export function useDownload(): (files: readonly NamedFile[]) => Promise<void> {
  const { desktop } = useClient();
  const say = useTranslate();
  const showToast = useShowToast();
  return async (files) => {
    for (const { source, name } of files) {
      const outcome = await desktop
        .downloadAttachment({ path: source, suggestedName: name })
        .catch((error: unknown) => {
          noteMediaFailure(error);
          return 'failed' as const;
        });
      if (outcome === 'failed') showToast({ kind: 'error', text: say(text.downloadFailed, { name }) });
      if (outcome !== 'saved') return;
    }
  };
}

/** A file without a viewer is saved, so that another program can show it. */
// LATER(file-viewers): `useOpenFileInStage` goes between the box's intent and the download.
export function useOpenFile(): (file: NamedFile) => Promise<void> {
  const { desktop, selection } = useClient();
  const openLink = useLinkOpener();
  const download = useDownload();
  return async (file) => {
    if (isOnTheWeb(file.source)) return openLink(file.source);
    const agentId = selection.readCurrentAgentId();
    if (agentId !== null)
      reportOutcome('box-intent', desktop.signalBoxIntent({ agentId, intent: 'file_open' }));
    await download([file]);
  };
}
