import type { ReviewInstructions } from '../../../../contracts/host/desktopSettings.ts';
import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { type RuleProposal, rulePicksOf } from '../../../../card-formats/ruleProposal.ts';
import {
  type AutoReviewRuleChange,
  applyAutoReviewRuleChange,
  autoReviewRuleChangeProblem,
  reflectsRuleChange,
} from '../../../../foundation/model/settings/autoReviewRules.ts';
import type { AnswerPlan } from '../../../chat/answers/answerEntry.ts';
import type { LocalWidgetAnswer } from '../../../client/entries/widgetState.ts';
import type { AutoReviewInstructionsStore } from '../../../client/preferences/autoReviewInstructions.ts';
import { saveReviewInstructions } from '../saveRuleChange.ts';

const inChat = { surface: 'chat_card', textSource: 'chat_request' } as const;

type Trouble = 'rulesChanged' | 'rulesFull' | 'rulesNotSaved';

interface Decision {
  sent: LocalWidgetAnswer;
  trouble?: Trouble;
  /** Takes back what this answer has changed, and leaves what was changed since. */
  undo?: (rules: ReviewInstructions) => ReviewInstructions;
}

interface ProposalDeps {
  proposal: RuleProposal;
  rules: Pick<AutoReviewInstructionsStore, 'withFresh'>;
  /** Tells the Bot. */
  send: AnswerPlan<LocalWidgetAnswer, 'widget'>['send'];
  describe(trouble: Trouble): string;
  onRulesStay(): void;
}

/** All or none: the user has agreed to them together. */
function applyAll(
  fresh: ReviewInstructions,
  changes: readonly AutoReviewRuleChange[],
): ReviewInstructions | Trouble {
  let rules = fresh;
  for (const change of changes) {
    if (reflectsRuleChange(rules, change)) continue;
    const changed = applyAutoReviewRuleChange(rules, change);
    if (!changed) return autoReviewRuleChangeProblem(rules, change) === 'full' ? 'rulesFull' : 'rulesChanged';
    rules = changed;
  }
  return rules;
}

const changesOf = (proposal: RuleProposal, answer: string): AutoReviewRuleChange[] =>
  rulePicksOf(proposal, answer).flatMap((pick) => pick?.change ?? []);

const LISTS = ['allowInstructions', 'blockInstructions'] as const;

const undoing = (before: ReviewInstructions, now: ReviewInstructions) => (rules: ReviewInstructions) => {
  const lists = LISTS.map((name) => {
    const kept = rules[name].filter((rule) => before[name].includes(rule) || !now[name].includes(rule));
    const lost = before[name].filter((rule) => !now[name].includes(rule) && !kept.includes(rule));
    return [name, [...kept, ...lost]] as const;
  });
  return { ...rules, ...Object.fromEntries(lists) };
};

/** The Bot is told only once the rules are saved, and they stay only if the answer arrives. */
export const proposalPlan = ({
  proposal,
  rules,
  send,
  describe,
  onRulesStay,
}: ProposalDeps): AnswerPlan<LocalWidgetAnswer, 'widget', Decision> => ({
  area: 'rule-proposal',
  given: 'widget',
  choiceOf: ({ kind }) => kind,
  async decide(sent) {
    const changes = sent.kind === 'answered' ? changesOf(proposal, sent.value) : [];
    if (changes.length === 0) return { sent };
    let undo: Decision['undo'];
    const outcome = await saveReviewInstructions<Trouble>(
      rules,
      (fresh) => applyAll(fresh, changes),
      inChat,
      (before, now) => (undo = undoing(before, now)),
    );
    if (outcome === 'saved') return { sent, undo };
    return { sent, trouble: outcome === 'failed' ? 'rulesNotSaved' : outcome };
  },
  send: async ({ sent, trouble }, target) =>
    trouble ? { kind: 'refused', text: describe(trouble) } : send(sent, target),
  async withdraw({ sent, undo }, entry?: SendMessageEntry) {
    const standing = typeof entry?.respondedValue === 'string' ? entry.respondedValue : '';
    if (!undo || (sent.kind === 'answered' && standing === sent.value)) return;
    const takeBack = (fresh: ReviewInstructions) => {
      const without = undo(fresh);
      // Another window's answer may agree with a part of this one.
      const agreed = applyAll(without, changesOf(proposal, standing));
      return typeof agreed === 'string' ? without : agreed;
    };
    if ((await saveReviewInstructions(rules, takeBack, inChat)) === 'failed') onRulesStay();
  },
});
