import { approvalOf } from '../../../card-formats/approval.ts';
import type { AutoReviewRuleChange } from '../../../foundation/model/settings/autoReviewRules.ts';
import { type AnswerPlan, outcomeOfCall } from '../../chat/answers/answerEntry.ts';
import type {
  AutoReviewInstructionsStore,
  RuleSaveRecord,
} from '../../client/preferences/autoReviewInstructions.ts';
import type { CoordinatorSource } from '../../client/transport/source.ts';
import { saveAutoReviewRuleChange } from './saveRuleChange.ts';

/** What "always allow" saves: a new rule, or a wider wording of one. */
export interface OfferedRule {
  change: AutoReviewRuleChange;
  save: RuleSaveRecord;
}

interface ApprovalEdits {
  approvedCommand?: string;
  mcpElicitationContent?: string;
}

export type ApprovalWish =
  | { resolution: 'denied' }
  | { resolution: 'approved'; edits?: ApprovalEdits }
  | { resolution: 'always'; rule: OfferedRule };

interface Decision {
  answer: ApprovalEdits & { resolution: ApprovalWish['resolution'] };
  /** A rule that wasn't there before this answer. */
  written?: OfferedRule;
  hasLostRule?: boolean;
}

export interface ApprovalDeps {
  source: Pick<CoordinatorSource, 'resolveAutoReviewApproval'>;
  rules: Pick<AutoReviewInstructionsStore, 'withFresh'>;
  requestId: string;
  /** Goes along with each consent, edited or not: what runs is what was read. */
  command: string | undefined;
  /** In a stack, a late answer records nothing: the transcript says how the request ended. */
  leavesStalePending: boolean;
  onLanded(replacedRule: string | undefined): void;
  onRuleTrouble(trouble: 'ruleNotSaved' | 'ruleStays'): void;
}

const reverseOf = ({ effect, text, replaces }: AutoReviewRuleChange): AutoReviewRuleChange =>
  replaces === undefined
    ? { kind: 'delete', effect, text }
    : { kind: 'update', effect, text: replaces, replaces: text };

/** "Always" is sent only once its rule is saved, and the rule stays only if the answer arrives. */
export function approvalPlan(deps: ApprovalDeps): AnswerPlan<ApprovalWish, 'auto-review', Decision> {
  const { source, rules, requestId, command } = deps;

  async function decide(wish: ApprovalWish): Promise<Decision> {
    if (wish.resolution === 'denied') return { answer: wish };
    if (wish.resolution === 'approved') return { answer: { ...wish.edits, resolution: 'approved' } };
    const { rule } = wish;
    let written: OfferedRule | undefined;
    const outcome = await saveAutoReviewRuleChange(rules, rule.change, rule.save, () => (written = rule));
    if (outcome === 'saved') return { answer: { resolution: 'always' }, written };
    return { answer: { resolution: 'approved' }, hasLostRule: true };
  }

  return {
    area: 'auto-review-approval',
    given: 'auto-review',
    choiceOf: ({ resolution }) => (resolution === 'denied' ? 'deny' : 'allow'),
    decide,
    whenStale: deps.leavesStalePending ? undefined : 'expired',
    async send({ answer, written, hasLostRule }, target) {
      const call = source.resolveAutoReviewApproval({
        ...target,
        ...(answer.resolution !== 'denied' && command && { approvedCommand: command }),
        ...answer,
        requestId,
        approvalPlatform: 'desktop',
      });
      const outcome = await outcomeOfCall(call, answer.resolution);
      if (outcome.kind === 'landed') {
        deps.onLanded(written?.change.replaces);
        if (hasLostRule) deps.onRuleTrouble('ruleNotSaved');
      }
      return outcome;
    },
    async withdraw({ written }, entry) {
      if (!written || (entry && approvalOf(entry)?.status === 'always')) return;
      const outcome = await saveAutoReviewRuleChange(rules, reverseOf(written.change), written.save);
      if (outcome === 'failed') deps.onRuleTrouble('ruleStays');
    },
  };
}
