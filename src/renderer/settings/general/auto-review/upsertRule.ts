import {
  type AutoReviewRuleChange,
  applyAutoReviewRuleChange,
  autoReviewRuleChangeProblem,
  type RuleChangeProblem,
  type RuleLists,
} from '../../../../foundation/model/settings/autoReviewRules.ts';

/** A rule and its list. The text identifies it: a position could mean another rule by the time it is saved. */
export type PlacedRule = Pick<AutoReviewRuleChange, 'text' | 'effect'>;

/** Adds a rule, or puts it in the place of the one that was edited. Returns the problem if that can't be done. */
export function upsertAutoReviewRule<Rules extends RuleLists>(
  rules: Rules,
  { text, effect }: PlacedRule,
  editing: PlacedRule | null,
): Rules | RuleChangeProblem {
  const apply = (current: Rules, change: AutoReviewRuleChange): Rules | RuleChangeProblem =>
    applyAutoReviewRuleChange(current, change) ?? autoReviewRuleChangeProblem(current, change) ?? 'missing';
  if (editing?.effect === effect) {
    const changed = apply(rules, { kind: 'update', text, effect, replaces: editing.text });
    return changed === 'unchanged' ? rules : changed;
  }
  if (editing && autoReviewRuleChangeProblem(rules, { kind: 'delete', ...editing })) return 'missing';
  const added = apply(rules, { kind: 'add', text, effect });
  return editing && typeof added !== 'string' ? apply(added, { kind: 'delete', ...editing }) : added;
}
