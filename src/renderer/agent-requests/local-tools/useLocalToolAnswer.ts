import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { LocalToolResolution } from '../../../contracts/coordinator/methods/requests.ts';
import { outcomeOfCall } from '../../chat/answers/answerEntry.ts';
import { type Answer, useAnswer } from '../../chat/answers/useAnswer.ts';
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
const report = (error: unknown) => captureError(error, { area });

export function useLocalToolAnswer(entry: SendMessageEntry, ask: LocalToolPermissionAsk): LocalToolAnswer {
  const say = useTranslate();
  const showToast = useShowToast();
  const { source, machines, localToolPermission } = useClient();
  const { requestId, machineId } = ask;
  return useAnswer(entry, {
    area,
    given: 'local-tool-permission',
    choiceOf: (wish: LocalToolResolution) => wish,
    async decide(wish, card): Promise<LocalToolResolution> {
      if (machineId) await machines.ownId.load();
      if (!card.isSameAccount()) return 'deny';
      const { sent, standingSaveFailed } = await resolveLocalToolPermissionAsk(ask, wish, {
        ...localToolPermission,
        recordApprovalLocally: !machineId || machines.isCurrent(machineId),
        report,
      });
      // Not on the card, which is about to shrink to its outcome.
      if (standingSaveFailed) showToast({ kind: 'error', text: say(text.settingNotSaved) });
      return sent;
    },
    async send(resolution, target) {
      const call = source.resolveLocalToolPermission({ ...target, requestId, resolution });
      const outcome = await outcomeOfCall(call, resolution);
      // Only now: a denial that comes second must not take away what another window has allowed.
      if (outcome.kind === 'landed' && (resolution === 'deny' || resolution === 'never'))
        await localToolPermission.retireApproval(requestId).catch(report);
      return outcome;
    },
    async withdraw(resolution, current) {
      const status = localToolAskOf(current)?.status;
      // What was saved for good stays, which neither a failed answer nor "Denied" would let the user guess.
      if (resolution === 'always' && status !== 'always')
        showToast({ kind: 'error', text: say(text.alwaysStays) });
      if (!isAllowedStatus(status)) await localToolPermission.retireApproval(requestId);
    },
  });
}
