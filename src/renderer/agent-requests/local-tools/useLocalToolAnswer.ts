import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { LocalToolResolution } from '../../../contracts/coordinator/methods/requests.ts';
import { outcomeOfCall } from '../../chat/answers/answerEntry.ts';
import { type Answer, useAnswer } from '../../chat/answers/useAnswer.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import {
  isAllowedStatus,
  type LocalToolPermissionAsk,
  localToolAskOf,
} from '../../client/entries/localToolAsk.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { resolveLocalToolPermissionAsk } from './resolveAsk.ts';

export type LocalToolAnswer = Answer<LocalToolResolution, LocalToolResolution>;

const area = 'local-tool-permission';

export function useLocalToolAnswer(entry: SendMessageEntry, ask: LocalToolPermissionAsk): LocalToolAnswer {
  const say = useTranslate();
  const showToast = useShowToast();
  const { source, machines, localToolPermission } = useClient();
  const { resolveEntry } = useTranscriptInteractions();
  const { requestId, machineId } = ask;
  return useAnswer(entry, {
    area,
    given: 'local-tool-permission',
    choiceOf: (wish: LocalToolResolution) => wish,
    async decide(wish) {
      if (machineId) await machines.load();
      const { sent, standingSaveFailed } = await resolveLocalToolPermissionAsk(ask, wish, {
        ...localToolPermission,
        recordApprovalLocally: !machineId || machines.isCurrent(machineId),
        report: (error) => captureError(error, { area }),
      });
      // Not on the card, which is about to shrink to its outcome.
      if (standingSaveFailed) showToast({ kind: 'error', text: say(text.settingNotSaved) });
      return sent;
    },
    send: (resolution, target) =>
      outcomeOfCall(source.resolveLocalToolPermission({ ...target, requestId, resolution }), resolution),
    async withdraw() {
      // The answer may have landed without a reply, or another window's has.
      if (!isAllowedStatus(localToolAskOf(resolveEntry(entry.id))?.status))
        await localToolPermission.retireApproval(requestId);
    },
  });
}
