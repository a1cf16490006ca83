import { expect, test, vi } from 'vitest';
import type { AgentIdentity, AgentStatusFrame } from '../../contracts/coordinator/agentStatus.ts';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { realClock } from '../../foundation/clock.ts';
import { englishTexts } from '../../foundation/messages/testing/englishTexts.ts';
import { createAgentNotificationCenter, type NotificationCenterDeps } from './notificationCenter.ts';
import type { Focus } from './transitionDecider.ts';

type Client = NonNullable<AgentStatusFrame['client']>;

const ada: AgentIdentity = { id: 'ada', name: 'Ada', isGroup: false, memberIds: [] };
const wrote = (at: number, more: Client = {}): AgentStatusFrame => ({
  agentId: 'ada',
  client: {
    lastMessageId: `m${at}`,
    lastMessagePreview: `Message ${at}`,
    lastActivityAt: at,
    lastViewedAt: 0,
    ...more,
  },
});
const works = (isRunning: boolean): AgentStatusFrame => ({ agentId: 'ada', live: { isRunning } });
const asks = (since: number, reasonCopy?: object): AgentStatusFrame => ({
  agentId: 'ada',
  live: { isRunning: true, awaitingUserResponse: { reason: 'Tea or coffee?', since, reasonCopy } },
});

const elsewhere: Focus = {
  onScreenAgentId: null,
  onScreenTaskId: null,
  isMainChatBeside: false,
  offersThreads: true,
  routesToDesktop: true,
};

function open(overrides: Partial<NotificationCenterDeps> = {}) {
  const { runtime, seen, settled } = createRuntimeDouble();
  const outcomes: string[] = [];
  const center = createAgentNotificationCenter({
    focus: () => elsewhere,
    makeNotice: runtime.system.notice.make,
    getPreferences: () => ({ isEnabled: true, isSoundEnabled: true }),
    playSound() {},
    openAgent() {},
    reportDecision: ({ outcome }) => outcomes.push(outcome),
    readServerRoster: async () => [ada],
    readAgentTasks: async () => new Map(),
    texts: englishTexts,
    clock: realClock,
    ...overrides,
  });
  return {
    center,
    outcomes,
    /** Begins with a Bot whose name and past are known. */
    begin() {
      center.takeBoxRoster({ agents: [{ identity: ada }], isWhole: true });
      center.takeFrame({ ...works(false), ...wrote(1) });
    },
    take: (...frames: AgentStatusFrame[]) => frames.forEach(center.takeFrame),
    async onDesktop() {
      await settled();
      return seen.notices
        .filter(({ isOpen }) => isOpen)
        .map(({ options }) => `${options.title}: ${options.body}`);
    },
  };
}

const claim = {
  params: { summary: '', summaryCopy: { kind: 'email_inbox_claim', params: { address: 'a@b.test' } } },
};
const upTo = (last: number) => Array.from({ length: last - 1 }, (_, index) => index + 2);
const markdown = { kind: 'message_text', text: '# Done\n\nSee **this**\0 [page](https://a.test)' } as const;

test.for<[string, AgentStatusFrame[], string[]]>([
  ['messages from before the start aren’t shown', [], []],
  ['a message and its turn’s end notify once', [works(true), wrote(2), works(false)], ['Ada: Message 2']],
  ['a turn without a message gives no notification', [works(true), works(false)], []],
  ['repeated and late states give no notification', [wrote(2), wrote(1), wrote(2)], ['Ada: Message 2']],
  [
    'a question and its message notify once',
    [{ ...wrote(2), ...asks(2) }],
    ['Ada is waiting for you: Tea or coffee?'],
  ],
  ['an answer closes the question', [{ ...wrote(2), ...asks(2) }, works(true), works(false)], []],
  ['reading the chat closes a question', [{ ...wrote(2), ...asks(2) }, wrote(2, { lastViewedAt: 3 })], []],
  [
    'a new question shows in a chat that was read before',
    [wrote(1, { lastViewedAt: 1 }), asks(2), asks(2, claim)],
    ['Ada is waiting for you: Tea or coffee?'],
  ],
  [
    'an approval is worded from its facts',
    [asks(2, claim)],
    ['Ada is waiting for you: Approval needed to claim a@b.test'],
  ],
  ['reading the chat closes all its notifications', [wrote(2), wrote(3), wrote(3, { lastViewedAt: 3 })], []],
  [
    'one notification too many closes the oldest',
    upTo(10).map((at) => wrote(at)),
    upTo(10)
      .slice(1)
      .map((at) => `Ada: Message ${at}`),
  ],
  [
    'late news of an earlier reading closes nothing',
    [wrote(2), wrote(1, { lastViewedAt: 1 })],
    ['Ada: Message 2'],
  ],
  [
    'markdown becomes one plain line',
    [wrote(2, { lastMessagePreviewSource: markdown })],
    ['Ada: Done See this page'],
  ],
])('%s', async ([, frames, shown]) => {
  const { begin, take, onDesktop } = open();
  begin();
  take(...frames);
  expect(await onDesktop()).toEqual(shown);
});

const focus = (given: Partial<Focus>) => ({
  focus: () => ({ ...elsewhere, ...given }),
});
const fail = () => {
  throw new Error('no desktop');
};

test.for<[string, Partial<NotificationCenterDeps>, Client]>([
  ['on-screen', focus({ onScreenAgentId: 'ada' }), {}],
  ['delivered', focus({ onScreenAgentId: 'bob' }), {}],
  ['delivered', focus({ onScreenAgentId: 'ada', onScreenTaskId: 'tea' }), {}],
  ['on-screen', focus({ onScreenAgentId: 'ada', onScreenTaskId: 'tea', isMainChatBeside: true }), {}],
  ['delivered', focus({ onScreenAgentId: 'ada' }), { lastMessageTaskId: 'tea' }],
  ['on-screen', focus({ onScreenAgentId: 'ada', offersThreads: false }), { lastMessageTaskId: 'tea' }],
  ['routed-elsewhere', focus({ routesToDesktop: false }), {}],
  ['turned-off', { getPreferences: () => ({ isEnabled: false, isSoundEnabled: true }) }, {}],
  ['muted', {}, { notifyOnUpdatesEnabled: false }],
  ['hidden', {}, { isHiddenFromSidebar: true }],
  ['read', {}, { lastViewedAt: 2 }],
  ['error', { makeNotice: fail }, {}],
  ['delivered', { playSound: fail }, {}],
])('a message counts as %s (%#)', async ([outcome, deps, client]) => {
  const { begin, take, outcomes, onDesktop } = open(deps);
  begin();
  take(wrote(2, client));
  expect([outcomes, (await onDesktop()).length]).toEqual([[outcome], outcome === 'delivered' ? 1 : 0]);
});

test('a notification waits for its Bot’s name, and never reaches the next account', async () => {
  const [stays, leaves] = [open(), open()];
  for (const { take } of [stays, leaves]) take(wrote(1), wrote(2));
  leaves.center.reset();
  await new Promise(setImmediate);
  expect(await stays.onDesktop()).toEqual(['Ada: Message 2']);
  expect(leaves.outcomes).toEqual([]);
  stays.center.reset();
  expect(await stays.onDesktop()).toEqual([]);
});

test('only the box notifies for its own Bots, and deleting a Bot removes its notification', async () => {
  const { center, take, onDesktop } = open();
  const list = (status: AgentStatusFrame) =>
    center.takeBoxRoster({ agents: [{ identity: ada, status }], isWhole: false });
  list(wrote(1));
  list(wrote(2));
  take(wrote(3));
  expect(await onDesktop()).toEqual(['Ada: Message 2']);
  center.takeBoxRoster({ agents: [], isWhole: true });
  expect(await onDesktop()).toEqual([]);
});

test('a thread’s notification closes once the thread was seen unread and then read', async () => {
  const readings = [true, false, true];
  const readAgentTasks = vi.fn(async () => new Map([['task', readings.shift() ?? true]]));
  const { begin, take, onDesktop } = open({ readAgentTasks });
  begin();
  for (const [step, unreadThreadCount] of [0, 1, 0].entries()) {
    expect(await onDesktop()).toHaveLength(Math.min(step, 1));
    take(wrote(2, { lastMessageTaskId: 'task', unreadThreadCount }));
    await new Promise(setImmediate);
  }
  expect(await onDesktop()).toEqual([]);
});
