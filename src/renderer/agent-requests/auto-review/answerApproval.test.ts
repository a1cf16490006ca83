import { expect, test, vi } from 'vitest';
import type { PermissionAnswer } from '../../../contracts/coordinator/methods/requests.ts';
import { realClock } from '../../../foundation/clock.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { type AnswerCard, answerEntry } from '../../chat/answers/answerEntry.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { failureCodes } from '../../client/transport/failureCodes.ts';
import { hostRefusal, transportFailure } from '../../client/transport/failures.ts';
import { approvalPlan } from './answerApproval.ts';

async function open(
  reply: () => Promise<PermissionAnswer>,
  { allowed = ['old'], status = 'pending', command = '' } = {},
) {
  const host = createTestHost();
  const saved = { instructions: { isEnabled: true, allowInstructions: allowed, blockInstructions: [] } };
  const read = vi.fn<() => unknown>(() => saved.instructions);
  Object.assign(host.handlers, {
    getAutoReviewInstructions: read,
    setAutoReviewInstructions: (given: object) => Object.assign(saved, given).instructions,
  });
  const { client } = await openTestClient(host, realClock);
  const resolutions: string[] = [];
  const approvedCommands: unknown[] = [];
  const always = (text: string, replaces?: string) => {
    const key = { agentId: 'bot', entryId: text };
    const plan = approvalPlan({
      source: {
        resolveAutoReviewApproval({ resolution, approvedCommand }) {
          resolutions.push(resolution);
          approvedCommands.push(approvedCommand);
          return reply();
        },
      },
      rules: client.autoReviewInstructions,
      requestId: text,
      command,
      leavesStalePending: false,
      onLanded() {},
      onRuleTrouble() {},
    });
    const approval = { requestId: text, status: 'pending' };
    const entry = () => ({
      id: text,
      kind: 'send-message' as const,
      message: { type: 'auto-review-approval', approval: { ...approval } },
    });
    const card: AnswerCard = {
      answers: client.localAnswers,
      key,
      target: key,
      reread: async () => void (approval.status = status),
      shown: entry(),
      currentEntry: entry,
      isSameAccount: () => true,
      tellTooLate() {},
      report() {},
    };
    const change = { kind: replaces ? 'update' : 'add', effect: 'allow', text, replaces } as const;
    return answerEntry(card, plan, {
      resolution: 'always',
      rule: { change, save: { surface: 'approval_card' } },
    });
  };
  return {
    host,
    client,
    saved,
    read,
    always,
    resolutions,
    approvedCommands,
    rules: () => saved.instructions.allowInstructions,
  };
}

const lands = async () => ({ dispatched: true });
const stale = () => Promise.reject(hostRefusal(failureCodes.reviewStale));
const lost = () => Promise.reject(transportFailure('resolveAutoReviewApproval', 'no reply'));

test.each([
  ['the command that was read is approved along with the rule', 'ls', 'ls'],
  ['without a command, none is approved along with the rule', '', undefined],
])('%s', async (_, command, approved) => {
  const { always, approvedCommands } = await open(lands, { command });
  await always('a');
  expect(approvedCommands).toEqual([approved]);
});

test('two rules that are saved at once are both kept', async () => {
  const { always, rules, resolutions } = await open(lands);
  await Promise.all([always('a'), always('b')]);
  expect(rules()).toEqual(['old', 'a', 'b']);
  expect(resolutions).toEqual(['always', 'always']);
});

test('a rule that another window saves in between is kept too', async () => {
  const { host, always, rules, saved } = await open(lands);
  const { setAutoReviewInstructions } = host.handlers;
  Object.assign(host.handlers, {
    setAutoReviewInstructions() {
      Object.assign(host.handlers, { setAutoReviewInstructions });
      saved.instructions = { ...saved.instructions, allowInstructions: ['old', 'theirs'] };
      throw new EdgeCallFailure({ code: failureCodes.rulesChanged, detail: '' });
    },
  });
  expect(await always('mine')).toEqual({ kind: 'landed', sent: 'always' });
  expect(rules()).toEqual(['old', 'theirs', 'mine']);
});

test('a wider rule that is already saved isn’t added again, and the old one stays', async () => {
  const { always, rules } = await open(lands, { allowed: ['old', 'wider'] });
  expect(await always('wider', 'old')).toEqual({ kind: 'landed', sent: 'always' });
  expect(rules()).toEqual(['old', 'wider']);
});

test('a request whose rule can’t be saved is allowed only once', async () => {
  const { always, rules } = await open(lands);
  expect(await always('wider', 'gone')).toEqual({ kind: 'landed', sent: 'approved' });
  expect(rules()).toEqual(['old']);
});

test.each([
  ['an expired request takes its new rule back', stale, {}, undefined, ['old']],
  ['a failed delivery restores the replaced rule', lost, {}, 'old', ['old']],
  ['a rule that was there before stays', lost, { allowed: ['a'] }, undefined, ['a']],
  ['a rule stays when only its answer’s reply was lost', lost, { status: 'always' }, undefined, ['old', 'a']],
  ['a rule that another window has allowed stays', stale, { status: 'always' }, undefined, ['old', 'a']],
])('%s', async (_, reply, world, replaces, expected) => {
  const { always, rules } = await open(reply, world);
  await always('a', replaces);
  expect(rules()).toEqual(expected);
});

test('a rule never reaches the next account', async () => {
  const { host, client, read, always, rules } = await open(lands);
  const answer = Promise.withResolvers();
  read.mockReturnValueOnce(answer.promise);
  const answers = Promise.all([always('a'), always('b')]);
  await vi.waitFor(() => expect(read).toHaveBeenCalled());
  host.signIn('bob');
  await vi.waitFor(() => expect(client.accountSlot.get()).toContain('bob'));
  answer.resolve({ isEnabled: true, allowInstructions: [], blockInstructions: [] });
  await answers;
  expect(rules()).toEqual(['old']);
});
