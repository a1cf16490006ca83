import { expect, test, vi } from 'vitest';
import type { SkillSpec } from '../../../contracts/coordinator/skill.ts';
import { realClock } from '../../../foundation/clock.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createWorkflowsStore } from '../skills/workflows.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';

async function open(handlers: object, host = createTestHost()) {
  Object.assign(host.handlers, handlers);
  return { host, client: (await openTestClient(host, realClock)).client };
}

test('a Bot’s models are written one after the other, and a refused one doesn’t hold up the next', async () => {
  const model = (id: string) => ({ id, mode: false, params: [] });
  const ends: PromiseWithResolvers<void>[] = [];
  const { client } = await open({
    getOrvoBotAgentPreference: () => ({ isEnabled: true, layers: ['main'], main: null, executors: null }),
    getOrvoBotAgentPreferenceOptions: () => ({ modelIds: ['small', 'large'] }),
    setOrvoBotAgentPreference() {
      ends.push(Promise.withResolvers());
      return ends.at(-1)!.promise;
    },
  });
  const store = await client.agentPreferences.preload();
  const stop = store.options.subscribe(() => {});
  await vi.waitFor(() => expect(shownValue(store.options.get())).toEqual({ modelIds: ['small', 'large'] }));
  stop();
  const shown = store.snapshotsFor('bot');
  store.refresh('bot');
  await vi.waitFor(() => expect(shownValue(shown.get())).toMatchObject({ main: null }));

  const first = store.write({ agentId: 'bot', layer: 'main', preference: model('small') });
  const second = store.write({ agentId: 'bot', layer: 'main', preference: model('large') });
  await vi.waitFor(() => expect(ends).toHaveLength(1));
  ends[0]!.reject(new Error('refused'));
  await expect(first).rejects.toThrow();
  await vi.waitFor(() => expect(ends).toHaveLength(2));
  expect(shownValue(shown.get())).toMatchObject({ main: null });
  ends[1]!.resolve();
  await second;
  expect(shownValue(shown.get())).toMatchObject({ main: { id: 'large' }, executors: null });
});

test('after lost answers, only the decisions that the list doesn’t show count as failed', async () => {
  const { client } = await open({
    resolveBotReviewItem: () => Promise.reject(new Error('lost')),
    listBotReviewItems: () =>
      Object.entries({ a: 'approved', b: 'pending', c: 'rejected' }).map(([itemId, status]) => ({
        itemId,
        status,
      })),
  });
  const { failures } = await client.botReview.decideAll('bot', ['a', 'b', 'c'], 'approve');
  expect(failures).toMatchObject([
    { itemId: 'b', isOvertaken: false },
    { itemId: 'c', isOvertaken: true },
  ]);
});

test('what waits for a decision is listed, however much has been decided', async () => {
  const decided = Array.from({ length: 300 }, (_, index) => ({ itemId: `${index}`, status: 'approved' }));
  const items = [...decided, { itemId: 'waits', status: 'pending' }];
  const { client } = await open({
    listBotReviewItems: ({ statuses, limit }: { statuses: string[]; limit: number }) =>
      items.filter(({ status }) => statuses.includes(status)).slice(0, limit),
  });
  const read = client.botReview.itemsFor('bot');
  client.botReview.refresh('bot');
  await vi.waitFor(() => expect(shownValue(read.get())).toContainEqual(items.at(-1)));
});

test('a batch of decisions goes on past a failure, and stops with the account', async () => {
  const { host, client } = await open({
    listBotReviewItems: () => [],
    async resolveBotReviewItem({ itemId }: { itemId: string }) {
      if (itemId === 'a') throw new Error('refused');
      host.signIn('bob');
      await vi.waitFor(() => expect(client.accountSlot.get()).toContain('bob'));
      return null;
    },
  });
  const { failures, unsentItemIds } = await client.botReview.decideAll(
    'bot',
    ['a', 'b', 'c', 'd'],
    'approve',
  );
  expect(failures[0]?.itemId).toBe('a');
  expect(unsentItemIds).toEqual(['c', 'd']);
});

test('a new inbox is added at the end of the free ones, without another read', async () => {
  const inbox = (email: string, assigned = false) => ({ email, assigned, domain: 'x', createdAtMs: 0 });
  const { client } = await open({
    listOrvoBotEmailInboxes: () => [inbox('NEW@x'), inbox('taken@x', true), inbox('free@x')],
    createOrvoBotEmailInbox: () => inbox('new@x'),
  });
  await client.emailInboxes.load();
  await client.emailInboxes.create({ username: 'new', displayName: '' });
  expect(shownValue(client.emailInboxes.snapshots.get())).toEqual([inbox('free@x'), inbox('new@x')]);
});

test.each([
  [false, 'new@x'],
  [true, 'failed'],
])(
  'an inbox whose creation got no answer counts as the user’s, unless a Bot has it: %s',
  async (assigned, end) => {
    const { client } = await open({
      listOrvoBotEmailInboxes: () => [{ email: 'new@x', assigned, domain: 'x', createdAtMs: 0 }],
      createOrvoBotEmailInbox: () => Promise.reject(new Error('lost')),
    });
    const creation = client.emailInboxes.create({ username: 'New', displayName: '' });
    expect(
      await creation.then(
        ({ email }) => email,
        () => 'failed',
      ),
    ).toBe(end);
  },
);

test('a file that is made private leaves the list before it is read again', async () => {
  const list = vi
    .fn(() => new Promise(() => {}))
    .mockResolvedValueOnce({ files: ['a', 'b'].map((name) => ({ name, path: `/files/${name}` })) });
  const { client } = await open({
    listOrvoBotAgentFiles: list,
    listOrvoBotUserStoreFiles: () => ({ files: [] }),
    makeOrvoBotAgentFilePrivate() {},
  });
  const shown = () => shownValue(client.orvoBotFiles.snapshotsFor('bot').get())?.files;
  client.orvoBotFiles.refresh('bot');
  await vi.waitFor(() => expect(shown()).toHaveLength(2));
  void client.orvoBotFiles.makePrivate({ agentId: 'bot', name: 'a' });
  await vi.waitFor(() => expect(shown()).toMatchObject([{ name: 'b' }]));
});

test('a change of a Bot’s plugins keeps what others have added since the list was shown', async () => {
  const linked = [['mail'], ['mail', 'theirs'], ['theirs', 'maps']].map((ids) => ({
    plugins: ids.map((pluginId) => ({ pluginId })),
  }));
  const set = vi.fn(() => linked[2]);
  const { client } = await open({
    getOrvoBotAgentPlugins: () => linked.shift(),
    setOrvoBotAgentPlugins: set,
  });
  await client.orvoBotPlugins.reread('bot');
  const link = (pluginId: string) => ({ kind: 'plugin', pluginId }) as const;
  await client.orvoBotPlugins.edit('bot', (now) => [
    ...now.filter(({ pluginId }) => pluginId !== 'mail').map(({ pluginId }) => link(pluginId)),
    link('maps'),
  ]);
  expect(set).toHaveBeenCalledWith({ agentId: 'bot', plugins: [link('theirs'), link('maps')] });
  const shown = shownValue(client.orvoBotPlugins.snapshotsFor('bot').get());
  expect(shown?.plugins.map(({ pluginId }) => pluginId)).toEqual(['theirs', 'maps']);
});

test('a new secret can’t take a name that another manager has used meanwhile', async () => {
  const put = vi.fn((secret: object) => secret);
  const carry = vi.fn(() => []);
  const { client } = await open({
    listOrvoBotSecrets: () => [{ name: 'THEIRS', description: '' }],
    putOrvoBotSecret: put,
    carryUserSecretsToOrvoBot: carry,
  });
  const { add, carryOver } = client.orvoBotSecrets;
  const secret = { description: '', value: 'long enough' };
  await expect(add('s', { ...secret, name: 'THEIRS' })).rejects.toThrow();
  await expect(carryOver('s', ['OURS', 'THEIRS'])).rejects.toThrow();
  expect(carry).not.toHaveBeenCalled();
  await add('s', { ...secret, name: 'OURS' });
  expect(put.mock.calls).toEqual([[{ ...secret, name: 'OURS', serverId: 's' }]]);
});

test('a secret name that wasn’t carried over can’t be used again once another manager has taken it', async () => {
  const listed: object[] = [];
  const put = vi.fn();
  const { client } = await open({
    listOrvoBotSecrets: () => listed,
    carryUserSecretsToOrvoBot: ({ names }: { names: string[] }) =>
      names.map((name) => ({ name, outcome: 'missing' })),
    putOrvoBotSecret: put,
  });
  const { add, carryOver } = client.orvoBotSecrets;
  await carryOver('s', ['KEY']);
  listed.push({ name: 'KEY', description: '' });
  await expect(add('s', { name: 'KEY', description: '', value: 'long enough' })).rejects.toThrow();
  expect(put).not.toHaveBeenCalled();
});

test('a secret whose answer was lost is given again', async () => {
  const names = new Set<string>();
  let isLost = true;
  const give = (name: string) => {
    names.add(name);
    if (isLost) throw new Error('lost');
    return { name, outcome: 'copied' };
  };
  const { client } = await open({
    listOrvoBotSecrets: () => [...names].map((name) => ({ name, description: '' })),
    putOrvoBotSecret: ({ name }: { name: string }) => give(name),
    carryUserSecretsToOrvoBot: (given: { names: string[] }) => given.names.map(give),
  });
  const { add, carryOver } = client.orvoBotSecrets;
  const writes = [
    () => add('s', { name: 'A', description: '', value: 'long enough' }),
    () => carryOver('s', ['B']),
  ];
  for (const write of writes) await expect(write()).rejects.toThrow('lost');
  isLost = false;
  for (const write of writes) await write();
  for (const write of writes) await expect(write()).rejects.toThrow('changed-elsewhere');
});

test('a file isn’t removed once somebody has replaced it', async () => {
  const remove = vi.fn();
  const { client } = await open({
    listOrvoBotAgentFiles: () => ({
      files: [{ name: 'Rates.txt', etag: 'theirs' }],
      totalBytes: 0,
      canEdit: true,
    }),
    deleteOrvoBotAgentFile: remove,
  });
  await expect(client.orvoBotFiles.remove('bot', { name: 'Rates.txt', etag: 'seen' })).rejects.toThrow();
  expect(remove).not.toHaveBeenCalled();
  await client.orvoBotFiles.remove('bot', { name: 'Rates.txt', etag: 'theirs' });
  expect(remove).toHaveBeenCalledWith({ agentId: 'bot', name: 'Rates.txt' });
});

test('a plugin’s first values don’t replace those that another manager has given meanwhile', async () => {
  const plugin = { pluginId: 'weather', hasConfiguredVariables: false };
  const isLost = vi.fn().mockReturnValueOnce(true).mockReturnValue(false);
  const set = vi.fn(() => {
    plugin.hasConfiguredVariables = true;
    if (isLost()) throw new Error('lost');
    return { plugins: [plugin] };
  });
  const { client } = await open({
    getOrvoBotAgentPlugins: () => ({ plugins: [plugin] }),
    setOrvoBotAgentPluginVariables: set,
  });
  const setUp = () =>
    client.orvoBotPlugins.setUp({ agentId: 'bot', pluginId: 'weather', variables: { key: 'ours' } });
  await expect(setUp()).rejects.toThrow();
  // The user's own values have landed, and may be sent again.
  await setUp();
  await expect(setUp()).rejects.toThrow();
  expect(set).toHaveBeenCalledTimes(2);
});

test('when secrets change, only those of Bots that somebody looks at are read again', async () => {
  const list = vi.fn(() => []);
  const { host, client } = await open({ listOrvoBotSecrets: list });
  const { agentId, tell } = host.coordinatorOf(client.accountSlot.get()!);
  const { refresh, snapshotsFor } = client.orvoBotSecrets;
  refresh('closed');
  snapshotsFor('open').subscribe(() => {});
  await vi.waitFor(() => expect(list).toHaveBeenCalledTimes(2));
  tell('bot-secrets-changed', { agentId });
  await vi.waitFor(() => expect(list.mock.calls.slice(2)).toEqual([[{ serverId: 'open' }]]));
});

test('a phone line is claimed once, and a restart remembers the newest sixteen', async () => {
  const { host, client } = await open({});
  const lines = Array.from({ length: 17 }, (_, index) => `+1${index}`);
  const claims = await Promise.all([...lines, '+10'].map(client.claimedLineNumbers.claim));
  expect(claims.indexOf(false)).toBe(17);
  await new Promise((resolve) => setTimeout(resolve));
  const { claim } = (await open({}, host)).client.claimedLineNumbers;
  expect([await claim('+11'), await claim('+116'), await claim('+10')]).toEqual([false, false, true]);
});

test('a Bot’s skills are read when first wanted, and follow the box and the user’s changes', async () => {
  const skill = (id: string) => ({ id, name: id, description: '', body: 'x', source: 'user' });
  const host = createTestHost();
  const { client } = await open({}, host);
  const { agentId, answers } = host.coordinatorOf(client.accountSlot.get()!);
  let onBox = [skill('kept'), skill('gone'), { id: 'unreadable' }];
  answers.getAgentWorkflows = () => onBox;
  answers.deleteAgentWorkflow = ({ workflowId }) => (onBox = onBox.filter(({ id }) => id !== workflowId));
  const { workflows } = client;
  expect(workflows.latestSkills(agentId)).toEqual([]);
  await workflows.firstRead(agentId);
  expect(workflows.firstRead(agentId)).toBeNull();
  await workflows.own.remove(agentId, 'gone');
  expect(workflows.latestSkills(agentId)).toEqual([skill('kept')]);
});

test('a skill changed by a Bot since it was opened isn’t overwritten, but the user’s own lost save is', async () => {
  const skill = (body: string) => ({ id: 'trips', name: 'trips', description: '', body, source: 'user' });
  const host = createTestHost();
  const { client } = await open({}, host);
  const { agentId, answers } = host.coordinatorOf(client.accountSlot.get()!);
  let onBox = [skill('the Bot’s')];
  answers.getAgentWorkflows = () => onBox;
  answers.updateAgentWorkflow = () => {
    throw new Error('lost');
  };
  const { own, latestSkills } = client.workflows;
  const save = (body: string, from: string) => own.update(agentId, 'trips', skill(body), skill(from));
  await expect(save('mine', 'old')).rejects.toThrow('changed-elsewhere');
  expect(latestSkills(agentId)).toEqual([skill('the Bot’s')]);
  await expect(save('mine', 'the Bot’s')).rejects.toThrow('lost');
  const other = { ...skill('old'), id: 'meals', name: 'meals' };
  onBox = [skill('mine'), { ...other, body: 'the Bot’s' }];
  await expect(own.update(agentId, 'meals', { ...other, body: 'mine' }, other)).rejects.toThrow(
    'changed-elsewhere',
  );
  // The lost save lands late.
  onBox = [skill('mine')];
  answers.updateAgentWorkflow = ({ spec }) => (onBox = [skill((spec as SkillSpec).body)]);
  await save('mine, longer', 'the Bot’s');
  expect(latestSkills(agentId)).toEqual([skill('mine, longer')]);
});

test('skills brought by a plugin or template can be used by the Bot, but not changed by its people', async () => {
  const names = ['brought', 'held', 'textless'];
  const [brought, held, textless] = names.map((name) => ({ name, description: '', content: 'x' }));
  const { client } = await open({
    getOrvoBotAgentTemplateSkills: () => [
      { id: 'namesake', name: 'textless', description: 'A plugin’s', body: 'another', source: '' },
      ...names.map((name) => ({ id: name, name, description: '', body: 'listed', source: '' })),
    ],
    getOrvoBotAgentPlugins: () => ({
      plugins: [
        { isBotSkills: false, skills: [brought] },
        { isBotSkills: true, skills: [held, { ...textless, content: null }] },
      ],
    }),
  });
  const { botSkills, firstRead, latestSkills } = createWorkflowsStore({
    ...client,
    session: client,
    isServerRouted: () => true,
  });
  await Promise.all([botSkills.reread('bot'), firstRead('bot')]);
  expect(shownValue(botSkills.snapshotsFor('bot').get())).toMatchObject([
    { name: 'held', body: 'x' },
    { name: 'textless', body: 'listed' },
  ]);
  expect(latestSkills('bot').map(({ id }) => id)).toEqual(['namesake', ...names]);
});

test('a renamed skill of a Bot is there before the old one goes, and never takes the place of another', async () => {
  const held = ['old', 'other'].map((name) => ({ name, description: '', content: 'x' }));
  const calls: string[] = [];
  const note = (call: string) => (args: { name: string }) => void calls.push(`${call} ${args.name}`);
  const { client } = await open({
    getOrvoBotAgentTemplateSkills: () => [],
    getOrvoBotAgentPlugins: () => ({ plugins: [{ isBotSkills: true, skills: held }] }),
    addOrvoBotAgentSkill: note('add'),
    removeOrvoBotAgentSkill: note('remove'),
  });
  const { botSkills } = createWorkflowsStore({ ...client, session: client, isServerRouted: () => true });
  const from = { id: 'old', name: 'old', description: '', body: 'x', source: 'bot' };
  await expect(botSkills.update('bot', from, { name: 'Other', content: 'y' })).rejects.toThrow();
  expect(calls).toEqual([]);
  await botSkills.update('bot', from, { name: 'new', content: 'y' });
  expect(calls).toEqual(['add new', 'remove old']);
});

test('the skills that a server’s Bot carries come first, and don’t hide that the box has failed', async () => {
  const skill = (id: string, source: string) => ({ id, name: id, description: '', body: 'x', source });
  const [own, carried] = [[skill('own', 'user'), skill('both', 'user')], [skill('both', 'bot')]];
  const { host, client } = await open({ getOrvoBotAgentTemplateSkills: () => carried });
  const { agentId, answers } = host.coordinatorOf(client.accountSlot.get()!);
  const workflows = createWorkflowsStore({ ...client, session: client, isServerRouted: () => true });
  const read = workflows.snapshotsFor(agentId);
  const merged = [carried[0], own[0]];
  const refuse = () => {
    throw new Error('asleep');
  };
  workflows.connect?.();
  for (const [answer, expected] of [
    [() => [], { status: 'ready', value: carried }],
    [() => own, { status: 'ready', value: merged }],
    [refuse, { status: 'failed', previous: merged }],
  ] as const) {
    answers.getAgentWorkflows = answer;
    workflows.refresh(agentId);
    await vi.waitFor(() => expect(read.get()).toMatchObject(expected));
  }
  expect(read.get()).toBe(read.get());
});

test('a change of account ends the upload that runs, and sends none that waits', async () => {
  const started: { fileName: string; progressKey: string }[] = [];
  const running = Promise.withResolvers();
  const { host, client } = await open({
    uploadOrvoBotAgentFile: (file: (typeof started)[number]) => started.push(file) && running.promise,
    cancelOrvoBotAgentFileUpload: () => running.reject(new Error('cancelled')),
  });
  const { uploads, upload } = client.orvoBotFiles;
  const files = ['first', 'second'].map((name) => new File(['x'], name));
  const counts = uploads.add('bot', files, ({ name: fileName }, watch) =>
    upload({ agentId: 'bot', fileName, contentType: 'text/plain', bytes: new Uint8Array(1) }, watch),
  );
  await vi.waitFor(() => expect(started).toHaveLength(1));
  host.signIn('bob');
  expect(await counts).toEqual({ added: 0, failed: 0 });
  expect(started.map(({ fileName }) => fileName)).toEqual(['first']);
  expect(uploads.snapshots.get()).toEqual([]);
});

test('the manage screen counts each arrival, and stays closed once another chat was chosen', async () => {
  const { manageStage, selection } = (await open({})).client;
  selection.select('a');
  for (const anchor of ['routines', 'routines', undefined, 'routines'] as const)
    manageStage.open('a', 'general', anchor);
  expect(manageStage.snapshots.get()).toMatchObject({ request: 4, focus: { arrival: 1 } });
  selection.select('b');
  selection.select('a');
  expect(manageStage.snapshots.get()).toBeNull();
});
