import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { ACCOUNT_CHANGED } from '../../../contracts/host/persistedSlices.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createClient } from '../root/createClient.ts';
import { createTestHost, type TestHost } from '../testing/testHost.ts';
import { assembleDesktopClient } from '../transport/desktopClient.ts';
import type { TestCoordinator } from '../testing/testCoordinator.ts';
import { createClientPersistence } from '../persistence/persistenceStore.ts';
import { createSliceRegistry } from '../persistence/sliceRegistry.ts';
import { createPromptWriter } from './writtenPrompts.ts';

const agentId = 'bot-of-ada';
const refusal = (failureCode: string) => ({ code: 'gateway-command', message: 'No.', failureCode });
const noAnswer = { code: 'gateway-unreachable', message: 'Lost.', transportKind: 'network' } as const;
const noConnection = { ...noAnswer, transportKind: 'refused' } as const;
const parked = {
  ...noAnswer,
  transportKind: 'box_blocked',
  failureMetadata: { kind: 'box-blocked', reason: 'present-park', display: null },
} as const;
const keptPrompts = ({ stored }: TestHost) =>
  [...stored.keys()].filter((key) => key.includes('/send-journal/'));
const until = <T>(check: () => T) => vi.waitUntil(check, { interval: 2 });

const closers: (() => void)[] = [];
const closePages = () => closers.splice(0).forEach((close) => close());
afterEach(closePages);

async function openPage(host = createTestHost()) {
  const clock = createManualClock();
  const connectivity = createCell(true);
  const { client, dispose } = createClient({
    desktop: assembleDesktopClient(host.bridge),
    ports: host.bridge.ports,
    clock,
    connectivity,
  });
  closers.push(dispose);
  await until(() => client.selection.readCurrentAgentId());
  await client.selection.waitForReady(client.selection.readCurrentAgentId()!);
  host.coordinatorOf('ada').goLive();
  await until(() => client.connection.snapshots.get().isStreamLive);
  const { drafts, sendJournal } = client;
  const states = () => [...client.transcript.snapshotsFor(agentId).get().sendStates.values()];
  const composer = () => drafts.snapshotsFor(agentId).get();
  return {
    host,
    ada: host.coordinatorOf('ada'),
    client,
    clock,
    connectivity,
    drafts,
    sendJournal,
    dispose,
    states,
    composer,
    enter(prompt: string, more = {}) {
      drafts.setDraftText(agentId, { prompt });
      return sendJournal.sendPrompt({ agentId, prompt, draftSlotKey: agentId, ...more });
    },
    passTimeUntil: (check: () => unknown) => until(() => clock.advance(1_000).then(check)),
  };
}

/** The storage after each write, which is every state that a crash can leave behind, and what was on the screen. */
function recordCrashes({ host, states }: Pick<Awaited<ReturnType<typeof openPage>>, 'host' | 'states'>) {
  const crashes: { stored: Map<string, string>; hasRow: boolean }[] = [];
  for (const method of ['writeClientPersistence', 'removeClientPersistence']) {
    const handle = host.handlers[method]!;
    host.handlers[method] = (args) => {
      handle(args);
      if (/composer-drafts|send-journal/.test(String(args.key)))
        crashes.push({ stored: new Map(host.stored), hasRow: states().length > 0 });
    };
  }
  return crashes;
}

test.each(['accepted', 'refused', 'refused while the next is typed', 'cancelled'])(
  'a prompt that is %s is in exactly one place after a crash at any write',
  async (fate) => {
    const page = await openPage();
    page.drafts.setDraft(agentId, { prompt: 'Good mor', attachments: [] });
    await page.drafts.settled();
    const crashes = recordCrashes(page);
    if (fate.startsWith('refused')) page.ada.nextReplies.push(refusal('send/message-too-long'));
    if (fate === 'cancelled') page.ada.nextReplies.push(noConnection, noConnection);
    const sent = page.enter('Good morning').catch(() => {});
    if (fate.endsWith('typed')) page.drafts.setDraft(agentId, { prompt: 'Next', attachments: [] });
    await sent;
    if (fate === 'cancelled') await page.sendJournal.cancelQueued(page.states()[0]!.nonce);
    await until(() => keptPrompts(page.host).length === 0);
    expect(crashes.length).toBeGreaterThan(3);

    for (const { stored, hasRow } of crashes) {
      const host = createTestHost();
      for (const entry of stored) host.stored.set(...entry);
      const records = [...stored.values()].filter((text) => text.includes('"priorNonces"'));
      const hadArrived = fate === 'accepted' && stored === crashes.at(-1)?.stored;
      if (hasRow) expect(records).toHaveLength(1);
      closePages();
      const { composer } = await openPage(host);
      const inComposer = () =>
        [composer().draft?.prompt, composer().recovery?.prompt].filter((text) => text?.startsWith('Good'));
      const isBack = records.length > 0 ? records.join().includes('isUnwanted') : !hadArrived;
      if (isBack) await until(() => inComposer().length > 0);
      expect(inComposer()).toEqual(isBack ? ['Good morning'] : []);
    }
  },
);

test('a prompt that can’t be stored isn’t sent from any window, and returns to the composer', async () => {
  const first = await openPage();
  const { host, ada, enter, composer, states } = first;
  const second = await openBeside(first, ada);
  const failing = Promise.withResolvers<void>();
  host.handlers.writeClientPersistence = () => failing.promise;
  const sent = enter('Hello');
  await second.clock.advance(1_000);
  failing.reject(new Error('ENOSPC'));
  await expect(sent).rejects.toMatchObject({ failure: { code: 'persistence/write-failed' } });
  await second.clock.advance(1_000);
  expect([composer().draft?.prompt, states(), ada.prompts()]).toEqual(['Hello', [], []]);
});

test('a prompt refused as its account leaves goes back to that account’s composer', async () => {
  const { host, ada, client, enter, composer } = await openPage();
  const write = host.handlers.writeClientPersistence!;
  host.handlers.writeClientPersistence = async (args) => {
    write(args);
    if (!String(args.value).includes('failedAtMs')) return;
    host.signIn('bo');
    await until(() => client.accountSlot.get() === 'bo');
  };
  ada.nextReplies.push(refusal('send/message-too-long'));
  await expect(enter('Ada’s words')).rejects.toThrow();
  expect(composer().draft).toBeNull();
  host.signIn('ada');
  await until(() => composer().draft?.prompt === 'Ada’s words');
  expect(keptPrompts(host)).toEqual([]);
});

test('after a lost attempt a refusal leaves a failed row, and its resend keeps the nonce', async () => {
  const { ada, sendJournal, enter, composer, states, passTimeUntil } = await openPage();
  ada.nextReplies.push(noAnswer, refusal('send/agent-unavailable'));
  await enter('Once');
  await passTimeUntil(() => states()[0]?.kind === 'failed');
  expect(composer().draft).toBeNull();
  expect(sendJournal.refusals.get()).toMatchObject([
    { failureCode: 'send/agent-unavailable', returned: null },
  ]);
  const { nonce } = states()[0]!;
  const onJournaled = vi.fn();
  await Promise.all([1, 2].map(() => sendJournal.resendFailed({ nonce, onJournaled })));
  expect(onJournaled.mock.calls).toMatchObject([[{ nonce }]]);
  expect(ada.prompts()).toEqual(['Once']);
});

test('the question about a lost prompt says which one it was, and when it first went out', async () => {
  const { ada, enter, clock, passTimeUntil } = await openPage();
  const asked = vi.spyOn(ada.answers, 'promptAcceptanceStatus');
  ada.nextReplies.push(noAnswer);
  const enteredAt = clock.now();
  await enter('Once', { sessionId: 's1', taskId: 't1' });
  await passTimeUntil(() => asked.mock.calls.length > 0);
  expect(asked.mock.calls[0]).toEqual([
    {
      accountSlot: 'ada',
      agentId,
      sessionId: 's1',
      taskId: 't1',
      clientNonce: expect.any(String),
      firstSentAtMs: enteredAt,
    },
  ]);
});

test('a prompt whose fate the box doesn’t know is neither resent nor returned, and lets later ones pass', async () => {
  const { host, ada, sendJournal, enter, states, passTimeUntil } = await openPage();
  ada.answers.promptAcceptanceStatus = () => ({ outcome: 'unknown-durability' });
  ada.nextReplies.push(noAnswer);
  await enter('In doubt');
  await passTimeUntil(() => states()[0]?.kind === 'undelivered');
  const { nonce } = states()[0]!;
  await sendJournal.resendFailed({ nonce });
  await sendJournal.cancelQueued(nonce);
  expect(states()).toMatchObject([{ nonce, kind: 'undelivered' }]);
  await enter('Later');
  expect(ada.prompts()).toEqual(['Later']);

  const remove = host.handlers.removeClientPersistence!;
  host.handlers.removeClientPersistence = () => Promise.reject(new Error('EIO'));
  await expect(sendJournal.deleteFailed(nonce)).rejects.toThrow();
  expect(states()).toMatchObject([{ nonce, kind: 'undelivered' }]);
  host.handlers.removeClientPersistence = remove;
  await sendJournal.deleteFailed(nonce);
  expect(states()).toEqual([]);
});

test('files are uploaded once, also through a restart, and the prompt names the uploaded ones', async () => {
  const first = await openPage();
  const { host, ada } = first;
  const commit = vi.fn().mockReturnValueOnce(null).mockReturnValue(['box/a.png']);
  host.handlers.commitStagedAttachments = commit;
  ada.nextReplies.push(noConnection);
  await first.enter('Look', { attachments: [{ path: 'staged/1', name: 'a.png' }] });
  await until(() => ada.calls.includes('sendPrompt') && first.states()[1]?.kind !== 'under-way');
  expect(first.states().map(({ kind }) => kind)).toEqual(['part', 'waiting']);
  first.dispose();

  const sendPrompt = vi.spyOn(ada.answers, 'sendPrompt');
  await openPage(host);
  await until(() => keptPrompts(host).length === 0);
  expect(commit).toHaveBeenCalledTimes(2);
  expect(sendPrompt.mock.calls).toMatchObject([
    [{ attachmentPaths: ['box/a.png'], attachmentNames: ['a.png'], composedAtMs: expect.any(Number) }],
  ]);
});

test('a prompt whose upload was interrupted by a change of account is sent once its account is back', async () => {
  const { host, ada, client, enter } = await openPage();
  host.handlers.commitStagedAttachments = async () => {
    host.handlers.commitStagedAttachments = () => ['/stored.txt'];
    // The answer comes before the news of the change.
    setTimeout(() => host.signIn('bo'));
    throw new EdgeCallFailure({ code: ACCOUNT_CHANGED, detail: '' });
  };
  void enter('Look', { attachments: [{ path: '/staged.txt', name: 'a.txt', size: 1 }] }).catch(() => {});
  await until(() => client.accountSlot.get() === 'bo');
  host.signIn('ada');
  await until(() => client.accountSlot.get() === 'ada');
  host.coordinatorOf('ada').goLive();
  await until(() => ada.prompts().length === 1);
});

test('a prompt with files waits for the network, also while the box sleeps', async () => {
  const { host, ada, client, clock, connectivity, enter, states } = await openPage();
  client.connection.ingestStream({ isLive: false, isAsleep: true });
  connectivity.set(false);
  const commit = vi.fn().mockReturnValue(null);
  host.handlers.commitStagedAttachments = commit;
  void enter('Look', { attachments: [{ path: 'staged/1', name: 'a.png' }] });
  for (let tries = 0; tries < 7; tries++) {
    await until(() => commit.mock.calls.length > tries);
    await clock.advance(30_000);
  }
  expect(states().map(({ kind }) => kind)).toEqual(['part', 'waiting']);
  connectivity.set(true);
  commit.mockReturnValue(['box/a.png']);
  await clock.advance(30_000);
  await until(() => ada.prompts().length === 1);
});

test('a damaged record is dropped alone, and one of the first version still goes out', async () => {
  const host = createTestHost();
  const plain = { nonce: 'old', input: { agentId, prompt: 'From before' }, createdAtMs: 1, refusal: null };
  host.stored.set(
    'account/ada/send-journal/bad',
    JSON.stringify({ schemaVersion: 2, value: { nonce: 'bad' } }),
  );
  host.stored.set('account/ada/send-journal/old', JSON.stringify({ schemaVersion: 1, value: plain }));
  const { ada } = await openPage(host);
  await until(() => keptPrompts(host).length === 0);
  expect(ada.prompts()).toEqual(['From before']);
});

test.each([
  ['no connection', noConnection],
  ['the app’s own pause', parked],
])(
  'a prompt held up by %s waits, and can be cancelled after a restart even if the box can’t be asked',
  async (_, failure) => {
    const first = await openPage();
    first.ada.nextReplies.push(...Array.from({ length: 10 }, () => failure));
    await first.enter('Later');
    await until(() => first.states()[0]?.kind === 'waiting');
    await until(() => [...first.host.stored.values()].join().includes('isUnsent'));
    first.dispose();

    const { ada, host } = first;
    ada.answers.promptAcceptanceStatus = () => Promise.reject(new Error('Nobody answers.'));
    const { states, sendJournal, composer } = await openPage(host);
    await until(() => states()[0]?.kind === 'waiting' && ada.nextReplies.length < 9);
    await sendJournal.cancelQueued(states()[0]!.nonce);
    await until(() => composer().draft?.prompt === 'Later' && states().length === 0);
    expect(ada.prompts()).toEqual([]);
  },
);

/** A second window with the same storage and, given `box`, the same Bots. */
function openBeside({ host: { handlers, stored } }: { host: TestHost }, box?: TestCoordinator) {
  const host = createTestHost();
  if (box) {
    host.bridge.ports.claim = (onPort) => ({
      request: async () => onPort(box.attach(), 'ada'),
      release() {},
    });
    host.coordinatorOf = () => box;
  }
  for (const [method, handle] of Object.entries(handlers))
    if (method.includes('ClientPersistence')) host.handlers[method] = handle;
  return openPage(Object.assign(host, { stored }));
}

test('a prompt that waits in one window shows in the others, and goes out from there should that one close', async () => {
  const first = await openPage();
  const second = await openBeside(first);
  first.ada.nextReplies.push(...Array.from({ length: 10 }, () => noConnection));
  await first.enter('Later');
  await until(() => second.states()[0]?.kind === 'waiting');
  await second.client.sendJournal.takeUp();
  expect(second.ada.calls).not.toContain('sendPrompt');

  first.dispose();
  await until(() => keptPrompts(first.host).length === 0);
  expect(second.ada.prompts()).toEqual(['Later']);
  expect(second.states()).toEqual([]);
});

test.each([0, 1, 2, 3].flatMap((write) => ['lost', 'stored'].map((fate) => [write, fate] as const)))(
  'a prompt whose window dies at write %i, which is %s, goes out once, and is in no composer after a restart',
  async (fatalWrite, fate) => {
    const second = await openPage();
    const first = await openBeside(second, second.ada);
    const dying = Promise.withResolvers<void>();
    let writes = 0;
    for (const method of ['writeClientPersistence', 'removeClientPersistence']) {
      const handle = first.host.handlers[method]!;
      first.host.handlers[method] = (args) => {
        const isFatal = /composer-drafts|send-journal/.test(String(args.key)) && writes++ === fatalWrite;
        if (writes <= fatalWrite || (isFatal && fate === 'stored')) handle(args);
        if (isFatal) dying.resolve();
        return writes > fatalWrite ? new Promise(() => {}) : undefined;
      };
    }
    first.drafts.setDraft(agentId, { prompt: 'Hel', attachments: [] });
    void first.enter('Hello');
    await dying.promise;
    first.dispose();
    await second.passTimeUntil(() => second.ada.prompts().length > 0 && !keptPrompts(second.host).length);
    closePages();
    const { composer } = await openPage(second.host);
    expect([second.ada.prompts(), composer().draft]).toEqual([['Hello'], null]);
  },
);

test.each(['here', 'in another window', 'before a restart'])(
  'a prompt that may have arrived and is cancelled %s comes back once the box says that it hasn’t',
  async (where) => {
    const first = await openPage();
    const second = await openBeside(first, first.ada);
    const { promptAcceptanceStatus } = first.ada.answers;
    first.ada.answers.promptAcceptanceStatus = () => ({ outcome: 'unknown-durability' });
    first.ada.nextReplies.push(noConnection, noConnection, noAnswer);
    await first.enter('Never mind');
    const { nonce } = await first
      .passTimeUntil(() => first.ada.calls.includes('promptAcceptanceStatus'))
      .then(() => first.states()[0]!);
    await until(() => second.states().length === 1);
    await (where === 'in another window' ? second : first).sendJournal.cancelQueued(nonce);
    await until(() => second.states().some((state) => 'isUnwanted' in state && state.isUnwanted));
    first.ada.answers.promptAcceptanceStatus = promptAcceptanceStatus!;
    if (where === 'before a restart') closePages();
    const page = where === 'before a restart' ? await openPage(first.host) : first;
    await page.passTimeUntil(() => page.composer().draft?.prompt === 'Never mind');
    await until(() => keptPrompts(first.host).length === 0);
    expect(first.ada.prompts()).toEqual([]);
  },
);

test('a prompt cancelled during an attempt returns to the composer when that attempt has failed', async () => {
  const { host, ada, sendJournal, enter, states, composer } = await openPage();
  ada.nextReplies.push(...Array.from({ length: 10 }, () => noConnection));
  await enter('Never mind');
  const { nonce } = await until(() => states().find(({ kind }) => kind === 'waiting')!);
  const letGo = ada.hold();
  const before = ada.calls.length;
  sendJournal.resume();
  await until(() => ada.calls.slice(before).includes('sendPrompt'));
  await sendJournal.cancelQueued(nonce);
  letGo();
  await until(() => composer().draft?.prompt === 'Never mind' && keptPrompts(host).length === 0);
  expect(ada.prompts()).toEqual([]);
});

test('a cancelled prompt stays as a failed row if removing its record got no answer', async () => {
  const { host, ada, enter, composer, states, sendJournal } = await openPage();
  ada.nextReplies.push(noConnection, noConnection);
  await enter('Hello');
  const remove = host.handlers.removeClientPersistence!;
  host.handlers.removeClientPersistence = (args) => {
    remove(args);
    if (String(args.key).includes('/send-journal/')) throw new Error('EIO');
  };
  await sendJournal.cancelQueued(states()[0]!.nonce).catch(() => {});
  await until(() => composer().draft === null && states()[0]?.kind === 'failed');
  expect(keptPrompts(host)).toHaveLength(1);
});

test('a prompt that an earlier start has left goes out once, though two windows open together', async () => {
  const earlier = await openPage();
  earlier.ada.nextReplies.push(...Array.from({ length: 10 }, () => noConnection));
  await earlier.enter('Later');
  closePages();
  const host = createTestHost();
  for (const entry of earlier.host.stored) host.stored.set(...entry);
  const windows = await Promise.all([openPage(host), openBeside({ host })]);
  await until(() => keptPrompts(host).length === 0);
  expect(windows.flatMap(({ ada }) => ada.prompts())).toEqual(['Later']);
});

test('a waiting prompt can be cancelled in another window than the one that sends it', async () => {
  const first = await openPage();
  const second = await openBeside(first);
  first.ada.nextReplies.push(...Array.from({ length: 10 }, () => noConnection));
  await first.enter('Never mind');
  const { nonce } = await until(() => second.states().find(({ kind }) => kind === 'waiting')!);
  await second.sendJournal.cancelQueued(nonce);
  await until(() => [first, second].every(({ composer }) => composer().draft?.prompt === 'Never mind'));
  await until(() => [first, second].every(({ states }) => states().length === 0));
  expect([keptPrompts(first.host), first.ada.prompts(), second.ada.prompts()]).toEqual([[], [], []]);
});

/** What is being written as the storage hangs. */
const hungWrites: Record<string, string> = {
  'hangs before it is stored': 'priorNonces',
  'hangs, and can’t be stored in the end': 'priorNonces',
  'is refused, and hangs on its way back': 'failedAtMs',
};
const hungFates = ['hangs with its window', ...Object.keys(hungWrites)];

test.each(['arrives late', 'finds no connection', 'is lost', ...hungFates])(
  'a call that mustn’t overtake another window’s prompt waits for it, even if that prompt %s',
  async (fate) => {
    const first = await openPage();
    const second = await openBeside(first, first.ada);
    const { answers, nextReplies, prompts } = first.ada;
    const take = answers.sendPrompt!;
    const isOnItsWay = Promise.withResolvers<void>();
    const isHung = hungFates.includes(fate);
    const hungWrite = hungWrites[fate];
    const write = first.host.handlers.writeClientPersistence!;
    let isHanging = false;
    if (hungWrite)
      first.host.handlers.writeClientPersistence = async (args) => {
        if (String(args.value).includes(hungWrite)) {
          isHanging = true;
          await isOnItsWay.promise;
          if (fate.includes('can’t')) throw new Error('EIO');
        }
        return write(args);
      };
    else if (fate === 'arrives late' || isHung)
      answers.sendPrompt = async (args) => {
        answers.sendPrompt = take;
        await isOnItsWay.promise;
        return take(args);
      };
    if (fate === 'finds no connection') nextReplies.push(noConnection, noConnection, noConnection);
    if (fate === 'is lost') nextReplies.push(noAnswer, noAnswer);
    if (fate.startsWith('is refused')) nextReplies.push(refusal('send/message-too-long'));
    const bought = first.enter('Buy it');
    await until(() => (hungWrite ? isHanging : second.states().length === 1));
    await second.clock.advance(100);
    const isStored = Promise.withResolvers<unknown>();
    const how = { waitsForOtherWindows: true, onJournaled: isStored.resolve };
    const stopped = second.enter('Don’t', how);
    await isStored.promise;
    if (!isHung) isOnItsWay.resolve();
    const running = fate === 'hangs with its window' ? [second] : [first, second];
    await until(async () => {
      await Promise.all(running.map(({ clock }) => clock.advance(1000)));
      return prompts().length === 2;
    });
    // Otherwise the first window, not knowing yet that its prompt has arrived, would take it for lost.
    await until(() => first.client.transcript.snapshotsFor(agentId).get().entries.at(-1)?.seq === 2);
    isOnItsWay.resolve();
    await Promise.all([bought, stopped]);
    await until(() => keptPrompts(first.host).length === 0);
    expect([prompts(), first.composer().draft]).toEqual([['Buy it', 'Don’t'], null]);
  },
);

test.each(['deleted', 'cancelled'])(
  'a prompt %s in one window disappears from the other, too',
  async (fate) => {
    const first = await openPage();
    first.ada.nextReplies.push(noConnection, noConnection);
    if (fate === 'deleted') first.ada.nextReplies.push(refusal('send/agent-unavailable'));
    await first.enter('Never mind');
    if (fate === 'deleted') await first.passTimeUntil(() => first.states()[0]?.kind === 'failed');
    await until(() => [...first.host.stored.values()].join().includes('queuedAtMs'));

    const host = createTestHost();
    for (const entry of first.host.stored) host.stored.set(...entry);
    host.coordinatorOf('ada').nextReplies.push(...Array.from({ length: 10 }, () => noConnection));
    const second = await openPage(host);
    const { nonce } = await until(() => second.states()[0]!);
    if (fate === 'deleted') await first.sendJournal.deleteFailed(nonce);
    else await first.sendJournal.cancelQueued(nonce);

    await until(() => second.states().length === 0 && keptPrompts(host).length === 0);
    second.ada.nextReplies.length = 0;
    await second.enter('Next');
    expect(second.ada.prompts()).toEqual(['Next']);
  },
);

test('a prompt that another window stored but didn’t send is sent once from here', async () => {
  const { host, ada, client, passTimeUntil } = await openPage();
  const tell = BroadcastChannel.prototype.postMessage;
  const store = createClientPersistence(assembleDesktopClient(host.bridge));
  const write = createPromptWriter(createSliceRegistry({ store, report() {} }));
  const prompt = { agentId, prompt: 'From afar', attachments: [], nonce: 'one', writtenAtMs: 1 };
  // The window hasn't heard that the first attempt was stored.
  await write({ ...prompt, accountSlot: 'ada' });
  await write({ ...prompt, accountSlot: 'ada' });
  await write({ ...prompt, accountSlot: 'bob', nonce: 'two' });
  await Promise.all([client.sendJournal.takeUp(), client.sendJournal.takeUp()]);
  await until(() => keptPrompts(host).length === 1);
  expect(ada.prompts()).toHaveLength(1);

  // That window ends before it can announce the prompt.
  vi.spyOn(BroadcastChannel.prototype, 'postMessage').mockImplementation(function (
    this: BroadcastChannel,
    told,
  ) {
    if (this.name !== 'written-prompts') tell.call(this, told);
  });
  onTestFinished(() => void vi.restoreAllMocks());
  await write({ ...prompt, accountSlot: 'ada', prompt: 'Last words', nonce: 'three' });
  await passTimeUntil(() => ada.prompts().length > 1);
  expect(ada.prompts()).toEqual(['From afar', 'Last words']);
});

test('words written to a Bot that is gone can be copied, sent or not', async () => {
  const { ada, client, drafts, enter } = await openPage();
  const writeText = vi.fn(async () => {});
  vi.stubGlobal('navigator', { locks: navigator.locks, clipboard: { writeText } });
  onTestFinished(() => void vi.unstubAllGlobals());
  const takeAlong = async () => {
    const { request } = await until(() => client.alert.shown.get()!);
    if (request.kind === 'confirm') await request.perform?.(null);
    client.alert.cancel();
  };
  drafts.setDraftText(agentId, { prompt: 'Half a thought' });
  ada.answers.listAgents = () => [{ id: 'another', name: 'Another', isActive: true, snapshotEpoch: 'later' }];
  client.roster.refresh();
  await takeAlong();
  ada.nextReplies.push(refusal('send/agent-unavailable'));
  await enter('A whole one').catch(() => {});
  await takeAlong();
  expect(writeText.mock.calls).toEqual([['Half a thought'], ['A whole one']]);
});
