import { shownValue } from '../../../../foundation/resources/readState.ts';
import type { Upload, UploadWatch } from '../../../client/directory/uploadQueue.ts';
import { useOrvoBotFileActions } from '../../../client/directory/useOrvoBotFiles.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { useAlert } from '../../../client/notices/useAlert.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';
import {
  botFileUploadSummaryOf,
  fileNamesText,
  replacementsAmong,
  screenBotFileUploads,
  storedNameOf,
} from './screenUploads.ts';

/** Sends picked files, and says in one notice what came of each pick, also once the view is gone. */
export function useUploads(agentId: string) {
  const texts = useTexts();
  const showToast = useShowToast();
  const alerts = useAlert();
  const { orvoBotFiles, accountScope } = useClient();
  const { upload } = useOrvoBotFileActions();
  const ofBot = (all: readonly Upload[]) => all.filter((one) => one.agentId === agentId);
  const uploads = ofBot(useStore(orvoBotFiles.uploads.snapshots));

  async function send(file: File, watch: UploadWatch) {
    const bytes = new Uint8Array(await file.arrayBuffer());
    const contentType = file.type || 'application/octet-stream';
    await upload({ agentId, fileName: storedNameOf(file.name), contentType, bytes }, watch);
  }
  function askToReplace(files: readonly File[]) {
    const { say } = texts;
    const count = files.length;
    const names = fileNamesText(
      texts,
      files.map(({ name }) => storedNameOf(name)),
    );
    return alerts.raise({
      kind: 'confirm',
      title: say(text.replaceTitle, { count }),
      description: say(text.replaceDetail, { count, names }),
      confirmLabel: say(text.replace),
      cancelLabel: say(text.skip),
      destructive: true,
    });
  }

  async function add(picked: readonly File[]): Promise<void> {
    const account = accountScope();
    // Nothing reports what others upload, and a file that is replaced is gone for all of them.
    await orvoBotFiles.reread(agentId);
    if (account.aborted) return;
    const library = [
      ...(shownValue(orvoBotFiles.snapshotsFor(agentId).get())?.files ?? []),
      ...ofBot(orvoBotFiles.uploads.snapshots.get()).map(({ file }) => ({
        name: file.name,
        sizeBytes: file.size,
      })),
    ];
    const { accepted, skipped } = screenBotFileUploads(picked, library);
    const replacing = replacementsAmong(accepted, library);
    const mayReplace = replacing.length === 0 || (await askToReplace(replacing));
    if (account.aborted) return;
    const wanted = accepted.filter((file) => mayReplace || !replacing.includes(file));
    const counts = await orvoBotFiles.uploads.add(agentId, wanted, send);
    const notice = botFileUploadSummaryOf({ ...counts, skipped }, texts);
    // The notice names files, which another account must not see.
    if (notice && !account.aborted) showToast(notice);
  }
  return { uploads, add };
}
