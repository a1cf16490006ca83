import { shownValue } from '../../foundation/resources/readState.ts';
import { useAction } from '../client/actions/useAction.ts';
import { useShowToast } from '../client/notices/Toasts.tsx';
import { useDiscardQuestion } from '../client/notices/unsavedGuard.ts';
import { useUpdates } from '../client/preferences/lazyUpdateStores.ts';
import type { PromptFacts, PromptSurface } from '../client/preferences/updatePrompt.ts';
import { useClient } from '../client/useClient.tsx';
import { confirmDialog } from '../platform/app-kit/dialog/ask.ts';
import { restartToUpdate, restartToUpdateDialog } from './restartToUpdate.tsx';
import { isTypedElsewhere } from './typedElsewhere.ts';

/** Asks if a card or a form holds something typed: it is kept in memory only, and would go with the restart. */
export function useFormsQuestion(): () => Promise<boolean> {
  const { unsentAnswers, typedForms, clock } = useClient();
  const mayDiscard = useDiscardQuestion();
  return async () => {
    const isTyped = unsentAnswers.hasAny() || typedForms.hasAny() || (await isTypedElsewhere(clock));
    return !isTyped || mayDiscard();
  };
}

/** Restarts into the update at once. `showMessage` tells why it didn't; without it, a toast does. */
export function useUpdateRestart(surface: PromptSurface, showMessage?: (message: string) => void) {
  const showToast = useShowToast();
  const { updateStatus, updatePrompt } = useUpdates();
  const mayLeaveForms = useFormsQuestion();
  const { dispatch: restart, isPending } = useAction(async (facts: PromptFacts) => {
    updatePrompt.reportAction({ surface, action: 'clicked', ...facts });
    // Nobody gets back to a form under the cover of a required update.
    if (surface !== 'blocker' && !(await mayLeaveForms()))
      return updatePrompt.reportAction({ surface, action: 'canceled', ...facts });
    const message = await restartToUpdate({
      readUpdateStatus: () => shownValue(updateStatus.snapshots.get()),
      quitAndInstall: updateStatus.quitAndInstall,
      onOutcome: (action, targetVersion = facts.targetVersion) =>
        updatePrompt.reportAction({ surface, action, kind: facts.kind, targetVersion }),
    });
    if (message === null) return;
    if (showMessage) showMessage(message);
    else showToast({ kind: 'error', text: message });
  });
  return { restart, isPending };
}

/** Asks first, and then restarts. Nothing is reported without a `surface`. */
export function useRestartQuestion(surface?: PromptSurface) {
  const { orvoBotTerms } = useClient();
  const { updateStatus, updatePrompt } = useUpdates();
  const mayLeaveForms = useFormsQuestion();
  return async (version: string) => {
    const report = (
      action: Parameters<typeof updatePrompt.reportAction>[0]['action'],
      targetVersion = version,
    ) => surface && updatePrompt.reportAction({ surface, action, kind: 'ready', targetVersion });
    report('clicked');
    if (!(await mayLeaveForms())) return report('canceled');
    const isConfirmed = await confirmDialog({
      ...restartToUpdateDialog({
        version,
        terms: orvoBotTerms,
        readUpdateStatus: () => shownValue(updateStatus.snapshots.get()),
        watchUpdateStatus: updateStatus.snapshots.subscribe,
        quitAndInstall: updateStatus.quitAndInstall,
        onOutcome: report,
      }),
      declineWhenBusy: true,
    });
    if (!isConfirmed) report('canceled');
  };
}
