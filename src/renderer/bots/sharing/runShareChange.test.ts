import { expect, onTestFinished, test, vi } from 'vitest';
import type { AccessEntry } from '../../../contracts/host/botAccess.ts';
import { realClock } from '../../../foundation/clock.ts';
import { recordIdOf } from '../../../local-cloud/bots/botRecord.ts';
import { startLocalCloud } from '../../../local-cloud/startLocalCloud.ts';
import { backendRefusal } from '../../../local-cloud/serving/faults.ts';
import { hastyClock, openTestApp } from '../../../local-cloud/testing/testApp.ts';
/* oxlint-disable arrows/imports -- the whole way from a page through the host to the backend is what this tries */
import type { BackendAccess } from '../../../main-app/accounts/backend/backendAccess.ts';
import { agentAccessHandlers } from '../../../main-app/bot-services/clients/agentAccessHandlers.ts';
import { createOrvoBotClientSet } from '../../../main-app/bot-services/clients/orvoBot.ts';
import { toServerAgentRecord } from '../../../main-app/bot-services/server-bots/serverAgentRecord.ts';
/* oxlint-enable arrows/imports */
import { AgentsMethods } from '../../../proto/duzaziru/v1/agents_pb.js';
import { ChatTurnsMethods } from '../../../proto/duzaziru/v1/chat_turns_pb.js';
import { TranscriptsMethods } from '../../../proto/duzaziru/v1/transcripts_pb.js';
import { entryKeyOf } from '../../client/sharing/accessEntries.ts';
import { toAudienceChange } from '../../client/sharing/accessRows.ts';
import { outcomeOfAccessWrite } from '../../client/sharing/accessWriteOutcome.ts';
import { audienceIn, planShareChange, shareModeOf } from '../../client/sharing/planShareChange.ts';
import type { GeneralAccess, GrantableRole, ShareChange } from '../../client/sharing/vocabulary.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { createShareBroadening } from './broadening.ts';
import { runShareChange, type ShareEnd } from './runShareChange.ts';

const BOT = 'bot-plan';
const SERVER_ID = recordIdOf({ id: BOT });
const [BEN, CLEO, DAN] = [21, 22, 23];
const people = Object.entries({ ben: BEN, cleo: CLEO, dan: DAN }).map(([name, userId]) => ({
  userId,
  displayName: name,
  email: `${name}@example.test`,
}));

const organization = { name: 'Group', teams: [7, 8].map((id) => ({ id, name: `Team ${id}` })) };

const person = (userId: number) => ({ kind: 'person', userId }) as const;
const add = (userId: number, role: GrantableRole = 'collaborator'): ShareChange => ({
  kind: 'add',
  principal: person(userId),
  role,
});
const setRole = (userId: number, role: GrantableRole): ShareChange => ({
  kind: 'set-role',
  principal: person(userId),
  role,
});
const remove = (userId: number): ShareChange => ({ kind: 'remove', principal: person(userId) });
const general = (access: GeneralAccess): ShareChange => ({ kind: 'set-general-access', access });
const everyone = general({ kind: 'everyone', role: 'collaborator' });

/** A list in few words: "team 21 22*" has the team and two people, of whom the second manages. */
const entriesOf = (list: string): AccessEntry[] =>
  list
    .split(' ')
    .filter(Boolean)
    .map((word) => ({
      principal: /^\d/.test(word)
        ? { kind: 'user', userId: Number.parseInt(word) }
        : { kind: word.startsWith('team') ? 'team' : 'organization' },
      role: word.endsWith('*') ? 'manager' : 'user',
    }));
const wordsOf = (entries: AccessEntry[]) =>
  entries
    .map(
      ({ principal, role }) => entryKeyOf(principal).replace('person:', '') + (role === 'manager' ? '*' : ''),
    )
    .join(' ');

/** Ada's private Bot in a cloud of its own, and her window. */
async function openWorld() {
  const cloud = await startLocalCloud({
    clock: hastyClock,
    newAccounts: { teams: [{ id: 7, name: 'Acme', people, organization }] },
  });
  onTestFinished(() => cloud.stop());

  async function signIn(name: string) {
    const app = await openTestApp(cloud, { email: `${name}@example.test` });
    const orvoBot = createOrvoBotClientSet({
      access: {
        backend: { backendUrl: cloud.addresses.backend },
        getAccessToken: async () => app.tokens.accessToken,
        getTeamId: async () => 7,
      } as unknown as BackendAccess,
      createService: (service) => app.client('OrvoBotService', service),
      photoOf: () => null,
      clock: realClock,
      language: () => 'en',
      websiteUrl: 'https://www.example.test',
    });
    return { ...orvoBot, app, agents: app.client('OrvoBotService', AgentsMethods) };
  }
  const ada = await signIn('ada');
  await ada.agents.createOrvoBotTemporalAgent({ agentId: BOT, name: 'Planner' });
  /** All but the owner. */
  const list = async () => {
    const { creatorUserId, entries } = await ada.team.getAccess(BOT);
    return wordsOf(
      entries.filter(({ principal }) => principal.kind !== 'user' || principal.userId !== creatorUserId),
    );
  };
  const write = async (words: string, { team } = ada) => {
    const { expectedStateToken } = await team.getAccess(BOT);
    return team.updateAccess(BOT, { expectedStateToken, entries: entriesOf(words) });
  };

  const host = createTestHost();
  Object.assign(host.handlers, agentAccessHandlers({ ...ada, rosters: { outdatedBy: (change) => change } }), {
    listOrvoBotTeamAgents: ada.team.listAgents,
    readServerRoster: async () => ({
      status: 'ready',
      boxAgentCount: 0,
      agents: (await ada.agents.listOrvoBotAgents({})).agents
        .filter(({ harness }) => harness === 'temporal')
        .map((agent) => toServerAgentRecord(agent, { photoOf: () => null })),
    }),
  });
  const { client } = await openTestClient(host, realClock);
  const { shareBot } = client;

  /** The window learns how things stand. */
  async function look() {
    client.roster.noteServerRosterChanged({ jitterTeamAgentRefetch: false });
    const [listed] = await ada.team.listAgents();
    await vi.waitUntil(() => client.roster.agentNow(BOT)?.published === listed?.published, {
      interval: 5,
    });
    const { expectedStateToken } = await ada.team.getAccess(BOT);
    client.botAccess.refresh(SERVER_ID);
    await expect
      .poll(client.botAccess.snapshotsFor(SERVER_ID).get, { interval: 5 })
      .toMatchObject({ value: { expectedStateToken } });
  }

  /** Makes a change as a surface does. `answer` meets each question, and accepts unless it says otherwise. */
  async function change(wanted: ShareChange, answer: () => Promise<unknown> | boolean = () => true) {
    const bot = await vi.waitUntil(() => client.roster.agentNow(BOT), { interval: 5 });
    const mode = shareModeOf(bot, client.botAccess.snapshotsFor(SERVER_ID).get(), true);
    const audience = audienceIn(mode, bot);
    const availability = {
      isPrivateToViewer: audience === 'private',
      isSharedThroughTeamCopy: false,
      doesCreateLinkPublish: false,
    };
    const seen: { asked: string[]; toasts: unknown[]; end?: ShareEnd } = { asked: [], toasts: [] };
    const open: Promise<boolean>[] = [];
    const ask: typeof client.alert.alert = (request) => {
      seen.asked.push(request.title);
      const answered = (async () =>
        (await answer()) !== false && (request.kind !== 'confirm' || !(await request.perform?.(null))))();
      open.push(answered);
      return answered;
    };
    const { say } = texts.get();
    await runShareChange(
      {
        botId: BOT,
        sharing: {
          details: { status: 'loading' },
          audience,
          availability,
          plan: (planned) => planShareChange({ client, bot, mode, teamId: 7, shareBot }, planned),
          toAudienceChange: (planned) => toAudienceChange(availability, planned),
          resendUnsettled: async () =>
            outcomeOfAccessWrite(await client.botAccess.commandsFor(SERVER_ID).resendUnsettled(), {
              isStrict: true,
            }),
        },
        broadening: createShareBroadening({
          botId: BOT,
          accountScope: client.accountScope,
          readHasPastMeetings: (agentId) => client.desktop.hasOrvoBotAgentPastMeetings({ agentId }),
          raiseAlert: ask,
          say,
        }),
        alert: { alert: ask, alertWhenFree: ask },
        showToast: ({ text }) => seen.toasts.push(text),
        reports: { reportBotShare() {} },
        say,
      },
      { change: wanted, subject: { name: 'them', isGroup: false }, onSettled: (end) => (seen.end = end) },
    );
    return { ...seen, answers: await Promise.all(open) };
  }

  async function shareWith(words: string) {
    await ada.team.shareInPlace(BOT, 7);
    await write(words);
    await look();
  }
  return {
    control: cloud.control,
    host,
    client,
    ada,
    signIn,
    list,
    write,
    look,
    change,
    shareWith,
    shareBot,
  };
}

const CHANGED = { kind: 'failed', text: expect.stringContaining('in the meantime') };

test('each kind of change asks its question, does nothing when declined, and touches no other entry', async () => {
  const { change, list, shareWith, signIn, write } = await openWorld();
  const cases = [
    [
      '21 22*',
      general({ kind: 'everyone', role: 'manager' }),
      'Make everyone in Your team a manager?',
      '21 22* team*',
    ],
    ['21 22*', add(DAN, 'manager'), 'Make them a manager?', '21 22* 23*'],
    ['21 22*', setRole(BEN, 'manager'), 'Make them a manager?', '21* 22*'],
    ['21 22*', setRole(CLEO, 'collaborator'), 'Remove them as a manager?', '21 22'],
    ['21 22* 23*', remove(DAN), 'Remove them?', '21 22*'],
    ['team* 21 22*', general({ kind: 'invited' }), 'Limit this Bot to people you add?', '21 22*'],
    ['team 21 22*', general({ kind: 'invited' }), 'Limit this Bot to people you add?', '21 22*'],
    ['team 21 22*', remove(BEN), 'Remove them?', 'team 22*'],
    ['team 21 22*', general({ kind: 'invited', clearsList: true }), 'Make this Bot private?', ''],
    ['22*', remove(CLEO), 'Make this Bot private?', ''],
  ] as const;
  await shareWith('22*');
  const cleo = await signIn('cleo');
  for (const [before, wanted, question, after] of cases) {
    await shareWith(before);
    expect(await change(wanted, () => false)).toEqual({ asked: [question], toasts: [], answers: [false] });
    // Another manager saves the list while the question is open.
    expect((await change(wanted, () => write(before, cleo))).end).toEqual(CHANGED);
    expect(await list()).toBe(before);
    expect((await change(wanted)).end).toEqual({ kind: 'updated' });
    expect(await list()).toBe(after);
  }

  await shareWith('21 22*');
  for (const same of [add(BEN), setRole(DAN, 'manager'), remove(DAN), general({ kind: 'invited' })])
    expect(await change(same)).toEqual({ asked: [], toasts: [], answers: [] });
  expect(await change(everyone)).toMatchObject({ asked: [], end: { kind: 'updated' } });
  expect(await list()).toBe('21 22* team');
});

test('a confirmed change is refused if the list has changed meanwhile, even if the window knows of that', async () => {
  const { change, list, look, shareWith, signIn, write } = await openWorld();
  await shareWith('21 22*');
  const cleo = await signIn('cleo');
  for (const [wanted, theirs] of [
    [add(DAN, 'manager'), '22*'],
    [general({ kind: 'invited', clearsList: true }), '22* 23'],
  ] as const) {
    expect((await change(wanted, () => write(theirs, cleo).then(look))).end).toEqual(CHANGED);
    expect(await list()).toBe(theirs);
  }
});

test('two people can be added to a private Bot at once, and a change to an outdated list is refused', async () => {
  const { change, control, list, look, signIn, write } = await openWorld();
  await control.setHabits({ sharing: { hasPastMeetings: true } });
  expect(await change(add(BEN), () => false)).toMatchObject({
    asked: ['Share past meetings too?'],
    end: { kind: 'cancelled' },
  });
  expect(await control.calls({ call: 'ShareOrvoBotAgentInPlace' })).toEqual([]);

  await Promise.all([change(add(BEN)), change(add(CLEO, 'manager'))]);
  expect((await list()).split(' ').toSorted()).toEqual(['21', '22*']);
  await look();
  await write('22* 23', await signIn('cleo'));
  expect(await change(everyone)).toMatchObject({ toasts: [CHANGED.text] });
  expect(await list()).toBe('22* 23');
  await change(everyone);
  expect(await list()).toBe('22* 23 team');
});

test('an unconfirmed change is skipped if it needs a confirmation by its turn, and keeps a new team row', async () => {
  const { change, control, list, look, shareWith, write } = await openWorld();
  await control.setHabits({ sharing: { hasPastMeetings: true } });
  for (const [theirs, end, after] of [
    ['21*', 'skipped', '21*'],
    ['team', 'updated', 'team 21'],
  ] as const) {
    await shareWith('');
    expect((await change(add(BEN), () => write(theirs).then(look))).end).toEqual({ kind: end });
    expect(await list()).toBe(after);
  }
});

test('an unsettled write is sent again as it was, and a refusal is told in the backend’s words', async () => {
  const { change, control, list, shareWith } = await openWorld();
  for (const accessWrites of ['unsettled', 'unsettled-but-landed'] as const) {
    await shareWith('21');
    await control.setHabits({ sharing: { accessWrites } });
    expect(await change(add(CLEO), () => control.setHabits({ sharing: {} }).then(() => true))).toEqual({
      asked: ['This change may not have been saved'],
      toasts: [],
      end: { kind: 'unsettled' },
      answers: [true],
    });
    expect(await list()).toBe('21 22');
  }
  await control.setHabits({ sharing: { accessWrites: 'unsettled' } });
  const overtaken = await change(add(DAN), () =>
    control.setHabits({ sharing: {} }).then(() => change(remove(BEN))),
  );
  expect(overtaken.answers).toEqual([false]);
  await control.setHabits({ sharing: { accessWrites: 'refused' } });
  expect((await change(everyone)).toasts).toEqual(['This Bot’s access is locked for a review.']);
  await control.setHabits({ sharing: { isDisabled: true } });
  expect((await change(everyone)).toasts).toEqual([expect.stringContaining('turned off sharing')]);
});

test('adding a person succeeds even if the answer was lost', async () => {
  const { change, client, control, host, list, shareWith } = await openWorld();
  await shareWith('21');
  const call = 'UpdateOrvoBotAgentAccess';
  await control.setFault({ call, does: { kind: 'lose-reply' } });
  const read = host.handlers.getOrvoBotAgentAccess!;
  host.handlers.getOrvoBotAgentAccess = (args) => {
    host.handlers.getOrvoBotAgentAccess = read;
    // The backend tells of the change too, and the window reads the list again.
    queueMicrotask(() => client.botAccess.noteChanged(SERVER_ID));
    return read(args);
  };
  expect((await change(add(CLEO))).end).toEqual({ kind: 'updated' });
  await control.clearFaults();
  await control.setFault({ call, does: { kind: 'answer', status: 500 } });
  expect((await change(add(DAN))).end?.kind).not.toBe('updated');
  expect(await list()).toBe('21 22');
});

test.each(['team', 'organization'])(
  'adding one person to a draft doesn’t publish it to the %s',
  async (all) => {
    const { ada, change, list, look, signIn, write } = await openWorld();
    const [ben, cleo] = [await signIn('ben'), await signIn('cleo')];
    await ada.team.setVisibility(BOT);
    await write(all);
    await look();
    expect(await ben.team.listAgents()).toEqual([]);
    await change(add(BEN));
    expect(await list()).toBe('21');
    expect(await ben.team.listAgents()).toMatchObject([{ agentId: BOT, published: true }]);
    expect(await cleo.team.listAgents()).toEqual([]);
  },
);

test('a Bot whose backend keeps no access lists is shared by publishing it', async () => {
  const { ada, change, client, control, look } = await openWorld();
  await ada.team.setVisibility(BOT);
  await look();
  await control.setFault({ call: 'GetOrvoBotAgentAccess', does: backendRefusal('unimplemented') });
  client.botAccess.reset();
  client.botAccess.refresh(SERVER_ID);
  await expect
    .poll(client.botAccess.snapshotsFor(SERVER_ID).get, { interval: 5 })
    .toMatchObject({ status: 'unavailable' });
  expect((await change(everyone)).end).toEqual({ kind: 'updated' });
  expect(await ada.team.listAgents()).toMatchObject([{ published: true }]);
});

test('an add whose publishing failed can be tried again', async () => {
  const { ada, change, host, look, signIn } = await openWorld();
  const ben = await signIn('ben');
  await ada.team.setVisibility(BOT);
  await look();
  const { publishOrvoBotAgent } = host.handlers;
  host.handlers.publishOrvoBotAgent = () => Promise.reject(new Error('gone'));
  expect((await change(add(BEN))).end).toMatchObject({ kind: 'failed' });
  host.handlers.publishOrvoBotAgent = publishOrvoBotAgent!;
  await look();
  expect((await change(add(BEN))).end).toEqual({ kind: 'updated' });
  expect(await ben.team.listAgents()).toMatchObject([{ agentId: BOT, published: true }]);
});

test.each(['team', 'organization'])(
  'a removal publishes nothing, and an add to a draft for the %s is refused if it was published meanwhile',
  async (all) => {
    const { ada, change, control, list, look, signIn, write } = await openWorld();
    const cleo = await signIn('cleo');
    await ada.team.setVisibility(BOT);
    await write('21 22');
    await look();
    expect((await change(remove(BEN))).end).toEqual({ kind: 'updated' });
    expect(await cleo.team.listAgents()).toEqual([]);

    await write(all);
    await look();
    await control.setHabits({ sharing: { hasPastMeetings: true } });
    expect((await change(add(BEN), () => ada.team.publish(BOT).then(look))).end).toEqual(CHANGED);
    expect(await list()).toBe(all);
  },
);

test('sharing with another team or the organization reaches only their people', async () => {
  const { change, control, list, look, shareWith, signIn } = await openWorld();
  const users = [await signIn('ben'), await signIn('sister'), await signIn('stranger')];
  await control.setTeams({ email: 'sister@example.test', teams: [{ id: 8, name: 'Team 8' }] });
  await control.setTeams({ email: 'stranger@example.test', teams: [{ id: 9, name: 'Team 9' }] });
  const otherTeam = { kind: 'other-team', teamId: 8 } as const;
  await shareWith('');
  for (const [wanted, asked, after, reached] of [
    [{ kind: 'add', principal: otherTeam, role: 'manager' }, 1, 'other-team:8*', [0, 1, 0]],
    [everyone, 0, 'other-team:8* team', [1, 1, 0]],
    [{ kind: 'remove', principal: otherTeam }, 1, 'team', [1, 0, 0]],
    [general({ kind: 'organization', role: 'collaborator' }), 0, 'organization', [1, 1, 0]],
    [general({ kind: 'everyone', role: 'collaborator', clearsOrganization: true }), 1, 'team', [1, 0, 0]],
  ] as const) {
    expect((await change(wanted)).asked).toHaveLength(asked);
    expect(await list()).toBe(after);
    expect(await Promise.all(users.map(async ({ team }) => (await team.listAgents()).length))).toEqual(
      reached,
    );
    await look();
  }
});

test.each([
  ['has left', ['bob']],
  ['has left and come back', ['bob', 'ada']],
])('a change ends once the account that asked for it %s', async (_, arrivals) => {
  const { change, client, control, host } = await openWorld();
  const commands = client.botAccess.commandsFor(SERVER_ID);
  host.handlers.hasOrvoBotAgentPastMeetings = async () => {
    for (const slot of arrivals) {
      host.signIn(slot);
      await vi.waitUntil(() => client.accountSlot.get() === slot);
    }
    return false;
  };
  expect(await change(add(BEN))).toMatchObject({ asked: [], end: { kind: 'cancelled' } });
  const late = await commands.update(() => ({ entries: [], expectedStateToken: '0' }), {
    resendsUnsettled: false,
  });
  expect(late).toEqual({ kind: 'unavailable' });
  expect(await control.calls({ call: 'ShareOrvoBotAgentInPlace' })).toEqual([]);
});

test('sharing by copy makes one copy however often it is tried, and a new one once that is gone', async () => {
  const { ada, client, control, shareBot } = await openWorld();
  const copy = () => shareBot(BOT, { isInPlace: false, teamId: 7 });
  const call = 'CloneOrvoBotAgentToTeam';
  await control.setFault({ call, times: 1, does: { kind: 'lose-reply' } });
  await copy().catch(() => {});
  // Before the list has it.
  const first = await copy();
  expect(await copy()).toBe(first);
  expect(new Set((await control.calls({ call })).map(({ body }) => JSON.stringify(body))).size).toBe(1);
  await expect.poll(() => client.roster.agentNow(first)).toBeDefined();
  expect(await copy()).toBe(first);
  await ada.agents.deleteOrvoBotAgent({ id: first });
  client.roster.noteServerRosterChanged({ jitterTeamAgentRefetch: false });
  await expect.poll(() => client.roster.agentNow(first)).toBeUndefined();
  expect(await copy()).not.toBe(first);
  await expect(shareBot(BOT, { isInPlace: true, teamId: null })).rejects.toMatchObject({
    refusal: { kind: 'no_team' },
  });
  await expect(shareBot(BOT, { isInPlace: false, teamId: 8 })).rejects.toMatchObject({
    refusal: { mode: 'copy' },
  });
});

test('somebody who was added talks to the Bot in a session of their own, may change nothing, and can leave', async () => {
  const { ada, control, shareWith, signIn, write } = await openWorld();
  const ben = await signIn('ben');
  await shareWith('21');
  const [seen] = await ben.team.listAgents();
  expect(seen).toMatchObject({
    agentId: BOT,
    viewerIsOwner: false,
    viewerCanManage: false,
    ownerDisplayName: 'Ada',
  });
  const chat = { agentId: BOT, sessionId: seen?.viewerSessionId ?? '' };
  const transcripts = ben.app.client('OrvoBotService', TranscriptsMethods);
  await ben.app
    .client('OrvoBotService', ChatTurnsMethods)
    .sendOrvoBotUserMessage({ ...chat, text: 'Hello', messageId: 'one' });
  await expect
    .poll(async () => (await transcripts.listOrvoBotTranscriptEntries(chat)).entries.length)
    .toBe(2);
  expect(await control.entries({ email: 'ada@example.test', agentId: BOT })).not.toContainEqual(
    expect.objectContaining({ role: 'user' }),
  );

  const rename = () => ben.agents.updateOrvoBotAgent({ id: SERVER_ID, name: 'Mine', partialUpdate: true });
  const erase = () => ben.agents.deleteOrvoBotAgent({ id: SERVER_ID });
  for (const forbidden of [
    rename,
    erase,
    () => write('21*', ben),
    () => ben.team.addManager(BOT, BEN),
    () => ben.team.removePerson(BOT, CLEO),
    () => ben.team.unpublish(BOT),
    () => ben.team.cloneToTeam(BOT, { offerEntryId: 'mine' }),
  ])
    await expect(forbidden()).rejects.toThrow(/Only (the owner|those who manage)/);

  await write('21*');
  await rename();
  await expect(erase()).rejects.toThrow('Only the owner');
  expect(await ada.team.listAgents()).toMatchObject([{ name: 'Mine' }]);

  await ben.team.removePerson(BOT, BEN);
  expect(await ben.team.listAgents()).toEqual([]);
  expect(await ben.team.getLinkAccess(BOT)).toBe('no_access');
  await expect(transcripts.listOrvoBotTranscriptEntries(chat)).rejects.toThrow('no Bot');
});
