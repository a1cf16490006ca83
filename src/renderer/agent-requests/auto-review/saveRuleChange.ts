import {
  type AutoReviewRuleChange,
  applyAutoReviewRuleChange,
  autoReviewRuleChangeProblem,
  reflectsRuleChange,
} from '../../../foundation/model/settings/autoReviewRules.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { AutoReviewInstructionsStore, RuleSaveRecord } from '../../client/preferences/reviews.ts';
import { captureError } from '../../platform/errorReports.ts';

/** `changed`: the rules moved on, so that the change no longer applies. */
export type RuleSaveOutcome = 'saved' | 'changed' | 'failed';

/** Applies one change to the rules as they are now. One that they reflect already is saved without a write. Never rejects. */
export async function saveAutoReviewRuleChange(
  store: Pick<AutoReviewInstructionsStore, 'withFresh'>,
  change: AutoReviewRuleChange,
  save: RuleSaveRecord,
  onWritten?: () => void,
): Promise<RuleSaveOutcome> {
  try {
    return await store.withFresh(async (fresh, write): Promise<RuleSaveOutcome> => {
      if (!fresh) return 'failed';
      if (reflectsRuleChange(fresh, change)) return 'saved';
      if (autoReviewRuleChangeProblem(fresh, change) === 'missing') return 'changed';
      const changed = applyAutoReviewRuleChange(fresh, change);
      if (!changed) return 'failed';
      await write(changed, save);
      onWritten?.();
      return 'saved';
    });
  } catch (error) {
    if (!(error instanceof ClientError)) captureError(error, { area: 'auto-review-rule-save' });
    return 'failed';
  }
}
