import { expect, test } from 'vitest';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { hostRefusal } from '../transport/failures.ts';
import { createBotAccessStore } from './botAccess.ts';

const channelOf = (name: string) => ({ channelId: name, name, isPrivate: false, botIsMember: true });

test('of several channels removed quickly, only the one whose removal was refused comes back', async () => {
  const names = new Set(['a', 'b', 'c']);
  const answers: PromiseWithResolvers<void>[] = [];
  const slackSharing = () => ({ channels: [...names].map(channelOf) });
  const desktop = {
    getOrvoBotAgentAccess: async () => ({ entries: [], slackSharing: slackSharing() }),
    async updateOrvoBotAgentSlackSharing({ change }: { change: { channelId: string } }) {
      const answer = Promise.withResolvers<void>();
      answers.push(answer);
      await answer.promise;
      names.delete(change.channelId);
      return { kind: 'updated', slackSharing: slackSharing() };
    },
  };
  const store = createBotAccessStore({
    desktop: desktop as never,
    clock: createManualClock(),
    session: { accountScope: () => new AbortController().signal } as never,
    roster: {} as never,
  });
  const shown = () =>
    shownValue(store.snapshotsFor('s').get())?.slackSharing?.channels.map(({ name }) => name);
  const settled = () => new Promise((resolve) => setTimeout(resolve));
  store.refresh('s');
  await settled();

  const removals = ['a', 'b', 'c'].map((channelId) =>
    store.changeSlackSharing('s', { kind: 'remove-channel', channelId }, []),
  );
  const ended = Promise.allSettled(removals);
  expect(shown()).toEqual([]);
  for (const refusal of [null, hostRefusal('no'), null]) {
    await settled();
    // Others may have the list read again at any time.
    store.refresh('s');
    await settled();
    expect(shown()).toEqual(answers.length === 3 ? ['b'] : []);
    if (refusal) answers.at(-1)?.reject(refusal);
    else answers.at(-1)?.resolve();
  }
  expect((await ended).map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled']);
  await settled();
  expect(shown()).toEqual(['b']);
});

test('an answer that comes late doesn’t hide what somebody else has changed since', async () => {
  let version = 0;
  const listed = () => ({ entries: [], teamRowOn: false, expectedStateToken: String(version) });
  const answer = Promise.withResolvers<void>();
  const store = createBotAccessStore({
    desktop: {
      getOrvoBotAgentAccess: async () => listed(),
      async updateOrvoBotAgentAccess() {
        version++;
        const access = listed();
        await answer.promise;
        return { kind: 'updated', access };
      },
    } as never,
    clock: createManualClock(),
    session: { accountScope: () => new AbortController().signal } as never,
    roster: { snapshots: { get: () => ({ agents: { rows: [] } }) } } as never,
  });
  const shown = () => shownValue(store.snapshotsFor('s').get())?.expectedStateToken;
  const settled = () => new Promise((resolve) => setTimeout(resolve));
  const writing = store
    .commandsFor('s')
    .update(() => ({ entries: [], expectedStateToken: '0' }), { resendsUnsettled: false });
  await settled();
  version++;
  store.noteChanged('s');
  await settled();
  expect(shown()).toBe('2');
  answer.resolve();
  await writing;
  await settled();
  expect(shown()).toBe('2');
});
