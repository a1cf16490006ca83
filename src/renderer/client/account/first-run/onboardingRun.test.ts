import { expect, test } from 'vitest';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { createSession } from '../../root/session.ts';
import { blankRow } from '../../roster/agentRow.ts';
import { EMPTY_ROSTER } from '../../roster/rosterSnapshot.ts';
import { createFirstBotStore } from './firstBot.ts';
import type { FirstRunPhase } from './firstRunStore.ts';
import { createOnboardingRunStore } from './onboardingRun.ts';
import { normalizeStep, stepsOf } from './stepOrder.ts';

const shows = { role: true, connect: false, attribution: true };
const atGate = (entry: 'sign-in' | 'setup', isSignedIn = true): FirstRunPhase => ({
  kind: 'onboarding',
  entry: { kind: entry },
  isSignedIn,
});

function open() {
  const phase = createCell(atGate('sign-in'));
  const reported: unknown[] = [];
  const report = (fields: unknown) => void reported.push(fields);
  const experiments = createCell({ onboardingJobRoleEnabled: true, featureGates: {} } as never);
  const run = createOnboardingRunStore({
    firstRun: { snapshots: phase, reportOnboardingStep: report, reportOnboardingAttribution: report },
    experiments: { snapshots: experiments, logGateExposure() {} },
    desktop: {
      logOnboardingJobRoleExperimentExposure: async () => {},
      logOnboardingConnectorStepExperimentExposure: async () => {},
    },
  });
  return { run, phase, reported };
}

test.each([
  ['landing', { isSignedIn: true, entry: 'sign-in', shows }, 'meet'],
  ['connect', { isSignedIn: true, entry: 'onboarding', shows }, 'attribution'],
  ['role', { isSignedIn: true, entry: 'setup', shows }, 'hand-off'],
  ['tools', { isSignedIn: true, entry: 'sign-in', shows }, 'hand-off'],
  ['role', { isSignedIn: false, entry: 'onboarding', shows }, 'landing'],
] as const)('from %s, with %o, the way leads to %s', (step, options, expected) => {
  expect(normalizeStep(step, options)).toBe(expected);
  expect(stepsOf(options)).toContain(expected);
});

test('a second press skips no step, and answers stay with the account that gave them', () => {
  const { run, phase, reported } = open();
  const now = () => {
    const { step, role } = run.snapshots.get();
    return [step, role];
  };
  run.noteAccount('ada');
  for (const step of ['meet', 'meet', 'computer-demo', 'jobs'] as const) run.advance(step);
  run.chooseRole('design');
  expect(now()).toEqual(['role', 'design']);
  expect(reported).toHaveLength(3);

  phase.set(atGate('sign-in', false));
  run.noteAccount(null);
  expect(now()).toEqual(['landing', null]);
  phase.set(atGate('sign-in'));
  run.noteAccount('ada');
  expect(now()).toEqual(['role', 'design']);
  run.noteAccount('bob');
  expect(now()).toEqual(['meet', null]);
});

test('a user who signs out and in again while the first Bot is made gets that Bot and no other', async () => {
  const { session, leaveAccount, enterAccount } = createSession();
  const clock = createManualClock();
  const asked: string[] = [];
  const replies: (() => void)[] = [];
  const main: string[] = [];
  const bot = createFirstBotStore({
    session,
    clock,
    desktop: { getOnboardingSeen: async () => false, setOnboardingSeen: async () => 'noted' } as never,
    mainAgent: { setMainAgent: async (id) => void main.push(id) },
    roster: {
      snapshots: createCell(EMPTY_ROSTER),
      createAgentFromTemplate({ agentId }) {
        asked.push(agentId);
        return new Promise((resolve) => replies.push(() => resolve({ agent: blankRow(agentId) })));
      },
    },
  });
  const facts = { creatorContext: '', wasConnectScreenShown: false };
  enterAccount('ada');
  bot.make(facts);
  bot.make(facts);
  await clock.advance(0);

  void leaveAccount();
  bot.reset();
  enterAccount('ada');
  bot.make(facts);
  await clock.advance(0);
  for (const reply of replies) reply();
  await clock.advance(0);
  expect(asked).toEqual([asked[0], asked[0]]);
  expect(bot.snapshots.get()).toEqual({ kind: 'made', agentId: asked[0] });
  expect(main).toEqual([asked[0]]);
});
