import type { ReviewInstructions } from '../../../contracts/host/desktopSettings.ts';
import {
  type AutoReviewRuleChange,
  applyAutoReviewRuleChange,
  autoReviewRuleChangeProblem,
  reflectsRuleChange,
} from '../../../foundation/model/settings/autoReviewRules.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type {
  AutoReviewInstructionsStore,
  RuleSaveRecord,
} from '../../client/preferences/autoReviewInstructions.ts';
import { captureError } from '../../platform/errorReports.ts';

type RulesStore = Pick<AutoReviewInstructionsStore, 'withFresh'>;

/** `changed`: the rules moved on, so that the change no longer applies. */
export type RuleSaveOutcome = 'saved' | 'changed' | 'failed';

/**
 * Saves what `change` makes of the rules as they are now. If it returns the same object, nothing is written. A text is
 * a refusal, and is returned. Never rejects.
 */
export async function saveReviewInstructions<Refusal extends string = never>(
  store: RulesStore,
  change: (fresh: ReviewInstructions) => ReviewInstructions | Refusal,
  save: RuleSaveRecord,
  onWritten?: (before: ReviewInstructions, now: ReviewInstructions) => void,
): Promise<'saved' | 'failed' | Refusal> {
  try {
    return await store.withFresh(async (fresh, write): Promise<'saved' | 'failed' | Refusal> => {
      if (!fresh) return 'failed';
      const changed = change(fresh);
      if (typeof changed === 'string') return changed;
      if (changed !== fresh) {
        await write(changed, save);
        onWritten?.(fresh, changed);
      }
      return 'saved';
    });
  } catch (error) {
    if (!(error instanceof ClientError)) captureError(error, { area: 'auto-review-rule-save' });
    return 'failed';
  }
}

/**
 * Applies one change to the rules as they are now. A change that they already contain counts as saved without a write.
 */
export const saveAutoReviewRuleChange = (
  store: RulesStore,
  change: AutoReviewRuleChange,
  save: RuleSaveRecord,
  onWritten?: () => void,
): Promise<RuleSaveOutcome> =>
  saveReviewInstructions(
    store,
    (fresh) => {
      if (reflectsRuleChange(fresh, change)) return fresh;
      if (autoReviewRuleChangeProblem(fresh, change) === 'missing') return 'changed';
      return applyAutoReviewRuleChange(fresh, change) ?? 'failed';
    },
    save,
    onWritten,
  );
