import { use } from 'react';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { type Attachment, isOnTheWeb } from '../attachment.ts';
import { noteMediaFailure } from '../mediaAccess.ts';
import { text } from './messages.ts';

type NamedFile = Pick<Attachment, 'source' | 'name'>;

/** The host asks where to save each file. If one isn't saved, the rest aren't either. */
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

/** Whether the window can show the file itself. A name that says nothing may be that of a text. */
export const useHasViewer = (name: string): boolean =>
  use(ShellActionsContext)?.openFile !== undefined && fileKindOf(name) !== 'archive';

/** A file without a viewer is saved, so that another program can show it. */
export function useOpenFile(): (file: NamedFile & Pick<Attachment, 'byteSize'>) => Promise<void> {
  const { desktop, selection } = useClient();
  const shell = use(ShellActionsContext);
  const openLink = useLinkOpener();
  const download = useDownload();
  return async (file) => {
    if (isOnTheWeb(file.source)) return openLink(file.source);
    const agentId = selection.readCurrentAgentId();
    if (agentId !== null) {
      const { source: path, name, byteSize: sizeBytes } = file;
      if (shell?.openFile && fileKindOf(name) !== 'archive')
        return shell.openFile({ agentId, path, name, ...withoutAbsent({ sizeBytes }) });
      reportOutcome('box-intent', desktop.signalBoxIntent({ agentId, intent: 'file_open' }));
    }
    await download([file]);
  };
}
