import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { RULES_CHANGED } from '../../../foundation/model/settings/autoReviewRules.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { normalizeReviewInstructions } from '../../../main-core/settings/botSettings.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import type { DesktopSettingsStore } from '../../../main-core/settings/settingsStore.ts';
import type { ReviewInstructions } from '../../../contracts/host/desktopSettings.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { ReviewInstructionsClient } from '../clients/reviewInstructions.ts';
import { requireActiveScope } from './boxPreferences.ts';
import { type FieldPush, reportsOf } from './confirmedFieldPush.ts';
import type { HostSettingsPushScheduler } from './pushScheduler.ts';

export interface ReviewInstructionDeps {
  settings: Pick<
    DesktopSettingsStore,
    'getActiveAccountScope' | 'getAutoReviewInstructions' | 'setAutoReviewInstructions'
  >;
  server: ReviewInstructionsClient;
  scheduler: Pick<HostSettingsPushScheduler, 'push'>;
  wait: FieldPush['wait'];
}

const LEG = 'auto-review';

/**
 * The backend's copy decides, as Bots on the server and other computers go by it. This computer and the box get
 * only what the backend has taken, so a save that fails allows nothing. An account’s reads and saves take turns.
 */
export function reviewInstructionHandlers({ settings, server, scheduler, wait }: ReviewInstructionDeps) {
  const turns = createKeyedTaskQueue();

  function adopt(scope: AccountScope, autoReviewInstructions: ReviewInstructions) {
    requireActiveScope(settings.getActiveAccountScope, scope);
    void skipRefusedSettingsWrite(() => settings.setAutoReviewInstructions(autoReviewInstructions), LEG);
    const reports = reportsOf(LEG);
    scheduler
      .push(scope, LEG, {
        field: 'autoReviewInstructions',
        readCurrent: () => ({ autoReviewInstructions }),
        // The box may keep the instructions in another form, or not at all, and each repeat would wake it.
        confirmed: () => true,
        wait,
        ...reports,
      })
      .catch(reports.reportAttemptFailure);
    return autoReviewInstructions;
  }

  async function read(scope: AccountScope) {
    const onServer = await server.read(scope).catch((error: unknown) => {
      reportDesktopEdgeFailure('host-settings', LEG, error);
      return null;
    });
    requireActiveScope(settings.getActiveAccountScope, scope);
    const here = settings.getAutoReviewInstructions();
    const current = onServer ? normalizeReviewInstructions(onServer) : here;
    return areJsonValuesEqual(current, here) ? here : adopt(scope, current);
  }

  /** Never settles for this computer's copy when the backend can't be read: it may lack another computer's rules. */
  async function requireUnchanged(scope: AccountScope, basedOn: ReviewInstructions) {
    const current = (await server.read(scope)) ?? settings.getAutoReviewInstructions();
    if (!areJsonValuesEqual(normalizeReviewInstructions(current), normalizeReviewInstructions(basedOn)))
      throw new EdgeCallFailure({
        code: RULES_CHANGED,
        detail: 'The rules have changed since they were read.',
      });
  }

  return {
    async getAutoReviewInstructions() {
      const scope = settings.getActiveAccountScope();
      return scope === undefined ? settings.getAutoReviewInstructions() : turns.run(scope, () => read(scope));
    },
    async setAutoReviewInstructions({ instructions: given, basedOn, save }) {
      const scope = requireActiveScope(settings.getActiveAccountScope);
      const instructions = normalizeReviewInstructions(given);
      return turns.run(scope, async () => {
        if (basedOn) await requireUnchanged(scope, basedOn);
        return adopt(scope, normalizeReviewInstructions(await server.write(scope, { instructions, save })));
      });
    },
  } satisfies Partial<MainEdgeHandlers>;
}
