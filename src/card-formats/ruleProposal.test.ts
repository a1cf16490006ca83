import { expect, test } from 'vitest';
import { KEEP_RULES, ruleProposalOf } from './ruleProposal.ts';

const rule = { kind: 'add', effect: 'allow', text: 'Reading mail' };
const readsOne = (value: string, change: object) => {
  const ruleProposal = { steps: [{ options: [{ value, change }] }] };
  const message = { type: 'widget', widget: { prompt: 'May I?', ruleProposal } };
  return ruleProposalOf({ id: 'a', kind: 'send-message', message }) !== 'unreadable';
};

test.each([
  ['a new rule', 'a', rule, true],
  ['a change that names no rule', 'a', { ...rule, kind: 'update' }, false],
  ['a new rule that names another', 'a', { ...rule, replaces: 'Reading' }, false],
  ['a rule of another effect', 'a', { ...rule, effect: 'run_everything' }, false],
  ['a rule that is too long to be saved', 'a', { ...rule, text: 'a'.repeat(1001) }, false],
  ['an answer that would read as two', 'a\nb', rule, false],
  ['an answer that would read as a refusal', KEEP_RULES, rule, false],
])('a proposal of %s can be accepted: $3', (_, value, change, isReadable) => {
  expect(readsOne(value, change)).toBe(isReadable);
});
