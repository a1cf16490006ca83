export const MAX_RULES_PER_LIST = 20;
export const MAX_RULE_LENGTH = 1000;

/** The code of a refused save: another window or computer has changed the rules since they were read. */
export const RULES_CHANGED = 'auto-review/rules-changed';

export interface RuleLists {
  /** Actions that run without asking. */
  allowInstructions: readonly string[];
  /** Actions that always ask first. */
  blockInstructions: readonly string[];
}

export interface AutoReviewRuleChange {
  /** `replace` adds the rule, and gives up `replaces` only when the list is full. */
  kind: 'add' | 'update' | 'delete' | 'replace';
  text: string;
  effect: 'allow' | 'ask_first';
  replaces?: string;
}

export type RuleChangeProblem = 'empty' | 'too_long' | 'duplicate' | 'full' | 'unchanged' | 'missing';

const LISTS = { allow: 'allowInstructions', ask_first: 'blockInstructions' } as const;

function termsOf(rules: RuleLists, change: AutoReviewRuleChange) {
  const list = rules[LISTS[change.effect]];
  const old = change.replaces?.trim() ?? '';
  return { list, old, text: change.text.trim(), isFull: list.length >= MAX_RULES_PER_LIST };
}

export function autoReviewRuleChangeProblem(
  rules: RuleLists,
  change: AutoReviewRuleChange,
): RuleChangeProblem | undefined {
  const { list, old, text, isFull } = termsOf(rules, change);
  if (text === '') return 'empty';
  if (text.length > MAX_RULE_LENGTH) return 'too_long';
  if (change.kind === 'delete') return list.includes(text) ? undefined : 'missing';
  if (change.kind === 'update' && !list.includes(old)) return 'missing';
  if (change.kind === 'update' && old === text) return 'unchanged';
  if (list.includes(text)) return 'duplicate';
  if (change.kind === 'add' && isFull) return 'full';
  return change.kind === 'replace' && isFull && !list.includes(old) ? 'missing' : undefined;
}

/** Undefined for a change that has a problem. Deleting a rule that isn't there is no problem. */
export function applyAutoReviewRuleChange<Rules extends RuleLists>(
  rules: Rules,
  change: AutoReviewRuleChange,
): Rules | undefined {
  const problem = autoReviewRuleChangeProblem(rules, change);
  if (problem) return change.kind === 'delete' && problem === 'missing' ? rules : undefined;
  const { list, old, text, isFull } = termsOf(rules, change);
  const changed = {
    add: () => [...list, text],
    update: () => list.map((rule) => (rule === old ? text : rule)),
    delete: () => list.filter((rule) => rule !== text),
    replace: () => [...list.filter((rule) => !isFull || rule !== old), text],
  }[change.kind]();
  return { ...rules, [LISTS[change.effect]]: changed };
}

/**
 * Whether the rules already say what the change wants. The new rule is enough, even while the old one is still there.
 */
export function reflectsRuleChange(rules: RuleLists, change: AutoReviewRuleChange): boolean {
  const { list, text } = termsOf(rules, change);
  return list.includes(text) !== (change.kind === 'delete');
}
