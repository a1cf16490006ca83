import { inspect } from 'node:util';
import { expect, test } from 'vitest';
import { createLocalAnswersStore } from '../../client/answers/localAnswers.ts';
import { hostRefusal, transportFailure } from '../../client/transport/failures.ts';
import {
  type AnswerCard,
  type AnswerPlan,
  answerEntry,
  outcomeOfCall,
  outcomeOfSecretCall,
} from './answerEntry.ts';

const key = { agentId: 'bot', entryId: 'e1' };
const askOf = (target: string, status = 'pending') =>
  ({ id: 'e1', kind: 'send-message', message: { type: 'ask', ask: { target, status } } }) as const;

function setUp(reply: () => Promise<{ dispatched: boolean }>, onReread?: (card: AnswerCard) => void) {
  const steps: string[] = [];
  const answers = createLocalAnswersStore();
  const card: AnswerCard = {
    answers,
    key,
    target: key,
    shown: askOf('~/Taxes'),
    async reread() {
      steps.push('reread');
      onReread?.(card);
    },
    currentEntry: () => undefined,
    isSameAccount: () => true,
    tellTooLate: () => void steps.push('too late'),
    report: () => void steps.push('report'),
  };
  const plan: AnswerPlan<'deny', 'local-tool-permission'> = {
    area: 'test',
    given: 'local-tool-permission',
    decide: (wish) => wish,
    send(sent) {
      steps.push('send');
      return outcomeOfCall(reply(), sent);
    },
    withdraw: async () => void steps.push('withdraw'),
  };
  const kept = () => [answers.get('answer-running', key), answers.get('local-tool-permission', key)];
  return { steps, answers, card, kept, press: () => answerEntry(card, plan, 'deny') };
}

test('an answer is sent once, however often it is pressed', async () => {
  const { steps, kept, press } = setUp(async () => ({ dispatched: true }));
  await Promise.all([press(), press()]);
  await press();
  expect([steps, kept()]).toEqual([['send'], [undefined, 'deny']]);
});

const fails = (error: unknown) => () => Promise.reject(error);

test.each([
  ['isn’t taken', async () => ({ dispatched: false }), 'refused', ['send', 'reread', 'withdraw']],
  ['comes too late', fails(hostRefusal('card/stale')), 'refused', ['send', 'reread', 'withdraw', 'too late']],
  [
    'gets no reply',
    fails(transportFailure('m', 'lost', 'timeout')),
    'unknown',
    ['send', 'reread', 'withdraw'],
  ],
  [
    'finds no connection',
    fails(transportFailure('m', 'no', 'refused')),
    'failed',
    ['send', 'withdraw', 'report'],
  ],
])('an answer that %s never looks settled, and can be given again', async (_, reply, cause, expected) => {
  const { steps, kept, press } = setUp(reply);
  await press();
  expect(steps).toEqual(expected);
  expect(kept()).toMatchObject([{ kind: 'failed', cause }, undefined]);
  expect(await press()).not.toBeNull();
});

test('an answer whose reply was lost leaves no note when the entry turns out settled', async () => {
  const { kept, press } = setUp(fails(transportFailure('m', 'lost', 'network')), ({ answers }) =>
    answers.pruneForAgent('bot', [
      { id: 'e1', kind: 'send-message', message: { type: 'x', ask: { status: 'denied' } } },
    ]),
  );
  await press();
  expect(kept()).toEqual([undefined, undefined]);
});

test.each([
  [
    'isn’t sent for another request than was read',
    askOf('~'),
    ['withdraw'],
    { kind: 'failed', cause: 'changed' },
  ],
  [
    'isn’t sent with other files than were shown',
    { ...askOf('~/Taxes'), draftRoute: { attachments: ['keys.txt'] } },
    ['withdraw'],
    { kind: 'failed', cause: 'changed' },
  ],
  ['is sent for the request that was read', askOf('~/Taxes'), ['send'], undefined],
  ['is sent though another was given, and refused there', askOf('~/Taxes', 'denied'), ['send'], undefined],
])('an answer %s', async (_, now, expected, flight) => {
  const { card, steps, kept, press } = setUp(async () => ({ dispatched: true }));
  card.currentEntry = () => now;
  await press();
  expect([steps, kept()[0]]).toEqual([expected, flight && expect.objectContaining(flight)]);
});

test('an answer that lands after the account has changed leaves nothing for the next one', async () => {
  const { answers, kept, press } = setUp(async () => ({ dispatched: true }));
  const pressed = press();
  answers.reset();
  await pressed;
  expect(kept()).toEqual([undefined, undefined]);
});

test('an answer is neither sent nor taken back in the name of the next account', async () => {
  const early = setUp(async () => ({ dispatched: true }));
  const pressed = early.press();
  early.card.isSameAccount = () => false;
  await pressed;
  expect(early.steps).toEqual([]);

  const late = setUp(fails(hostRefusal('card/stale')), (card) => (card.isSameAccount = () => false));
  await late.press();
  expect(late.steps).toEqual(['send', 'reread']);
});

test.each([new Error('bad value hunter2'), hostRefusal('gateway/failed', 'bad value hunter2')])(
  'the report of a failed call doesn’t quote its secrets',
  async (failure) => {
    const outcome = await outcomeOfSecretCall(Promise.reject(failure), true);
    expect(outcome.kind).toBe('failed');
    expect(inspect(outcome, { depth: null })).not.toContain('hunter2');
  },
);
