import { expect, test } from 'vitest';
import type { RuleProposal } from '../../../../card-formats/ruleProposal.ts';
import { realClock } from '../../../../foundation/clock.ts';
import { answerEntry } from '../../../chat/answers/answerEntry.ts';
import type { AnswerOutcome } from '../../../chat/answers/answerEntry.ts';
import type { LocalWidgetAnswer } from '../../../client/entries/widgetState.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { proposalPlan } from './saveProposedRules.ts';

const proposal: RuleProposal = {
  steps: [
    {
      options: [
        { value: 'wider', change: { kind: 'update', effect: 'allow', text: 'b or c', replaces: 'b' } },
        { value: 'gone', change: { kind: 'update', effect: 'allow', text: 'd or e', replaces: 'd' } },
      ],
    },
    { options: [{ value: 'pay', change: { kind: 'add', effect: 'ask_first', text: 'pay' } }] },
  ],
};

const landed = (sent: LocalWidgetAnswer): AnswerOutcome<LocalWidgetAnswer> => ({ kind: 'landed', sent });
const lost = (): AnswerOutcome<LocalWidgetAnswer> => ({ kind: 'unknown' });
const changed = { allowed: ['a', 'b or c'], blocked: ['pay'] };
const unchanged = { allowed: ['a', 'b'], blocked: [] };
const partly = { allowed: ['a', 'b'], blocked: ['pay'] };

test.each([
  ['each picked change is saved, and the Bot told', 'wider\npay', landed, undefined, changed, 1],
  [
    'a step may leave the rules as they are',
    'tamb:keep-rules\ntamb:keep-rules',
    landed,
    undefined,
    unchanged,
    1,
  ],
  ['nothing is saved or told when one change no longer fits', 'gone\npay', landed, undefined, unchanged, 0],
  ['an answer that didn’t arrive changes no rule', 'wider\npay', lost, undefined, unchanged, 1],
  ['an answer that lost only its reply keeps its changes', 'wider\npay', lost, 'wider\npay', changed, 1],
  ['another window’s answer decides', 'wider\npay', lost, 'tamb:keep-rules\ntamb:keep-rules', unchanged, 1],
  ['what both answers agree on stays', 'wider\npay', lost, 'tamb:keep-rules\npay', partly, 1],
])('%s', async (_, value, reply, respondedValue, { allowed, blocked }, told) => {
  const host = createTestHost();
  const saved = { instructions: { isEnabled: true, allowInstructions: ['a', 'b'], blockInstructions: [] } };
  Object.assign(host.handlers, {
    getAutoReviewInstructions: () => saved.instructions,
    setAutoReviewInstructions: (given: object) => Object.assign(saved, given).instructions,
  });
  const { client } = await openTestClient(host, realClock);
  const key = { agentId: 'bot', entryId: 'question' };
  const entry = { id: 'question', kind: 'send-message' as const, message: { type: 'widget' } };
  const sends: unknown[] = [];
  const plan = proposalPlan({
    proposal,
    rules: client.autoReviewInstructions,
    send: async (sent) => (sends.push(sent), reply(sent)),
    describe: (trouble) => trouble,
    onRulesStay() {},
  });
  const card = {
    answers: client.localAnswers,
    key,
    target: key,
    reread: async () => {},
    shown: entry,
    currentEntry: () => ({ ...entry, respondedValue }),
    isSameAccount: () => true,
    tellTooLate() {},
    report() {},
  };
  await answerEntry(card, plan, { kind: 'answered', value });
  expect(sends).toHaveLength(told);
  expect(saved.instructions).toMatchObject({
    allowInstructions: expect.arrayContaining(allowed),
    blockInstructions: blocked,
  });
  expect(saved.instructions.allowInstructions).toHaveLength(allowed.length);
});
